import { type ReactNode, useId, useRef } from "react";
import { RailHeading } from "./RailHeading";
import { useSlowScroll } from "./useSlowScroll";

interface PublicPromotionProductsRailProps<Item> {
  items?: readonly Item[];
  title?: string;
  /** Its card. */
  renderItem?: (item: Item, index: number) => ReactNode;
  className?: string;
  itemClassName?: string;
}

/** The products on offer, beside each other. */
export function PublicPromotionProductsRail<Item extends { id?: string; name?: string }>({
  items = [],
  title = "",
  renderItem,
  className = "",
  itemClassName = "w-[min(61vw,14.5rem)] sm:w-[13.5rem]",
}: PublicPromotionProductsRailProps<Item>) {
  const titleId = `public-promotion-products-title-${useId().replaceAll(":", "")}`;
  const scroller = useRef<HTMLUListElement>(null);
  useSlowScroll(scroller, renderItem ? items.length : 0);
  if (items.length === 0 || !renderItem) return null;

  const heading = title.trim() || "Ofertas del día";
  return (
    <section
      aria-labelledby={titleId}
      data-public-promotion-products-rail="true"
      className={`flex min-w-0 flex-col gap-3 ${className}`}
    >
      <RailHeading id={titleId} eyebrow="Promociones activas" title={heading} count={items.length} />
      <ul
        ref={scroller}
        aria-label={heading}
        className="flex gap-3 overflow-x-auto overscroll-x-contain [scrollbar-width:none]"
      >
        {items.map((item, index) => (
          <li key={item.id || item.name || index} className={`shrink-0 ${itemClassName}`}>
            {renderItem(item, index)}
          </li>
        ))}
      </ul>
    </section>
  );
}
