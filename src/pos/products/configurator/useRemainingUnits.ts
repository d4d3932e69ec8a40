/*
 * Works out for each selectable variant how many more units the cart can take. It judges each one
 * against the whole cart and the whole sellable inventory, and does so again when the product, the
 * cart or the inventory is another object.
 */
import { useMemo } from "react";
import type { InventoryProduct, ProductVariant } from "../../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../../goods/model/selectableVariants";
import { UNLIMITED_STOCK } from "../../../goods/stock/availableStock";
import { getMaxAddableQuantity } from "../../../goods/stock/stockConflicts";
import { excludeManualCartItems } from "../../cart/manual/manualCartItems";
import { usePosSale } from "../../state/PosSaleProvider";
import { everything, useSellableInventory } from "../../state/useSellableInventory";

export interface VariantUnits {
  key: string;
  variant: ProductVariant;
  /** How many more units fit into the cart. */
  remaining: number;
  isMadeToOrder: boolean;
}

export function useRemainingUnits(product: InventoryProduct): VariantUnits[] {
  const cart = usePosSale((sale) => sale.cart);
  const activeInventory = useSellableInventory(everything);
  return useMemo(() => {
    // Filtered once for all variants, since each is measured against the same items.
    const itemsInCart = excludeManualCartItems(cart);
    return getSelectableVariants(product).map((variant) => {
      const key = getVariantKey(variant);
      const remaining = getMaxAddableQuantity({ product, item: { variantId: key }, itemsInCart, activeInventory });
      // Made to order is read from the number alone: `UNLIMITED_STOCK` or more counts as such, so
      // callers needn't show that number.
      return { key, variant, remaining, isMadeToOrder: remaining >= UNLIMITED_STOCK };
    });
  }, [product, cart, activeInventory]);
}
