import { expect, test } from "vitest";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import { firstFilters, listAreaOrders, listTickets } from "./boardFilters";

const now = Date.parse("2026-03-01T23:00:00Z");
const orders = [
  { id: "eating", restaurantSource: "table", restaurantStatus: "served" },
  { id: "done", restaurantSource: "table", restaurantStatus: "ready", items: [{}] },
  {
    id: "bar",
    restaurantSource: "table",
    items: [{ kitchen: { stationId: "bar" } }],
    corrections: ["grill", "desserts"].map((stationId) => ({ stationId, previousQuantity: 1, nextQuantity: 0 })),
    printedStations: ["grill"],
  },
  { id: "tonight", restaurantSource: "pickup", scheduledFor: "2026-03-01T23:25:00Z", items: [{}] },
  { id: "later", restaurantSource: "delivery", scheduledFor: "2026-03-01T23:26:00Z", items: [{}] },
  { id: "empty", restaurantSource: "table" },
  { id: "void", restaurantSource: "table", restaurantStatus: "canceled", items: [{}] },
].map((order) => readRestaurantOrder(order));

test.each([
  { shown: "the kitchen", filters: { area: "kitchen" }, ids: ["bar", "tonight", "empty", "done"] },
  {
    shown: "the kitchen, line by line",
    filters: { area: "kitchen" },
    isFollowed: true,
    ids: ["bar", "tonight", "done"],
  },
  { shown: "the bar", filters: { area: "kitchen", stationId: "bar" }, isFollowed: true, ids: ["bar"] },
  {
    shown: "the grill, whose ticket asks for what was taken off",
    filters: { area: "kitchen", stationId: "grill" },
    isFollowed: true,
    ids: ["bar"],
  },
  {
    shown: "the desserts, of which nobody has a ticket",
    filters: { area: "kitchen", stationId: "desserts" },
    isFollowed: true,
    ids: [],
  },
  { shown: "the till, where tables come first", filters: {}, ids: ["eating", "done", "bar", "empty"] },
  {
    shown: "all at the till, whatever the kitchen looks at",
    filters: { channel: "all", stationId: "bar" },
    isFollowed: true,
    ids: ["done", "bar", "tonight", "later"],
  },
  { shown: "what was voided", filters: { area: "tables", showsCanceled: true }, ids: ["void"] },
] as const)("$shown", ({ filters, ids, ...options }) => {
  const chosen = { ...firstFilters, ...filters };
  const advancedOperationsEnabled = "isFollowed" in options;
  const tickets = listTickets(listAreaOrders(orders, chosen), chosen, { now, advancedOperationsEnabled });
  expect(tickets.map(({ id }) => id)).toEqual(ids);
});

test("the room sees what guests have ordered who still sit there before what others have paid and eaten", () => {
  const ago = (minutes: number) => new Date(now - minutes * 60_000).toISOString();
  const seated = [
    { id: "strangers", createdAt: ago(60), paid: true },
    { id: "present", createdAt: ago(15), paid: true },
    { id: "owed", createdAt: ago(10) },
  ].map((order) => readRestaurantOrder({ restaurantSource: "table", ...order }));
  const list = (area: "tables" | "cashier") => {
    const chosen = { ...firstFilters, area };
    const tickets = listTickets(listAreaOrders(seated, chosen), chosen, { now, advancedOperationsEnabled: false });
    return tickets.map(({ id }) => id);
  };
  expect(list("tables")).toEqual(["present", "owed", "strangers"]);
  expect(list("cashier")).toEqual(["strangers", "present", "owed"]);
});

test("at the pass orders stand as they came, also those that are ready", () => {
  const atPass = listAreaOrders(orders, { ...firstFilters, area: "kitchen" });
  expect(atPass.map(({ id }) => id)).toEqual(["done", "bar", "tonight", "later", "empty"]);
});
