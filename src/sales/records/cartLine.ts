import type { ComponentRequirement, InventoryProduct, ProductAddon } from "../../goods/model/productRecord";

/** A chosen extra. A custom one carries what was typed for it. */
export interface SelectedAddon extends ProductAddon {
  customCost?: number;
  customValue?: number;
  customDescription?: string;
}

export interface CustomOption {
  id: string;
  name: string;
  description: string;
  cost: number;
  price: number;
}

/**
 * One row of the cart: the product as it was when the row was made, and over it what was chosen and agreed. Rows from a
 * stored draft lack the product's own fields, `stock` among them.
 */
export interface CartLine extends Omit<Partial<InventoryProduct>, "id" | "name"> {
  id: string;
  productId?: string;
  name: string;
  /** Equal rows have the same key, and are merged. */
  cartKey?: string;
  quantity: number;
  price: number;
  cost: number;
  availableStockSnapshot?: number;
  /** Units sold beyond the stock. */
  backorderQuantity?: number;
  variantId?: string;
  variantName?: string;
  barcodeCode?: string;
  scannedBarcode?: string;
  barcodeStockManaged?: boolean;
  barcodeScope?: string;
  componentRequirements?: ComponentRequirement[];
  addonIds?: string[];
  addonsSelected?: SelectedAddon[];
  customOptions?: CustomOption[];
  weightQuantity?: number;
  weightUnitPrice?: number;
  weightUnitCost?: number;
  stockQuantity?: number;
  weightSaleId?: string;
  /**
   * The unit in which a buyer ordered goods that are sold by weight: whole kilograms, say, which nobody has weighed
   * yet.
   */
  orderedUnit?: string;
  promotionCampaignId?: string;
  /** The campaign whose minimum the cart no longer reaches. Its price is back as soon as it does. */
  suspendedCampaignId?: string;
  originalUnitPrice?: number;
  unitDiscountAmount?: number;
  /** True for a line that was typed by hand, with no product behind it. */
  manual?: boolean;
  manualCartItem?: boolean;
  source?: string;
  notes?: string;
  /** Who gets it at a restaurant's table; empty for all who sit there. */
  seatLabel?: string;
}

/** What a person, a scanner or a dialog has already decided about a product. */
export interface ProductSelection {
  variantId?: string;
  addonIds?: string[];
  customOptions?: Record<string, { description?: string; cost?: string; price?: string }>;
  barcodeCode?: string;
  scannedBarcode?: string;
  weightQuantity?: number;
  /** True to sell from the general stock of a product with several codes. */
  allowGeneralStock?: boolean;
  /** A campaign's id, or "skip". */
  campaignPriceDecision?: string;
}
