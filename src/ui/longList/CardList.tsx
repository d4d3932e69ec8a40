import type { ReactNode } from "react";
import { startsRow } from "./cardCells";
import { useDrawnCards } from "./useDrawnCards";

interface CardListProps<Item> {
  items: readonly Item[];
  readKey: (item: Item) => string;
  /** Wherever two of them fit beside each other, they stand so. */
  narrowestPx?: number;
  children: (item: Item) => ReactNode;
}

const GAP_PX = 12;

/**
 * Thousands of cards of different heights, of which only those in sight are in the page. It scrolls with the page, or with
 * the dialog, in which it stands. Whoever has scrolled into it keeps their place while cards come and go.
 */
export function CardList<Item>({ items, readKey, narrowestPx = 330, children }: CardListProps<Item>) {
  const { list, drawn, start, cards } = useDrawnCards<Item, HTMLUListElement>({
    ...{ items, readKey, gapPx: GAP_PX },
    countColumns: (width) => Math.max(1, Math.floor((width + GAP_PX) / (narrowestPx + GAP_PX))),
  });
  return (
    <div>
      {/* Beside the list and not in it: so the browser keeps what somebody reads in its place when this changes. */}
      <div style={{ height: drawn.spaceAbove }} />
      <ul
        ref={list}
        className="grid items-start"
        style={{ gap: GAP_PX, gridTemplateColumns: `repeat(${drawn.columns}, minmax(0, 1fr))` }}
      >
        {cards.map((item, index) => (
          <li
            key={readKey(item)}
            aria-posinset={start + index + 1}
            aria-setsize={items.length}
            style={startsRow(drawn, start + index) ? { gridColumnStart: 1 } : undefined}
          >
            {children(item)}
          </li>
        ))}
      </ul>
      <div style={{ height: drawn.spaceBelow }} />
    </div>
  );
}
