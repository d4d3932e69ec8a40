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

/** The parcel of a product or variant as it is typed, in kilograms and centimetres. */
export interface PackageForm {
  shippingPackageEnabled: boolean;
  shippingWeightKg: string;
  shippingLengthCm: string;
  shippingWidthCm: string;
  shippingHeightCm: string;
}

/** The import from which a product comes. That import learns what becomes of the product. */
export interface ImportReceiptContext {
  importId: string;
  importCode: string;
  importItemId: string;
  receiptId: string;
  quantity: number;
  /** The position among the products that were handed over together. */
  queueIndex: number;
  queueSize: number;
}

/**
 * A product while somebody types it. Numbers stay as typed, because a field can be empty or half written. They only
 * become amounts when the product is saved.
 */
export interface ProductForm extends PackageForm {
  inventoryItemType: "product" | "component_group";
  name: string;
  /** The photos in their order. The first one represents the product everywhere. */
  images: readonly string[];
  categoryId: string;
  /** The name of the subcategory, from which its id is made. */
  subcategoryName: string;
  attributesEnabled: boolean;
  attributes: readonly ProductAttribute[];
  primarySupplierId: string;
  supplierNameSnapshot: string;
  /** The description as HTML, with the allowed tags only. */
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
  /** Missing for a product that didn't come with an import. */
  __importReceiptContext?: ImportReceiptContext;
}

/**
 * A restaurant's supplies, created while somebody edits a dish. The id stays the same for each attempt to save them.
 */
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

/** Lists the groups that were chosen, and those from which a recipe takes something. */
export function listUsedGroupIds({ componentGroupIds, componentRequirements, variants }: ProductForm): string[] {
  const product = { id: "", name: "", componentRequirements, variants: [...variants] };
  return collectComponentGroupIds(product, { componentGroupIds: [...componentGroupIds] });
}
