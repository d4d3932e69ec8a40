import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { Unit } from "./counter";

const common = { storeId: "store", createdAt: "2026-01-05T08:00:00.000Z", updatedAt: "2026-01-05T08:00:00.000Z" };

/** Little of each, so that the tills run out of it. */
export const products: InventoryProduct[] = [
  { ...common, id: "coffee", name: "Café", price: 12_000, cost: 8_000, stock: 9 },
  {
    ...common,
    id: "shirt",
    name: "Camiseta",
    price: 30_000,
    cost: 18_000,
    stock: 7,
    variants: [
      { id: "s", name: "S", stock: 4 },
      { id: "m", name: "M", stock: 3 },
    ],
  },
  {
    ...common,
    id: "milk",
    name: "Leche",
    price: 4_500,
    cost: 3_600,
    stock: 6,
    stockLots: [
      { id: "monday", quantity: 4, remaining: 2, cost: 3_400, price: 4_500, createdAt: "2026-01-05T08:00:00.000Z" },
      { id: "friday", quantity: 4, remaining: 4, cost: 3_600, price: 4_800, createdAt: "2026-01-09T08:00:00.000Z" },
    ],
  },
  {
    ...common,
    id: "soap",
    name: "Jabón",
    price: 6_000,
    cost: 3_000,
    stock: 9,
    barcode: "rose",
    barcodes: [
      { code: "rose", quantity: 4 },
      { code: "lime", quantity: 3 },
    ],
  },
  // All of it is counted under its one code.
  { ...common, id: "salt", name: "Sal", price: 2_000, cost: 1_000, stock: 5, barcode: "sea" },
  {
    ...common,
    id: "sock",
    name: "Medias",
    price: 9_000,
    cost: 5_000,
    stock: 8,
    variants: [
      {
        id: "long",
        name: "Larga",
        stock: 8,
        barcodes: [
          { code: "L1", quantity: 4 },
          { code: "L2", quantity: 4 },
        ],
      },
    ],
  },
  {
    ...common,
    id: "juice",
    name: "Jugo",
    price: 7_000,
    cost: 3_000,
    componentStockEnabled: true,
    componentRequirements: [{ groupId: "kitchen", componentGroupId: "kitchen", componentId: "orange", quantity: 3 }],
  },
  {
    ...common,
    id: "sorbet",
    name: "Sorbete",
    price: 8_000,
    cost: 3_000,
    componentStockEnabled: true,
    componentRequirements: [{ groupId: "kitchen", componentGroupId: "kitchen", componentId: "orange", quantity: 1 }],
  },
  {
    // Made of components by the glass, and with a stock of its own by the bottle.
    ...common,
    id: "punch",
    name: "Ponche",
    price: 6_000,
    cost: 2_000,
    stock: 5,
    componentStockEnabled: true,
    componentGroupId: "kitchen",
    variants: [
      {
        id: "glass",
        name: "Vaso",
        stock: 0,
        componentStockEnabled: true,
        componentRequirements: [{ groupId: "kitchen", componentId: "orange", quantity: 1 }],
      },
      { id: "bottle", name: "Botella", stock: 5, componentStockEnabled: false },
    ],
  },
  { ...common, id: "tart", name: "Torta", price: 9_000, cost: 4_000, stock: 8 },
  { ...common, id: "tamale", name: "Tamal", price: 10_000, cost: 6_000, stock: 8 },
  {
    ...common,
    id: "kitchen",
    name: "Cocina",
    inventoryItemType: "component_group",
    stock: 20,
    componentItems: [{ id: "orange", name: "Naranja", stock: 20 }],
  },
];

/** What the owner takes off the list during the day. */
export const seasonalIds = ["tart", "sorbet", "tamale"];

/** What can be sold, and what a unit of it takes from which place. */
export const goods: [Good, ...Good[]] = [
  { unit: { productId: "coffee" }, place: "coffee", takes: 1 },
  { unit: { productId: "shirt", variantId: "s" }, place: "shirt/s", takes: 1 },
  { unit: { productId: "shirt", variantId: "m" }, place: "shirt/m", takes: 1 },
  { unit: { productId: "milk" }, place: "milk", takes: 1 },
  { unit: { productId: "soap", code: "rose" }, place: "soap", takes: 1 },
  { unit: { productId: "soap", code: "lime" }, place: "soap", takes: 1 },
  { unit: { productId: "salt", code: "sea" }, place: "salt", takes: 1 },
  { unit: { productId: "sock", variantId: "long", code: "L1" }, place: "sock/long", takes: 1 },
  { unit: { productId: "sock", variantId: "long", code: "L2" }, place: "sock/long", takes: 1 },
  { unit: { productId: "juice" }, place: "kitchen/orange", takes: 3 },
  { unit: { productId: "punch", variantId: "glass" }, place: "kitchen/orange", takes: 1 },
  { unit: { productId: "punch", variantId: "bottle" }, place: "punch/bottle", takes: 1 },
  { unit: { productId: "tart" }, place: "tart", takes: 1 },
  { unit: { productId: "sorbet" }, place: "kitchen/orange", takes: 1 },
  { unit: { productId: "tamale" }, place: "tamale", takes: 1 },
];

/** Fills the same place: the owner buys oranges for the juice, whatever dish takes them. */
export function findSupply(sold: Good): Good {
  return goods.find(({ place }) => place === sold.place) ?? sold;
}

export interface Good {
  unit: Unit;
  place: string;
  takes: number;
}

type Stocked = Pick<InventoryProduct, "id"> & Partial<InventoryProduct>;

/** How much lies where. What is made of components has no place of its own. */
export function countStock(inventory: readonly Stocked[]): Record<string, number | undefined> {
  const places = inventory.flatMap(({ id, stock, variants = [], componentItems = [], componentRequirements }) => {
    if (componentRequirements) return [];
    const parts = [...variants, ...componentItems];
    return parts.length > 0 ? parts.map((part) => [`${id}/${part.id}`, part.stock]) : [[id, stock]];
  });
  return Object.fromEntries(places);
}
