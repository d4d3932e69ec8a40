import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { putLocalDbRecord } from "../../local-first/localDatabase";
import { readRestaurantTables } from "../operations/restaurantTables";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import {
  cacheRestaurantOperations,
  cacheRestaurantTables,
  occupyCachedTable,
  readCachedRestaurantOperations,
  readCachedRestaurantTables,
  restaurantCacheKey,
} from "./operationsCopy";

const HOUR_MS = 3_600_000;
const agoBy = (hours: number) => new Date(Date.now() - hours * HOUR_MS).toISOString();
const scope = { storeId: "la brasa", profileId: "" };

const lines = Array.from({ length: 130 }, (_, position) => ({ name: `Plato ${position}`, quantity: 1 }));
const order = readRestaurantOrder({
  id: "o1",
  restaurantStatus: "closed",
  restaurantSource: "delivery",
  customerName: "Laura",
  orderNote: "Alergia: nuez\nTimbre 2",
  corrections: [{ productName: "Torta" }, { productName: "Flan" }],
  restaurantDelivery: { assignee: { name: "Wilmar" } },
  printedStations: ["bar"],
  items: lines,
});

test("each profile has a copy of its own", () => {
  expect(restaurantCacheKey("operations", scope)).toBe("restaurant-cache-v1:operations:la-brasa:shared");
});

test("a copy holds what the kitchen needs, and nothing else about the customer", async () => {
  const copied = { orders: [order, { ...order, id: "" }], stations: [], advancedOperationsEnabled: true };
  await cacheRestaurantOperations(scope, copied, agoBy(25));
  const copy = await readCachedRestaurantOperations(scope);
  expect(copy).toMatchObject({ stale: true, advancedOperationsEnabled: true });
  const [kept, ...others] = copy?.orders ?? [];
  expect(others).toEqual([]);
  expect(kept).toMatchObject({
    id: "o1",
    restaurantStatus: "received",
    printedStations: ["bar"],
    balanceDue: null,
    paid: false,
    customerName: "",
    orderNote: order.orderNote,
    corrections: order.corrections,
    restaurantDelivery: null,
  });
  expect(kept?.items).toHaveLength(120);
  expect(kept?.items.at(-1)).toMatchObject({ lineIndex: 119, lineId: "line-120" });
});

test("a table that ordered without a network is no longer free, and one with guests keeps what is known of it", async () => {
  const tables = [
    { id: "t1" },
    { id: "t2", operationalStatus: "requesting_check", accountId: "a1", declaredGuestCount: 4 },
    { id: "t3" },
  ];
  await cacheRestaurantTables(scope, readRestaurantTables(tables), agoBy(1));
  for (const tableId of ["t1", "t2"]) await occupyCachedTable(scope, { tableId, guestCount: 3, accountId: "a2" });
  expect((await readCachedRestaurantTables(scope))?.tables).toMatchObject([
    { id: "t1", operationalStatus: "occupied", accountId: "a2", declaredGuestCount: 3 },
    { id: "t2", operationalStatus: "requesting_check", accountId: "a2", declaredGuestCount: 4 },
    { id: "t3", operationalStatus: "free" },
  ]);
});

test("tables stay fresh for a week", async () => {
  await cacheRestaurantTables(
    scope,
    readRestaurantTables([{ id: "t1", capacity: 250 }, { label: "Sin id" }]),
    agoBy(6 * 24),
  );
  expect(await readCachedRestaurantTables(scope)).toMatchObject({
    stale: false,
    tables: [{ id: "t1", capacity: 100 }],
  });
  await cacheRestaurantTables(scope, [], agoBy(8 * 24));
  expect(await readCachedRestaurantTables(scope)).toMatchObject({ stale: true, tables: [] });
});

test("a copy of another version is none, and without a store there can't be any", async () => {
  const key = restaurantCacheKey("tables", { storeId: "old", profileId: "" });
  await putLocalDbRecord("settings", { key, cacheVersion: 2, data: [{ id: "t1" }] });
  expect(await readCachedRestaurantTables({ storeId: "old", profileId: "" })).toBeNull();
  await expect(cacheRestaurantTables({ storeId: " ", profileId: "" }, [])).rejects.toThrow(
    "restaurant-cache-scope-required",
  );
});
