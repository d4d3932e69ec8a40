import type { LocalFirstRecordState } from "../../local-first/outboxTypes";
import type { RestaurantMenuData } from "../menu/menuData";

/** One of several codes of a product or variant, with the units that carry it. */
export interface ProductCodeEntry {
  code: string;
  quantity: number;
  /** False hides the code; missing means yes. */
  active?: boolean;
  createdAt?: string;
  updatedAt?: string;
}

/** How much of a component goes into each unit sold. */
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

/** Units of another product that leave with each unit of a line: the drinks of a restaurant's combo. */
export interface ServedUnits {
  productId: string;
  name: string;
  /** How many belong to one unit of the line. */
  quantity: number;
  /** How many the whole line couldn't take, since none were left. */
  backorderQuantity?: number;
}

/** A supply or part whose stock a group keeps. */
export interface ComponentItem {
  id?: string;
  componentId?: string;
  name?: string;
  stock?: number;
  /** The stock, in older records. */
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
  /** The variant's code, in older records. */
  code?: string;
  sku?: string;
  image?: string;
  images?: string[];
  /** Missing: as the product. */
  componentStockEnabled?: boolean;
  componentRequirements?: ComponentRequirement[];
  isDefaultVariant?: boolean;
  stockPriceLotActiveId?: string;
  updatedAt?: string;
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

/** Units that came in together, with what they cost and sell for. The oldest are sold first. */
export interface StockLot {
  id: string;
  /** Empty for a product without variants. */
  variantId?: string;
  quantity?: number;
  /** Missing: nothing has been sold of it. */
  remaining?: number;
  cost?: number;
  /** The cost, in older lots. */
  unitCost?: number;
  price?: number;
  createdAt?: string;
  /** When the units came in, in older lots. */
  receivedAt?: string;
  /** Since when its price holds; empty while it waits for older units to be sold. */
  activatedAt?: string;
  status?: "active_price" | "pending_price_activation" | "depleted";
  /** Made by raising the stock in the product's editor, or brought by an import. */
  source?: "product_editor" | "import_receipt";
  importId?: string;
  importCode?: string;
  importItemId?: string;
  receiptId?: string;
}

/** What physical counts have done to a stock. Two people may count the same shelf, and each finds the same unit missing. */
export interface StockCountMark {
  /** The sum of all corrections. */
  correction: number;
  /** The same before the last count. Missing for 0, and in older records. */
  earlierCorrection?: number;
  /** When the last count was taken. */
  countedAt: string;
  /**
   * Units known to have been sold beyond the stock: they had come in by then, and the device that received them reports
   * it later.
   */
  soldUnheard?: { units: number; until: string };
  /** Units of sales that were older than the count and reached the cloud after it. They can have come back before it, too. */
  soldLate?: number;
  /** Units that came in before the count and reached the cloud after it. Their purchase can be taken back. */
  boughtLate?: number;
}

/** What has moved a stock lately, besides counts. */
export interface StockChanges {
  /** From this time on, no change is missing here. */
  since: number;
  /** The stock after these changes. If the product's stock is another, something has moved it without a note. */
  stock: number;
  /** The units that came or went, by the time of the change. */
  units: Record<string, number>;
}

/** Units that came in with one item of an import. */
export interface ImportSource {
  importId?: string;
  importCode?: string;
  importItemId?: string;
  receiptId?: string;
  /** The variant or component that they lie in, if the product has several places. */
  variantId?: string;
  componentId?: string;
  quantity?: number;
  unitCost?: number;
  /** What a unit cost before these units came. */
  previousCost?: number;
}

/** A photo in the cloud's file storage, with a small copy for lists. */
export interface InventoryMediaRef {
  path: string;
  url: string;
  /** Empty, and its sizes 0, where the browser couldn't draw one. */
  thumbPath: string;
  thumbUrl: string;
  /** The addresses in older records. */
  downloadUrl?: string;
  thumbnailUrl?: string;
  previewUrl?: string;
  contentType: string;
  size: number;
  thumbContentType: string;
  thumbSize: number;
  thumbWidth: number;
  thumbHeight: number;
  /** Whose photo it is. Some older records don't say it: there it is the product's own. */
  scope: "product" | "variant" | "addon" | "component";
  /** "main" for the product's own photos. */
  ownerId: string;
  index: number;
}

export interface InventoryMediaStorage {
  version?: 1;
  provider?: "firebase_storage";
  /** When somebody chose these photos. */
  updatedAt?: string;
  refs?: InventoryMediaRef[];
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
  /** The name in the catalog's addresses. It stays when the product gets another name, since buyers have links with it. */
  slug?: string;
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
  /** Channels of sale that don't show it. Older records only say whether the store's own catalog does. */
  hiddenCatalogChannels?: string[];
  hiddenFromCatalog?: boolean;
  catalogVisibilityUpdatedAt?: string;
  /** Any of them keeps an older product out of the store's own catalog: the first as true, the others as false. */
  hidden?: boolean;
  active?: boolean;
  published?: boolean;
  /** The place among the products of its category, where the store has set no order for the whole catalog. */
  orderInCategory?: number;
  componentItems?: ComponentItem[];
  componentStockEnabled?: boolean;
  componentGroupId?: string;
  componentGroupIds?: string[];
  componentGroupNameSnapshot?: string;
  componentRequirements?: ComponentRequirement[];
  stockLots?: StockLot[];
  /** The lot that set the price; empty while older units are sold. */
  stockPriceLotActiveId?: string;
  stockAuditRevision?: string;
  importSources?: ImportSource[];
  /** Where some records hold a single import. */
  importSource?: ImportSource;
  /** True when the import that brought it was taken back. */
  importReceiptReversed?: boolean;
  /** Receipts that were taken back. Some records hold their keys alone. */
  importReceiptReversals?: ({ key: string; quantity: number; reversedAt: string } | string)[];
  /** The photos' files in the cloud. */
  imageStoragePaths?: string[];
  inventoryMediaStorage?: InventoryMediaStorage;
  /** Counts by the ids of components; the product's own under "stock". */
  stockCounts?: Record<string, StockCountMark>;
  /** Changes by the same keys. */
  stockChanges?: Record<string, StockChanges>;
  /** A restaurant has run out of it for now. */
  restaurantSoldOut?: boolean;
  restaurantMenu?: Partial<RestaurantMenuData>;
  /** What a combo is served with and the stock counts. Only the menu adds it; no record of the inventory has it. */
  servedUnits?: ServedUnits[];
  /** True when it was put away: no menu offers it. */
  archived?: boolean;
  createdAt?: string;
  updatedAt?: string;
  localFirst?: LocalFirstRecordState;
}

/** The fields that an edit sets. */
export type ProductPatch = Partial<InventoryProduct>;
