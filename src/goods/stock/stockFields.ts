import type { InventoryProduct } from "../model/productRecord";

/** The fields of a record that sales change, as far as they concern its kind. */
export const STOCK_FIELDS = [
  "stock",
  "variants",
  "componentItems",
  "barcodes",
  "stockLots",
  "cost",
  "price",
  "stockPriceLotActiveId",
] as const;

export type StockPatch = Partial<Pick<InventoryProduct, (typeof STOCK_FIELDS)[number]>>;
