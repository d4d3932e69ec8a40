/*
 * Shows a sideways row of best-selling products under a heading with their count, and below it a
 * button for more products if the caller handles it. The choice of products is left to
 * listBestSellerProducts, and each one is drawn by a PublicBestSellerCard. Only the first two
 * cards load their photos with priority, since the others may lie outside the screen.
 */
import { ArrowRight } from "lucide-react";
import { memo } from "react";
import { listBestSellerProducts } from "../../bestSellers";
import type { StorefrontProduct } from "../storefrontProps";
import { storefrontAccentButtonStyle } from "./accentButtonStyle";
import { PublicBestSellerCard } from "./PublicBestSellerCard";
import { RailHeading } from "./RailHeading";

interface PublicBestSellersRailProps {
  items?: readonly StorefrontProduct[];
  /** The product that the buyer is looking at. It isn't listed. */
  currentProduct?: StorefrontProduct | null;
  restaurantMode?: boolean;
  /**
   * Passed on as it is. When it is absent, listBestSellerProducts decides how many products to
   * return.
   */
  limit?: number;
  className?: string;
  watermarkSettings?: unknown;
  /**
   * The component is memoized and compares props by identity, so a caller that passes a new
   * function or a new items array at each render makes the whole row render again.
   */
  onOpenProduct: (item: StorefrontProduct) => void;
  /**
   * Without this function the button below the row isn't drawn.
   */
  onViewMoreProducts?: () => void;
}

/** Shows the products that others buy most, beside the one that a buyer has opened. */
export const PublicBestSellersRail = memo(function PublicBestSellersRail(props: PublicBestSellersRailProps) {
  const { items = [], currentProduct, restaurantMode = false, limit, className = "", onViewMoreProducts } = props;
  // The product that is already open is left out here, so a store with a single product gets an
  // empty list on that product's page.
  const bestSellers = listBestSellerProducts(items, currentProduct, { limit });
  // An empty list removes the whole section, including its heading and the button for more
  // products.
  if (bestSellers.length === 0) return null;
  return (
    <section
      aria-label={restaurantMode ? "Platos mas pedidos" : "Productos mas vendidos"}
      data-public-catalog-best-sellers-rail="true"
      className={`flex min-w-0 flex-col gap-3 ${className}`}
    >
      <RailHeading
        eyebrow="Sigue explorando"
        title={restaurantMode ? "Mas pedidos" : "Mas vendidos"}
        count={bestSellers.length}
      />
      <ul className="sideways-row to-page-edge flex snap-x gap-3 overscroll-x-contain">
        {bestSellers.map((item, index) => (
          <li
            key={item.id || item.slug || item.name || index}
            className="w-[8.75rem] min-w-min shrink-0 snap-start sm:w-40"
          >
            <PublicBestSellerCard
              item={item}
              priority={index < 2}
              restaurantMode={restaurantMode}
              watermarkSettings={props.watermarkSettings}
              onOpen={props.onOpenProduct}
            />
          </li>
        ))}
      </ul>
      {onViewMoreProducts && (
        <button
          type="button"
          onClick={onViewMoreProducts}
          style={storefrontAccentButtonStyle}
          className="flex min-h-11 items-center justify-center gap-2 rounded-control border px-4 py-2 font-semibold sm:min-w-80 sm:self-center"
        >
          Ver mas productos
          <ArrowRight size={18} aria-hidden />
        </button>
      )}
    </section>
  );
});
