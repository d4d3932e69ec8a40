import type { ReactNode } from "react";
import { startsRow } from "./cardCells";
import { useDrawnCards } from "./useDrawnCards";

interface CardListProps<Item> {
  items: readonly Item[];
  readKey: (item: Item) => string;
  /** Wherever two of them fit beside each other, they stand so. */
  narrowestPx?: number;
  /** How many cards stand in a row of this width. Missing if as many do as fit. */
  countColumns?: (width: number) => number;
  /** The gap between cards, in both directions. */
  gapPx?: number;
  /** Makes all cards of a row as high as the highest. */
  isStretched?: boolean;
  /** The page goes on below the list. */
  hasMoreBelow?: boolean;
  /** Comes into sight, wherever it is. Give it until its card is drawn, and not longer: it would hold the list there. */
  soughtKey?: string;
  children: (item: Item, place: number) => ReactNode;
}

/**
 * Thousands of cards of different heights, of which only those in sight are in the page. It scrolls with the page, or with
 * the dialog, in which it stands. Whoever has scrolled into it keeps their place while cards come and go.
 */
export function CardList<Item>(props: CardListProps<Item>) {
  const { items, readKey, narrowestPx = 330, gapPx = 12, isStretched = false, children } = props;
  const countFitting = (width: number) => Math.max(1, Math.floor((width + gapPx) / (narrowestPx + gapPx)));
  const { list, drawn, start, cards, getTop } = useDrawnCards<Item, HTMLUListElement>({
    items,
    readKey,
    gapPx,
    hasMoreBelow: props.hasMoreBelow,
    countColumns: props.countColumns ?? countFitting,
  });
  const sought = props.soughtKey ? items.findIndex((item) => readKey(item) === props.soughtKey) : -1;
  const isSoughtDrawn = sought >= start && sought < start + cards.length;
  const soughtTop = getTop(sought);
  return (
    <div className="relative">
      {sought >= 0 && !isSoughtDrawn && (
        // Each card that is drawn on the way makes the target's position more accurate.
        <div key={soughtTop} ref={scrollHere} aria-hidden className="absolute" style={{ top: soughtTop }} />
      )}
      {/* Beside the list and not in it: so the browser keeps what somebody reads in its place when this changes. */}
      <div style={{ height: drawn.spaceAbove }} />
      <ul
        ref={list}
        className={`grid ${isStretched ? "" : "items-start"}`}
        style={{ gap: gapPx, gridTemplateColumns: `repeat(${drawn.columns}, minmax(0, 1fr))` }}
      >
        {cards.map((item, index) => (
          <li
            key={readKey(item)}
            aria-posinset={start + index + 1}
            aria-setsize={items.length}
            style={startsRow(drawn, start + index) ? { gridColumnStart: 1 } : undefined}
          >
            {children(item, start + index)}
          </li>
        ))}
      </ul>
      <div style={{ height: drawn.spaceBelow }} />
    </div>
  );
}

/** The cards around that place are drawn as soon as the list has scrolled. */
const scrollHere = (place: HTMLElement | null) => place?.scrollIntoView({ behavior: "instant", block: "center" });
