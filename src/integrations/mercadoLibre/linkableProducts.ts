/*
 * Picks the products of one store that may be linked to a listing, and gives them a name that is
 * fit to display.
 */
import { toText } from "../../core/rules/text";
import { isRegularProductItem } from "../../goods/model/itemKinds";
import { isProductHiddenInChannel } from "../../goods/model/productChannelVisibility";
import type { InventoryProduct } from "../../goods/model/productRecord";

const spanishNames = new Intl.Collator("es");

/** Lists the products that the store can sell on the marketplace, sorted by name. */
export function listLinkableProducts(inventory: readonly InventoryProduct[], storeId: string): InventoryProduct[] {
  // filter makes a new array, so sorting in place leaves the caller's readonly inventory in its
  // order.
  return inventory
    .filter(
      (product) =>
        product.storeId === storeId &&
        isRegularProductItem(product) &&
        !isProductHiddenInChannel(product, "mercadolibre"),
    )
    .sort((one, other) => spanishNames.compare(toText(one.name), toText(other.name)));
}

/**
 * A name of "  " is trimmed to nothing and becomes "Producto".
 */
export const getProductName = ({ name }: InventoryProduct): string => toText(name).trim() || "Producto";
