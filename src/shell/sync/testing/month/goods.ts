import type { InventoryProduct } from "../../../../goods/model/productRecord";

const common = { storeId: "store", createdAt: "2026-01-05T08:00:00.000Z", updatedAt: "2026-01-05T08:00:00.000Z" };

/** The shelf, with enough of each for a month. */
export const monthGoods: InventoryProduct[] = [
  { ...common, id: "coffee", name: "Café", price: 12_000, cost: 8_000, stock: 200 },
  { ...common, id: "lamp", name: "Lámpara", price: 90_000, cost: 50_000, stock: 50 },
  {
    ...common,
    id: "sugar",
    name: "Azúcar",
    price: 5_000,
    cost: 3_000,
    stock: 10,
    stockLots: [{ id: "first", quantity: 10, remaining: 10, cost: 3_000, price: 5_000, createdAt: common.createdAt }],
  },
  // The cake is baked once somebody has ordered it.
  { ...common, id: "cake", name: "Torta", price: 80_000, cost: 35_000, stock: 0, madeToOrder: true },
];

export const STOCK_VALUE = 200 * 8_000 + 50 * 50_000 + 10 * 3_000;
