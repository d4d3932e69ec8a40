import type { ProductAddon } from "../../../inventory/model/productRecord";
import type { ProductSelection, StorefrontProduct } from "../storefrontProps";

/** A product in a buyer's cart, with what was chosen of it. The cart lives as long as the page. */
export interface CatalogCartLine extends StorefrontProduct {
  /** Lines with one key are one line. */
  cartKey: string;
  /** Of one unit, with its add-ons. */
  price: number;
  quantity: number;
  /** As many as this line may have, whatever the other lines hold. */
  stock: number;
  variantId: string;
  variantName: string;
  addonIds: readonly string[];
  addonNames: readonly string[];
  addonsSelected: readonly ProductAddon[];
  /** Guests at a table pay it together. */
  sharedItem?: boolean;
}

/** What a product's page hands to the cart. */
export interface CartAddition {
  product: StorefrontProduct;
  /** Without one, a product that has something to choose opens first. */
  selection?: ProductSelection | null;
  quantity?: number;
}
