import { type CSSProperties, use, useMemo, useRef } from "react";
import type { StorefrontProduct } from "../../../catalog/storefront/storefrontProps";
import { clamp } from "../../../core/rules/rounding";
import { getPremiumCardClassName, type PremiumStorefrontTheme } from "../../../store-design/storefrontTheme";
import { CardList } from "../../../ui/longList/CardList";
import { getWindowOf } from "../../../ui/shownWindow";
import type { ProductCardProps, ShelfProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { collectionLooks } from "./collectionLooks";
import { PremiumProductCard } from "./PremiumProductCard";

interface ShelfCardsProps {
  shelf: ShelfProps;
  items: readonly StorefrontProduct[];
  layout: ProductCardProps["layout"];
  /** The section's own style of cards; empty for the theme's. */
  cardStyle: string;
  /** The number of columns on wide screens. */
  columns?: number;
  /**
   * True when all products are shown at once. Then the number of columns may change a little, so that the last row is
   * full.
   */
  isWhole?: boolean;
}

const readKey = ({ id }: StorefrontProduct) => id;

/** Shows products in rows and columns. Only the visible ones are in the page, since there can be thousands. */
export function ShelfCards({ shelf, items, layout, cardStyle, columns, isWhole = false }: ShelfCardsProps) {
  const { gapPx, fourFromPx } = collectionLooks[shelf.storefrontStyle];
  const storefrontStyle = cardStyle === "editorial" ? "fashion-commerce" : shelf.storefrontStyle;
  const place = useRef<HTMLDivElement>(null);
  const countColumns = (width: number) => {
    if (layout === "list") return 1;
    const chosen = readChosenColumns(place.current);
    if (chosen) return chosen;
    if (width < 270) return 1;
    if (width < 700) return 2;
    const usual = width < fourFromPx ? 3 : 4;
    const filled = [usual, usual + 1, usual - 1].find((count) => items.length % count === 0);
    return (isWhole && filled) || usual;
  };
  const theme = use(StoreLook);
  const look = useMemo(() => dressCards(theme, cardStyle), [theme, cardStyle]);
  return (
    <div
      ref={place}
      data-premium-product-card-style-override={cardStyle || "theme"}
      {...(columns !== undefined && describeColumns(columns))}
    >
      <StoreLook value={look}>
        <CardList items={items} readKey={readKey} countColumns={countColumns} gapPx={gapPx} isStretched hasMoreBelow>
          {(item) => <PremiumProductCard {...shelf} storefrontStyle={storefrontStyle} item={item} layout={layout} />}
        </CardList>
      </StoreLook>
    </div>
  );
}

/**
 * Returns the theme for the cards. "soft" is the default of a section, so its cards look like those of the whole store.
 */
function dressCards(theme: PremiumStorefrontTheme, cardStyle: string): PremiumStorefrontTheme {
  if (cardStyle !== "elevated" && cardStyle !== "minimal") return theme;
  return { ...theme, cardClassName: getPremiumCardClassName(cardStyle, theme.shadowStyle) };
}

/** Sets the columns of a list within a free section. They apply from the width of a computer on. */
const describeColumns = (columns: number) => ({
  className: "premium-product-grid-custom-columns",
  style: { "--premium-product-grid-columns": clamp(Math.round(columns), 1, 6) } as CSSProperties,
});

/** Returns the number of columns that the owner has set for this kind of screen, or 0 when the list decides itself. */
function readChosenColumns(place: HTMLElement | null): number {
  if (!place) return 0;
  const { innerWidth } = getWindowOf(place);
  const device = innerWidth < 768 ? "mobile" : innerWidth < 1_024 ? "tablet" : "desktop";
  const style = getComputedStyle(place);
  const ofList = device === "desktop" && style.getPropertyValue("--premium-product-grid-columns");
  return Number(ofList || style.getPropertyValue(`--premium-${device}-columns`));
}
