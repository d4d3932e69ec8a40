import type {
  ComponentItem,
  InventoryProduct,
  MadeToOrderTask,
  ProductAddon,
  ProductAttribute,
  ProductCodeEntry,
  ProductVariant,
} from "../../goods/model/productRecord";
import { collectComponentGroupIds } from "../../goods/stock/componentRecipes";

/** The parcel of a product or variant, in kilograms and centimetres, as it is typed. */
export interface PackageForm {
  shippingPackageEnabled: boolean;
  shippingWeightKg: string;
  shippingLengthCm: string;
  shippingWidthCm: string;
  shippingHeightCm: string;
}

/** Of which import a product comes: that import learns what becomes of it. */
export interface ImportReceiptContext {
  importId: string;
  importCode: string;
  importItemId: string;
  receiptId: string;
  quantity: number;
  /** Its place among those that were handed over together. */
  queueIndex: number;
  queueSize: number;
}

/**
 * A product while somebody types it. Numbers stay the text that was typed: a field can be empty, or half written, and only
 * saving makes amounts of it.
 */
export interface ProductForm extends PackageForm {
  inventoryItemType: "product" | "component_group";
  name: string;
  /** In their order; the first one shows the product everywhere. */
  images: readonly string[];
  categoryId: string;
  /** Its id is made of it. */
  subcategoryName: string;
  attributesEnabled: boolean;
  attributes: readonly ProductAttribute[];
  primarySupplierId: string;
  supplierNameSnapshot: string;
  /** HTML of the allowed kind. */
  description: string;
  barcode: string;
  barcodes: readonly ProductCodeEntry[];
  internalQrEnabled: boolean;
  internalQrCode: string;
  weightPricingEnabled: boolean;
  weightPricingUnit: string;
  cost: string;
  price: string;
  wholesaleEnabled: boolean;
  wholesalePrice: string;
  stock: string;
  madeToOrder: boolean;
  allowSaleWithoutStock: boolean;
  madeToOrderChecklist: readonly MadeToOrderTask[];
  variants: readonly ProductVariant[];
  addons: readonly ProductAddon[];
  allowMultipleAddons: boolean;
  componentItems: readonly ComponentItem[];
  componentStockEnabled: boolean;
  componentGroupIds: readonly string[];
  componentRequirements: InventoryProduct["componentRequirements"];
  /** Missing for what didn't come with an import. */
  __importReceiptContext?: ImportReceiptContext;
}

/** What a restaurant cooks with, made on the way to a dish. Its id stays the same for each attempt to keep it. */
export type SupplyGroup = Pick<InventoryProduct, "id" | "name"> & { componentItems: ComponentItem[] };

export const blankPackage: PackageForm = {
  shippingPackageEnabled: false,
  shippingWeightKg: "",
  shippingLengthCm: "",
  shippingWidthCm: "",
  shippingHeightCm: "",
};

export const blankProductForm: ProductForm = {
  inventoryItemType: "product",
  name: "",
  images: [],
  categoryId: "",
  subcategoryName: "",
  attributesEnabled: false,
  attributes: [],
  primarySupplierId: "",
  supplierNameSnapshot: "",
  description: "",
  barcode: "",
  barcodes: [],
  internalQrEnabled: false,
  internalQrCode: "",
  weightPricingEnabled: false,
  weightPricingUnit: "kg",
  cost: "",
  price: "",
  wholesaleEnabled: false,
  wholesalePrice: "",
  stock: "",
  madeToOrder: false,
  allowSaleWithoutStock: true,
  madeToOrderChecklist: [],
  ...blankPackage,
  variants: [],
  addons: [],
  allowMultipleAddons: false,
  componentItems: [],
  componentStockEnabled: false,
  componentGroupIds: [],
  componentRequirements: [],
};

/** Those that were chosen, and those that a recipe takes from. */
export function listUsedGroupIds({ componentGroupIds, componentRequirements, variants }: ProductForm): string[] {
  const product = { id: "", name: "", componentRequirements, variants: [...variants] };
  return collectComponentGroupIds(product, { componentGroupIds: [...componentGroupIds] });
}
