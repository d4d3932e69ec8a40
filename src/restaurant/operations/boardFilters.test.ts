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

test("at the pass orders stand as they came, also those that are ready", () => {
  const atPass = listAreaOrders(orders, { ...firstFilters, area: "kitchen" });
  expect(atPass.map(({ id }) => id)).toEqual(["done", "bar", "tonight", "later", "empty"]);
});
