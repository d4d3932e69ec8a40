import { randomUUID } from "node:crypto";
import type { InventoryProduct, ProductAddon, ProductVariant, StockLot } from "../../src/goods/model/productRecord";
import type { SampleGoods, SampleProduct } from "./catalog";
import { toPictureAddress } from "./drawing";
import { toSampleId } from "./sampleId";

interface Stamp {
  storeId: string;
  createdAt: string;
}

/** Creates the store's own list of categories, which its products refer to. */
export function createSampleCategories({ categories }: SampleGoods, createdAt: string): object[] {
  return categories.map(({ name }, order) => ({
    id: toSampleId(name),
    name,
    slug: toSampleId(name),
    description: "",
    imageUrl: "",
    order,
    active: true,
    visibleInCatalog: true,
    color: "",
    createdAt,
    updatedAt: createdAt,
  }));
}

/** Creates complete records, as the product form saves them. */
export function createSampleProducts({ categories, supplies }: SampleGoods, stamp: Stamp): InventoryProduct[] {
  const products = categories.flatMap((category) =>
    category.products.map((product) => ({
      ...createProduct(product, category.ground, stamp),
      ...takeStockFromGroup(product, supplies),
      categoryId: toSampleId(category.name),
      categoryName: category.name,
    })),
  );
  return [...products, createComponentGroup(supplies, stamp)];
}

function createProduct({ drawing, ...given }: SampleProduct, ground: string, stamp: Stamp): InventoryProduct {
  const image = drawing ? toPictureAddress(drawing, ground) : "";
  const barcodes = given.barcodes?.map((entry) => ({ ...entry, active: true, ...datesOf(stamp) })) ?? [];
  const variants = given.variants?.map((variant) => createVariant(variant, ground)) ?? [];
  const product: InventoryProduct = {
    ...createEmptyRecord(given.name, stamp),
    ...given,
    barcode: given.barcode || (barcodes[0]?.code ?? ""),
    barcodes,
    stock: sum(variants, "stock") || sum(barcodes, "quantity") || given.stock,
    image,
    images: image ? [image] : [],
    variants,
    addons: given.addons?.map(createAddon) ?? [],
    madeToOrderChecklist: given.madeToOrderChecklist?.map((task) => ({ ...task, createdAt: stamp.createdAt })) ?? [],
  };
  return { ...product, stockLots: createFirstLots(product, stamp) };
}

function createVariant(
  { drawing, ...given }: NonNullable<SampleProduct["variants"]>[number],
  ground: string,
): ProductVariant {
  const image = drawing ? toPictureAddress(drawing, ground) : "";
  return {
    id: toSampleId(given.name),
    type: "Talla",
    hasDifferentCost: given.price !== undefined,
    cost: "",
    price: "",
    barcode: "",
    barcodes: [],
    internalQrEnabled: false,
    internalQrCode: "",
    image,
    images: image ? [image] : [],
    componentStockEnabled: false,
    componentRequirements: [],
    ...NO_PACKAGE,
    ...given,
  };
}

function createAddon({ capital = 0, price = 0, ...given }: ProductAddon): ProductAddon {
  const id = toSampleId(given.name);
  return { id, type: "fixed", ...given, capital, cost: capital, profit: price - capital, price, image: "", images: [] };
}

/** Adds the recipe of a product. Its ingredients all come from the store's only group. */
function takeStockFromGroup(
  { componentStockEnabled, componentRequirements = [] }: SampleProduct,
  { id: groupId, name: groupName, componentItems }: SampleGoods["supplies"],
): Partial<InventoryProduct> {
  if (!componentStockEnabled) return {};
  return {
    componentGroupId: groupId,
    componentGroupIds: [groupId],
    componentGroupNameSnapshot: groupName,
    componentRequirements: componentRequirements.map(({ componentId, quantity }) => {
      const name = componentItems.find(({ id }) => id === componentId)?.name;
      return {
        groupId,
        componentGroupId: groupId,
        componentGroupNameSnapshot: groupName,
        componentGroupName: groupName,
        componentId,
        componentName: name,
        name,
        quantity,
      };
    }),
  };
}

function createComponentGroup({ id, name, componentItems }: SampleGoods["supplies"], stamp: Stamp): InventoryProduct {
  return {
    ...createEmptyRecord(name, stamp),
    id,
    inventoryItemType: "component_group",
    componentGroup: true,
    hiddenFromCatalog: true,
    componentItems: componentItems.map((item) => ({ ...item, image: "", images: [] })),
    stock: sum(componentItems, "stock"),
  };
}

/** Creates the first lots. The stock with which the shop opened came in one delivery. */
function createFirstLots(product: InventoryProduct, { createdAt }: Stamp): StockLot[] {
  const stocks = product.variants?.length ? product.variants : [{ ...product, id: "" }];
  return stocks
    .filter(({ stock }) => stock)
    .map(({ id, stock, cost, price }) => ({
      id: `initial-${id || "product"}`,
      variantId: id,
      quantity: stock,
      remaining: stock,
      cost: cost || product.cost,
      price: price || product.price,
      createdAt,
      activatedAt: createdAt,
      status: "active_price",
    }));
}

const NO_PACKAGE = {
  shippingPackageEnabled: false,
  shippingWeightKg: 0,
  shippingLengthCm: 0,
  shippingWidthCm: 0,
  shippingHeightCm: 0,
};

function createEmptyRecord(name: string, stamp: Stamp): InventoryProduct {
  return {
    id: toSampleId(name),
    storeId: stamp.storeId,
    name,
    barcode: "",
    barcodes: [],
    internalQrEnabled: false,
    internalQrCode: "",
    price: 0,
    weightPricingEnabled: false,
    weightPricingUnit: "",
    wholesaleEnabled: false,
    wholesalePrice: 0,
    cost: 0,
    stock: 0,
    image: "",
    images: [],
    description: "",
    categoryId: "",
    categoryName: "",
    subcategoryId: "",
    subcategoryName: "",
    attributesEnabled: false,
    attributes: [],
    primarySupplierId: "",
    supplierIds: [],
    supplierNameSnapshot: "",
    variants: [],
    addons: [],
    allowMultipleAddons: false,
    madeToOrder: false,
    allowSaleWithoutStock: false,
    madeToOrderChecklist: [],
    ...NO_PACKAGE,
    inventoryItemType: "product",
    componentGroup: false,
    hiddenFromCatalog: false,
    componentItems: [],
    componentStockEnabled: false,
    componentGroupId: "",
    componentGroupIds: [],
    componentGroupNameSnapshot: "",
    componentRequirements: [],
    stockLots: [],
    stockAuditRevision: randomUUID(),
    ...datesOf(stamp),
  };
}

function datesOf({ createdAt }: Stamp) {
  return { createdAt, updatedAt: createdAt };
}

function sum<Field extends string>(rows: readonly { [Key in Field]?: number }[], field: Field): number {
  return rows.reduce((total, row) => total + (row[field] ?? 0), 0);
}
