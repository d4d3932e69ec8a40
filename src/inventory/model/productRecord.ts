import type { LocalFirstRecordState } from "../../local-first/outboxTypes";

/** One of several codes of a product or variant, with the units that carry it. */
export interface ProductCodeEntry {
  code: string;
  quantity: number;
  /** False hides the code; missing means yes. */
  active?: boolean;
  createdAt?: string;
  updatedAt?: string;
}

/** So much of a component goes into each unit sold. */
export interface ComponentRequirement {
  groupId?: string;
  componentGroupId?: string;
  componentGroupNameSnapshot?: string;
  componentGroupName?: string;
  componentId: string;
  componentName?: string;
  name?: string;
  quantity: number;
}

/** A supply or part whose stock a group keeps. */
export interface ComponentItem {
  id?: string;
  componentId?: string;
  name?: string;
  stock?: number;
  /** Where older records hold the stock. */
  quantity?: number;
  remaining?: number;
  image?: string;
  images?: string[];
}

/** In kilograms and centimetres; all 0 without a package of its own. */
export interface ShippingPackage {
  shippingPackageEnabled?: boolean;
  shippingWeightKg?: number;
  shippingLengthCm?: number;
  shippingWidthCm?: number;
  shippingHeightCm?: number;
}

export interface ProductVariant extends ShippingPackage {
  id?: string;
  /** "Talla", "Color" … */
  type?: string;
  name: string;
  stock?: number;
  hasDifferentCost?: boolean;
  /** Empty text: the product's own. */
  cost?: number | "";
  price?: number | "";
  barcode?: string;
  barcodes?: ProductCodeEntry[];
  internalQrEnabled?: boolean;
  internalQrCode?: string;
  /** In older records. */
  code?: string;
  sku?: string;
  image?: string;
  images?: string[];
  /** Missing: as the product. */
  componentStockEnabled?: boolean;
  componentRequirements?: ComponentRequirement[];
  isDefaultVariant?: boolean;
  stockPriceLotActiveId?: string;
}

export interface ProductAddon {
  id?: string;
  name: string;
  /** A custom one gets its price and description at the sale. */
  type?: "fixed" | "custom";
  capital?: number;
  cost?: number;
  profit?: number;
  price?: number;
  image?: string;
  images?: string[];
}

export interface ProductAttribute {
  id: string;
  name: string;
  value: string;
}

export interface MadeToOrderTask {
  id: string;
  text: string;
  done: boolean;
  createdAt?: string;
  completedAt?: string | null;
  order: number;
}

/**
 * One thing of a store's inventory: what a shop sells, a restaurant's dish, drink or supply, or a group of components
 * whose stock feeds the products made of them. Amounts are plain numbers in the store's currency; stock counts units, or
 * the weight unit of what is sold by weight. Records from older versions lack many of these fields.
 */
export interface InventoryProduct extends ShippingPackage {
  id: string;
  storeId?: string;
  name: string;
  barcode?: string;
  barcodes?: ProductCodeEntry[];
  internalQrEnabled?: boolean;
  internalQrCode?: string;
  price?: number;
  weightPricingEnabled?: boolean;
  weightPricingUnit?: string;
  wholesaleEnabled?: boolean;
  wholesalePrice?: number;
  cost?: number;
  stock?: number;
  image?: string;
  images?: string[];
  description?: string;
  categoryId?: string;
  categoryName?: string;
  /** In older records: the category's name, and codes of the store's own. */
  category?: string;
  code?: string;
  sku?: string;
  subcategoryId?: string;
  subcategoryName?: string;
  attributesEnabled?: boolean;
  attributes?: ProductAttribute[];
  primarySupplierId?: string;
  supplierIds?: string[];
  supplierNameSnapshot?: string;
  variants?: ProductVariant[];
  addons?: ProductAddon[];
  allowMultipleAddons?: boolean;
  madeToOrder?: boolean;
  allowSaleWithoutStock?: boolean;
  madeToOrderChecklist?: MadeToOrderTask[];
  inventoryItemType?: "product" | "component_group";
  componentGroup?: boolean;
  hiddenFromCatalog?: boolean;
  componentItems?: ComponentItem[];
  componentStockEnabled?: boolean;
  componentGroupId?: string;
  componentGroupIds?: string[];
  componentGroupNameSnapshot?: string;
  componentRequirements?: ComponentRequirement[];
  stockLots?: object[];
  stockPriceLotActiveId?: string;
  stockAuditRevision?: string;
  /** A restaurant has run out of it for now. */
  restaurantSoldOut?: boolean;
  restaurantMenu?: { modifierMinimum?: number; modifierMaximum?: number };
  createdAt?: string;
  updatedAt?: string;
  localFirst?: LocalFirstRecordState;
}
