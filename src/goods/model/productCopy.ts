import { canSellWithoutStock } from "../../core/rules/productCodes";
import { dropRecordStamps } from "../../local-first/recordStamps";
import type { InventoryProduct } from "./productRecord";

/** Codes and units belong to the original: two products with one code would sell from each other. */
const withoutCodesAndStock = {
  barcode: "",
  barcodes: [],
  internalQrEnabled: false,
  internalQrCode: "",
  stock: 0,
  stockPriceLotActiveId: "",
};

export const getCopyName = ({ name }: Pick<InventoryProduct, "name">) => `Copia de ${name.trim() || "producto"}`;

/** A new product that starts as an existing one. It gets its id when it is saved. */
export function buildProductCopy({
  product,
  storeId,
  makeId,
  now,
}: {
  product: InventoryProduct;
  storeId: string;
  makeId: () => string;
  now: () => string;
}): Omit<InventoryProduct, "id"> {
  const createdAt = now();
  const {
    id,
    deletedAt,
    syncedAt,
    localFirst,
    componentItems,
    stockCounts,
    stockChanges,
    ...kept
  }: InventoryProduct & { deletedAt?: unknown; syncedAt?: unknown } = dropRecordStamps(product);
  const images = product.images?.length ? product.images : [product.image ?? ""].filter(Boolean);
  return {
    ...kept,
    ...withoutCodesAndStock,
    stockLots: [],
    storeId,
    name: getCopyName(product),
    images,
    image: images[0] ?? "",
    ...(componentItems && { componentItems: componentItems.map((item) => ({ ...item, stock: 0 })) }),
    variants: (product.variants ?? []).map((variant) => ({ ...variant, ...withoutCodesAndStock, id: makeId() })),
    addons: (product.addons ?? []).map((addon) => ({ ...addon, id: makeId() })),
    madeToOrderChecklist: (product.madeToOrderChecklist ?? []).map((task) => ({ ...task, id: makeId() })),
    madeToOrder: Boolean(product.madeToOrder),
    // What has run out today is made again tomorrow.
    allowSaleWithoutStock: canSellWithoutStock({ ...product, restaurantSoldOut: false }),
    createdAt,
    updatedAt: createdAt,
  };
}
