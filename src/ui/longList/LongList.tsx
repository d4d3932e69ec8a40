import { type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { listDrawnPlaces, useRowWindow } from "./useRowWindow";

interface LongListProps<Item> {
  items: readonly Item[];
  readKey: (item: Item) => string;
  children: (item: Item, place: number) => ReactNode;
  /** A name under which the list's measures are remembered, for one that is opened again and again. */
  listId?: string;
  /** Names the list for `useTouchReorder`. */
  reorderId?: string;
  /** More for each row's element. */
  getItemProps?: (key: string) => object;
  /** A row that must not leave the page, for being dragged. */
  heldKey?: string;
  /** The search that found these rows. Another one starts at the top. */
  search?: string;
  /** Scrolls to what is added at its end. */
  showsAdded?: boolean;
  className?: string;
}

/**
 * Hundreds of rows, of which only those in sight are in the page. It scrolls in the height that is left for it. All rows
 * have to be equally high.
 */
export function LongList<Item>(props: LongListProps<Item>) {
  const {
    items,
    readKey,
    children,
    reorderId,
    listId = reorderId,
    getItemProps,
    heldKey,
    search,
    showsAdded = false,
    className = "",
  } = props;
  const scroller = useRef<HTMLDivElement>(null);
  const [focusedKey, setFocusedKey] = useState("");
  const { firstRow, lastRow, rowHeight, followScroll, scrollToTop } = useRowWindow(scroller, {
    listId,
    hasRows: items.length > 0,
    itemSelector: "li",
    gapPx: 0,
  });
  const [knownCount, setKnownCount] = useState(items.length);
  useLayoutEffect(() => {
    const element = scroller.current;
    if (element && showsAdded && items.length > knownCount) element.scrollTop = items.length * rowHeight;
    setKnownCount(items.length);
  }, [showsAdded, items.length, knownCount, rowHeight]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the place in the list changes with the search alone
  useLayoutEffect(scrollToTop, [search]);
  const keptKey = heldKey || focusedKey;
  const kept = keptKey ? items.findIndex((item) => readKey(item) === keptKey) : -1;
  const places = listDrawnPlaces({ from: firstRow, until: Math.min(items.length, lastRow + 1), focused: kept });
  return (
    <div
      ref={scroller}
      onScroll={followScroll}
      data-quorvi-reorder-scroll={reorderId}
      className={`min-h-0 overflow-y-auto overscroll-contain ${className}`}
    >
      {/* The last row's line is the frame's. */}
      <ul className="relative -mb-px" style={{ height: items.length * rowHeight }}>
        {places.map((place) => {
          // A list may offer "none of them" as undefined: that is a row like the others.
          const item = items[place] as Item;
          const key = readKey(item);
          return (
            <li
              key={key}
              {...getItemProps?.(key)}
              aria-posinset={place + 1}
              aria-setsize={items.length}
              onFocus={() => setFocusedKey(key)}
              className="absolute inset-x-0"
              style={{ top: place * rowHeight }}
            >
              {children(item, place)}
            </li>
          );
        })}
      </ul>
    </div>
  );
}
