import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { countSameEnds } from "../../core/rules/sameEnds";
import { RowPlaces } from "./rowPlaces";

interface CardListProps<Item> {
  items: readonly Item[];
  readKey: (item: Item) => string;
  children: (item: Item) => ReactNode;
}

/** As much is drawn beyond the edges, for the finger that scrolls. */
const AHEAD_PX = 500;
const GAP_PX = 12;
const NARROWEST_CARD_PX = 330;

interface DrawnRows {
  columns: number;
  first: number;
  /** Not included. */
  end: number;
  /** What the others would take. */
  spaceAbove: number;
  spaceBelow: number;
}

/**
 * Thousands of cards of different heights, of which only those in sight are in the page. It scrolls with the page, or with
 * the dialog, in which it stands.
 */
export function CardList<Item>({ items, readKey, children }: CardListProps<Item>) {
  const box = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const [places] = useState(() => new RowPlaces());
  const listed = useRef({ items, columns: 1 });
  const [drawn, setDrawn] = useState<DrawnRows>({ columns: 1, first: 0, end: 3, spaceAbove: 0, spaceBelow: 0 });
  const { columns, first, end, spaceAbove, spaceBelow } = drawn;

  const follow = useEffectEvent(() => {
    if (!box.current) return;
    const { top, width } = box.current.getBoundingClientRect();
    const next = findDrawnRows(places, { top, columns: countColumns(width), itemCount: items.length });
    setDrawn((before) => (isSame(before, next) ? before : next));
  });
  // Cards change their height with what is opened in them, so each drawing can move those below.
  useLayoutEffect(() => {
    const before = listed.current;
    if (before.columns !== columns) places.forget();
    // A sale elsewhere gives a new list of the same cards: nobody who reads in it should lose their place.
    else if (before.items !== items) places.forget(Math.floor(countSameEnds(before.items, items)[0] / columns));
    listed.current = { items, columns };
    measureRows(list.current, drawn, places);
    follow();
  });
  useEffect(() => {
    const listening = new AbortController();
    window.addEventListener("scroll", follow, { capture: true, passive: true, signal: listening.signal });
    const observer = new ResizeObserver(follow);
    if (box.current) observer.observe(box.current);
    return () => {
      listening.abort();
      observer.disconnect();
    };
  }, []);

  return (
    <div ref={box}>
      {/* Beside the list and not in it: so the browser keeps what somebody reads in its place when this changes. */}
      <div style={{ height: spaceAbove }} />
      <ul
        ref={list}
        className="grid items-start"
        style={{ gap: GAP_PX, gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
      >
        {items.slice(first * columns, end * columns).map((item, index) => (
          <li key={readKey(item)} aria-posinset={first * columns + index + 1} aria-setsize={items.length}>
            {children(item)}
          </li>
        ))}
      </ul>
      <div style={{ height: spaceBelow }} />
    </div>
  );
}

const countColumns = (width: number) => Math.max(1, Math.floor((width + GAP_PX) / (NARROWEST_CARD_PX + GAP_PX)));

interface ListPlace {
  /** From the window's upper edge to the list's. */
  top: number;
  columns: number;
  itemCount: number;
}

function findDrawnRows(places: RowPlaces, { top, columns, itemCount }: ListPlace): DrawnRows {
  const rowCount = Math.ceil(itemCount / columns);
  const first = places.findRow(-top - AHEAD_PX, rowCount);
  const end = Math.min(rowCount, places.findRow(window.innerHeight - top + AHEAD_PX, rowCount) + 1);
  const spaceAbove = places.getTop(first);
  return { columns, first, end, spaceAbove, spaceBelow: Math.max(0, places.getTop(rowCount) - places.getTop(end)) };
}

function isSame(rows: DrawnRows, others: DrawnRows): boolean {
  return (Object.keys(rows) as (keyof DrawnRows)[]).every((name) => rows[name] === others[name]);
}

/** A row is as high as its highest card. */
function measureRows(list: HTMLElement | null, { first, columns }: DrawnRows, places: RowPlaces): void {
  const heights = Array.from(list?.children ?? [], (card) => card.getBoundingClientRect().height);
  for (let start = 0; start < heights.length; start += columns) {
    const height = Math.max(...heights.slice(start, start + columns));
    if (height > 0) places.measure(first + start / columns, height + GAP_PX);
  }
}
