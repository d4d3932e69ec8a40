import type { ProductAddon } from "../../../goods/model/productRecord";
import type { StorefrontProduct } from "../storefrontProps";

/** A product in a buyer's cart, with what was chosen of it. The cart is kept until the tab is closed. */
export interface CatalogCartLine extends StorefrontProduct {
  /** Identifies the product with its choice. The cart has one line for each key. */
  cartKey: string;
  /** The price of one unit, with its add-ons. */
  price: number;
  quantity: number;
  /** The most that this line may have, after what other lines take of the same goods. */
  stock: number;
  /** How many of the wanted units the store no longer has. */
  missing: number;
  variantId: string;
  variantName: string;
  addonIds: readonly string[];
  addonNames: readonly string[];
  addonsSelected: readonly ProductAddon[];
}
