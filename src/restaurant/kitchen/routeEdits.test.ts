import { expect, test } from "vitest";
import { normalizeCatalogCategories } from "../../goods/model/catalogCategories";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ProductKitchenRoute } from "./kitchenRoutes";
import {
  addKitchenRoute,
  listRoutableProducts,
  listRoutedCategories,
  readKitchenRoutes,
  routeCategory,
} from "./routeEdits";
import { createKitchenStation, normalizeKitchenStations } from "./stations";

const stations = normalizeKitchenStations([]);
const categories = normalizeCatalogCategories([
  { id: "drinks", name: "Bebidas" },
  { id: "food", name: "Platos" },
]);
const products = listRoutableProducts([
  { id: "soup", name: "Ajiaco", categoryId: "food" },
  { id: "larder", name: "Despensa", componentGroup: true },
  { id: "old", name: "Torta", archived: true },
  { id: "juice", name: "Jugo", categoryId: "drinks" },
  { id: "beer", name: "Cerveza", categoryId: "drinks" },
  { id: "bread", name: "Pan" },
] as (InventoryProduct & { archived?: boolean })[]);

const describe = (routes: readonly ProductKitchenRoute[]) =>
  routes.map(({ productId, stationId, prepMinutes }) => `${productId} ${stationId} ${prepMinutes}`);

test("each press routes the next dish to the first station", () => {
  const once = addKitchenRoute([], products, stations);
  const twice = addKitchenRoute(once, products, stations);
  expect(describe(twice)).toEqual(["soup kitchen 15", "juice kitchen 15"]);
});

test("a whole category goes to its station; what was said of one dish stays", () => {
  const productKitchenRoutes = [
    { productId: "beer", prepMinutes: 2, allergens: ["gluten"] },
    { productId: "beer" },
    {},
  ];
  const routes = readKitchenRoutes({ productKitchenRoutes }, stations);
  const kitchen = { routes, products, stations };
  const [drinks, food, others] = listRoutedCategories(categories, kitchen);
  expect([drinks, food, others].map((category) => category?.productIds.join(" "))).toEqual([
    "juice beer",
    "soup",
    "bread",
  ]);
  if (!drinks) throw new Error("There are no drinks.");

  const routed = routeCategory(drinks, { stationId: "bar" }, kitchen);
  expect(describe(routed)).toEqual(["beer bar 2", "juice bar 5"]);
  expect(routed[0]?.allergens).toEqual(["gluten"]);
  const [now, foodNow] = listRoutedCategories(categories, { ...kitchen, routes: routed });
  expect([now?.stationId, foodNow?.stationId]).toEqual(["bar", "kitchen"]);
  const [mixed] = listRoutedCategories(categories, { ...kitchen, routes: routed.slice(0, 1) });
  expect(mixed?.stationId).toBe("");
});

test("new dishes are routed although five hundred that left the menu had routes, too", () => {
  const gone = Array.from({ length: 499 }, (_, number) => ({ productId: `gone-${number}` }));
  const read = (productKitchenRoutes: unknown) => readKitchenRoutes({ productKitchenRoutes }, stations);
  const routes = read([...gone, { productId: "soup" }]);
  expect(describe(read(addKitchenRoute(routes, products, stations)))).toEqual(["soup kitchen 15", "juice kitchen 15"]);
  const [drinks] = listRoutedCategories(categories, { routes, products, stations });
  const routed = drinks && routeCategory(drinks, { stationId: "bar" }, { routes, products, stations });
  expect(describe(read(routed))).toEqual(["soup kitchen 15", "juice bar 5", "beer bar 5"]);
});

test("a new station takes no number that another one has", () => {
  const six = [...stations, createKitchenStation(stations)];
  expect(six[5]).toMatchObject({ label: "Estación 6", prepMinutes: 15, paperSize: "80mm" });
  expect(createKitchenStation(six.slice(1))).toMatchObject({ label: "Estación 7" });
});
