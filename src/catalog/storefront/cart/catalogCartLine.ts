import type { ProductAddon } from "../../../goods/model/productRecord";
import type { StorefrontProduct } from "../storefrontProps";

/** A product in a buyer's cart, with what was chosen of it. The cart lives as long as the tab. */
export interface CatalogCartLine extends StorefrontProduct {
  /** Lines with one key are one line. */
  cartKey: string;
  /** Of one unit, with its add-ons. */
  price: number;
  quantity: number;
  /** As many as this line may have, beside what the others take of the same goods. */
  stock: number;
  /** So many more the buyer wanted, and the store had, when they put them in. */
  missing: number;
  variantId: string;
  variantName: string;
  addonIds: readonly string[];
  addonNames: readonly string[];
  addonsSelected: readonly ProductAddon[];
}
