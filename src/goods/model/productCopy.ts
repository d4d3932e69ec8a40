import { canSellWithoutStock } from "../../core/rules/productCodes";
import { dropRecordStamps } from "../../local-first/recordStamps";
import type { InventoryProduct, ProductCodeEntry } from "./productRecord";

/**
 * The product as a shop has it that got none of its units: neither of its variants and components, nor under its codes, which
 * stay.
 */
export function withoutUnits(product: InventoryProduct): InventoryProduct {
  const { stockCounts, stockChanges, importSource, importSources, variants, componentItems, ...kept } = product;
  return {
    ...emptyStock(kept),
    stockLots: [],
    ...(variants && { variants: variants.map(emptyStock) }),
    ...(componentItems && { componentItems: componentItems.map((item) => ({ ...item, stock: 0 })) }),
  };
}

function emptyStock<Holder extends { barcodes?: ProductCodeEntry[] }>(holder: Holder) {
  const { barcodes } = holder;
  return {
    ...holder,
    ...(barcodes && { barcodes: barcodes.map((entry) => ({ ...entry, quantity: 0 })) }),
    stock: 0,
    stockPriceLotActiveId: "",
  };
}

/** The product as another store has it, whose own suppliers bring it: those of the first one are unknown there. */
export function withoutSuppliers(product: InventoryProduct): InventoryProduct {
  const { primarySupplierId, supplierIds, supplierNameSnapshot, ...kept } = product;
  return kept;
}

/** Codes belong to the original: two products of a store with one code would sell from each other. */
const withoutCodes = { barcode: "", barcodes: [], internalQrEnabled: false, internalQrCode: "" };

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
    slug,
    deletedAt,
    syncedAt,
    localFirst,
    ...kept
  }: InventoryProduct & { deletedAt?: unknown; syncedAt?: unknown } = withoutUnits(dropRecordStamps(product));
  const images = product.images?.length ? product.images : [product.image ?? ""].filter(Boolean);
  return {
    ...kept,
    ...withoutCodes,
    storeId,
    name: getCopyName(product),
    images,
    image: images[0] ?? "",
    variants: (kept.variants ?? []).map((variant) => ({ ...variant, ...withoutCodes, id: makeId() })),
    addons: (product.addons ?? []).map((addon) => ({ ...addon, id: makeId() })),
    madeToOrderChecklist: (product.madeToOrderChecklist ?? []).map((task) => ({ ...task, id: makeId() })),
    madeToOrder: Boolean(product.madeToOrder),
    // What has run out today is made again tomorrow.
    allowSaleWithoutStock: canSellWithoutStock({ ...product, restaurantSoldOut: false }),
    createdAt,
    updatedAt: createdAt,
  };
}
