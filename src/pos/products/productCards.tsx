/*
 * Connects the two kinds of product card to the till's state. Each card reads its own availability
 * from the settings and the sellable inventory, and binds the grid's handlers to its product. As
 * the binding happens inside the memoized cards, a grid can pass the same handlers to all of them,
 * and a card whose props are unchanged isn't rendered again for its parent's sake.
 */
import { memo } from "react";
import { allowsPosSaleWithoutStock } from "../../goods/model/productListing";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getLineAvailableStock } from "../../goods/stock/lineAvailability";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { useSellableInventory } from "../state/useSellableInventory";
import { CompactProductCard } from "./CompactProductCard";
import { countCartUnits } from "./cartUnits";
import { PosProductCard } from "./PosProductCard";
import type { GridCardProps } from "./ProductGrid";

/** The card for the panel beside the cart. */
export const PanelCard = memo(function PanelCard({ product, tabIndex, ...actions }: GridCardProps) {
  const photoAspectRatio = usePosShell(({ settings }) => settings.photoAspectRatio);
  return (
    <PosProductCard
      {...useAvailability(product)}
      product={product}
      photoAspectRatio={photoAspectRatio}
      tabIndex={tabIndex}
      {...bindActions(product, actions)}
    />
  );
});

/** The card for the search, which hides the cart on a phone, so the card says how many are in it. */
export const SearchCard = memo(function SearchCard({ product, tabIndex, ...actions }: GridCardProps) {
  const availability = useAvailability(product);
  // Units are counted by product, so the variants of one product share a number, and a product
  // that isn't in the cart has 0. In restaurant mode the card is given 0 whatever the cart holds.
  const cartQuantity = usePosSale(({ cart }) => countCartUnits(cart).get(product.id) ?? 0);
  return (
    <CompactProductCard
      {...availability}
      product={product}
      cartQuantity={availability.restaurantMode ? 0 : cartQuantity}
      tabIndex={tabIndex}
      {...bindActions(product, actions)}
    />
  );
});

type CardActions = Omit<GridCardProps, "product" | "tabIndex">;

/**
 * The grid's handlers take a product, the card's take nothing. These closures are new at each
 * render, so they must be made below `memo`: passed in as props, they would defeat it.
 */
function bindActions(product: InventoryProduct, { onAdd, onShowDetails, onShowCodes }: CardActions) {
  return {
    onAdd: () => onAdd(product),
    onShowDetails: () => onShowDetails(product),
    onShowCodes: () => onShowCodes(product),
  };
}

function useAvailability(product: InventoryProduct) {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  // The line is given as an empty object, so the stock is asked for the product with no variant
  // named.
  const availableStock = useSellableInventory((inventory) => getLineAvailableStock(product, {}, inventory));
  const sellsWithoutStock = usePosShell(({ settings }) => allowsPosSaleWithoutStock(product, settings));
  // A card is disabled only if both hold: nothing is left, and the product may not be sold without
  // stock. At 0 units with such a sale allowed it can still be tapped.
  return { restaurantMode, availableStock, disabled: availableStock <= 0 && !sellsWithoutStock };
}
