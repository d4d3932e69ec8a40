import { type ComponentType, type ReactNode, type UIEvent, useId, useRef, useState } from "react";
import { RailHeading, type RailHeadingProps } from "./RailHeading";
import { useSlowScroll } from "./useSlowScroll";

interface PublicPromotionProductsRailProps<Item> {
  items?: readonly Item[];
  title?: string;
  /** Draws the card of an item. */
  renderItem?: (item: Item, index: number) => ReactNode;
  className?: string;
  /** The component for the heading. An online store gives its own. */
  Heading?: ComponentType<RailHeadingProps>;
}

/** The number of cards that are drawn at once. It is more than twice what fits on a screen. */
const CARDS_AT_ONCE = 12;

/**
 * Shows the products on offer in a row. If there are hundreds, more cards are drawn as the buyer scrolls towards them.
 */
export function PublicPromotionProductsRail<Item extends { id?: string; name?: string }>({
  items = [],
  title = "",
  renderItem,
  className = "",
  Heading = RailHeading,
}: PublicPromotionProductsRailProps<Item>) {
  const titleId = `public-promotion-products-title-${useId().replaceAll(":", "")}`;
  const scroller = useRef<HTMLUListElement>(null);
  useSlowScroll(scroller, renderItem ? items.length : 0);
  const [drawnCount, setDrawnCount] = useState(CARDS_AT_ONCE);
  if (items.length === 0 || !renderItem) return null;

  const drawMore = ({ currentTarget: row }: UIEvent) => {
    const isNearEnd = row.scrollLeft + 2 * row.clientWidth > row.scrollWidth;
    if (isNearEnd && drawnCount < items.length) setDrawnCount(drawnCount + CARDS_AT_ONCE);
  };

  const heading = title.trim() || "Ofertas del día";
  return (
    <section
      aria-labelledby={titleId}
      data-public-promotion-products-rail="true"
      className={`flex min-w-0 flex-col gap-3 ${className}`}
    >
      <Heading id={titleId} eyebrow="Promociones activas" title={heading} count={items.length} />
      <ul
        ref={scroller}
        onScroll={drawMore}
        aria-label={heading}
        className="sideways-row to-page-edge flex gap-3 overscroll-x-contain"
      >
        {items.slice(0, drawnCount).map((item, index) => (
          <li key={item.id || item.name || index} className="w-[min(61vw,14.5rem)] shrink-0 sm:w-[13.5rem]">
            {renderItem(item, index)}
          </li>
        ))}
      </ul>
    </section>
  );
}
