import { expect, test } from "vitest";
import { findProducts, listMenuCategories, sortProductsForSale } from "./productListing";
import type { InventoryProduct } from "./productRecord";

const shop = { restaurantMode: false, customOrdersEnabled: true };
const goods: InventoryProduct[] = [
  { id: "trout", name: "Trucha", stock: 0 },
  { id: "cake", name: "torta", stock: 0, madeToOrder: true },
  { id: "bread", name: "Pan", stock: 8, restaurantSoldOut: true },
  { id: "apple", name: "Árbol de manzana", stock: 3, barcode: "771 002" },
  { id: "beer", name: "Zumo", stock: 3 },
  {
    id: "shirt",
    name: "Camisa",
    variants: [
      { id: "m", name: "Talla M", stock: 2, barcodes: [{ code: "TM-55", quantity: 2 }] },
      { id: "none", name: "Sin variable", barcode: "hidden" },
    ],
  },
  { id: "kitchen", name: "Insumos", componentGroup: true },
];
const sales = [
  {
    id: "1",
    items: [
      { productId: "beer", quantity: 2 },
      { productId: "trout", quantity: 9 },
    ],
  },
];

test.each([
  { where: "a shop", rules: shop, order: ["beer", "apple", "shirt", "cake", "trout", "bread"] },
  {
    where: "a shop without custom orders",
    rules: { ...shop, customOrdersEnabled: false },
    order: ["beer", "apple", "shirt", "trout", "bread", "cake"],
  },
  {
    where: "a restaurant, which cooks what is missing",
    rules: { ...shop, restaurantMode: true },
    order: ["trout", "beer", "apple", "shirt", "cake", "bread"],
  },
])("what can be sold comes first, then what sells most, then the names, in $where", ({ rules, order }) => {
  expect(sortProductsForSale(goods, sales, rules).map(({ id }) => id)).toEqual(order);
});

test.each([
  { kilos: 40, order: ["sack", "beer"] },
  { kilos: 15, order: ["beer", "sack"] },
  { kilos: 40, restaurantSoldOut: true, order: ["beer", "sack"] },
])("with $kilos kg left, a sack of 20 kg has its place: $order", ({ kilos, restaurantSoldOut, order }) => {
  const inventory: InventoryProduct[] = [
    { id: "beer", name: "Cerveza", stock: 3 },
    { id: "food", name: "Concentrado", componentGroup: true, componentItems: [{ id: "kilos", stock: kilos }] },
    {
      id: "sack",
      name: "Bulto",
      restaurantSoldOut,
      componentStockEnabled: true,
      componentRequirements: [{ groupId: "food", componentId: "kilos", quantity: 20 }],
    },
  ];
  expect(sortProductsForSale(inventory, [], shop).map(({ id }) => id)).toEqual(order);
});

test("a sale, a delivery and a new name each change the order", () => {
  const listFirst = (inventory: InventoryProduct[], sold: typeof sales) =>
    sortProductsForSale(inventory, sold, shop)
      .slice(0, 2)
      .map(({ id }) => id);
  expect(listFirst(goods, [])).toEqual(["apple", "shirt"]);
  expect(listFirst(goods, sales)).toEqual(["beer", "apple"]);
  expect(
    listFirst(
      goods.map((product) => ({ ...product, stock: 5 })),
      sales,
    ),
  ).toEqual(["trout", "beer"]);
  expect(listFirst([{ id: "new", name: "Ají", stock: 1 }, ...goods], [])).toEqual(["new", "apple"]);
});

test.each([
  { search: " camisa ", found: ["shirt"] },
  { search: "talla m", found: ["shirt"] },
  { search: "tm55", found: ["shirt"] },
  { search: "771002", found: ["apple"] },
  { search: "hidden", found: [] },
  { search: "talla m camisa", found: ["shirt"] },
  { search: "  ", found: goods.map(({ id }) => id) },
])("«$search» finds $found", ({ search, found }) => {
  expect(findProducts(goods, search).map(({ id }) => id)).toEqual(found);
});

test("a menu's categories go by their key, whatever they are called from dish to dish", () => {
  const menu: InventoryProduct[] = [
    { id: "1", name: "Sopa", categoryId: "soups", categoryName: "Sopas" },
    { id: "2", name: "Ajiaco", categoryId: "soups", categoryName: "Las sopas" },
    { id: "3", name: "Jugo", category: "Árabes" },
    { id: "4", name: "Pan", categoryName: " " },
    { id: "5", name: "Insumos", categoryName: "Cocina", componentGroup: true },
  ];
  expect(listMenuCategories(menu)).toEqual([
    { key: "Árabes", label: "Árabes" },
    { key: "soups", label: "Sopas" },
  ]);
  expect(findProducts(menu, "", "soups").map(({ id }) => id)).toEqual(["1", "2"]);
});
