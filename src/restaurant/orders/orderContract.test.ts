import { expect, test } from "vitest";
import { getOperationCapabilities } from "../staff/operationCapabilities";
import { restaurantStaffPresets } from "../staff/staffPresets";
import {
  getNextRestaurantOrderStatuses,
  getRestaurantOrderSource,
  getRestaurantOrderStatus,
  wasEaten,
} from "./orderContract";
import { mayMoveRestaurantOrder } from "./orderMoves";
import { filterRestaurantOrderQueue, type OrderSourceFilter } from "./orderQueue";
import { readRestaurantOrder, wasTicketPrinted } from "./restaurantOrder";

test.each([
  { status: "received", source: "table", next: ["preparing", "canceled"] },
  { status: "preparing", source: "delivery", next: ["ready", "canceled"] },
  { status: "ready", source: "table", next: ["served"] },
  { status: "ready", source: "pickup", next: ["served", "canceled"] },
  { status: "ready", source: "delivery", next: ["dispatched"] },
  { status: "dispatched", source: "delivery", next: ["delivered", "canceled"] },
  { status: "dispatched", source: "pickup", next: [] },
  { status: "served", source: "table", balanceDue: 0, next: ["closed"] },
  { status: "served", source: "table", balanceDue: "0", next: ["closed"] },
  { status: "served", source: "table", balanceDue: 15_000, next: ["awaiting_payment"] },
  { status: "served", source: "table", balanceDue: 15_000, paymentStatus: "paid", next: ["closed"] },
  { status: "served", source: "table", next: ["awaiting_payment"] },
  { status: "served", source: "table", balanceDue: null, next: ["awaiting_payment"] },
  { status: "served", source: "table", balanceDue: "", next: ["awaiting_payment"] },
  { status: "delivered", source: "delivery", paid: true, next: ["closed"] },
  { status: "awaiting_payment", source: "table", balanceDue: 15_000, next: [] },
  { status: "awaiting_payment", source: "delivery", balanceDue: -1, next: ["closed"] },
  { status: "closed", source: "table", paid: true, next: [] },
  { status: "canceled", source: "mesa", next: ["received"] },
  { status: "canceled", source: "counter", next: [] },
  { status: "received", source: "", next: [] },
])("$source, $status, paid $paid, due $balanceDue: goes on to $next", ({ status, source, next, ...money }) => {
  const order = { restaurantStatus: status, restaurantSource: source, ...money };
  expect(getNextRestaurantOrderStatuses(order)).toEqual(next);
  // What was read once goes the same ways.
  expect(getNextRestaurantOrderStatuses(readRestaurantOrder(order))).toEqual(next);
});

test("older words for a state and a kind are understood, others aren't guessed", () => {
  const statuses = [" Ready ", { status: "SERVED" }, { restaurantStatus: "", status: "closed" }, "open", null];
  expect(statuses.map(getRestaurantOrderStatus)).toEqual(["ready", "served", "closed", "received", "received"]);
  const kinds = [{ fulfillmentType: "Domicilio" }, { sourceType: "take_away" }, { serviceMode: "dine-in" }, {}];
  expect(kinds.map(getRestaurantOrderSource)).toEqual(["delivery", "pickup", "table", "unknown"]);
});

test.each([
  { what: "marked by nobody", minutes: 19, eaten: false },
  { what: "marked by nobody", minutes: 21, eaten: true },
  { what: "still owed", minutes: 90, order: { paid: false, balanceDue: 9_000 }, eaten: false },
  { what: "fetched", minutes: 90, order: { restaurantSource: "pickup" }, eaten: false },
  { what: "begun", minutes: 29, order: { restaurantStatus: "preparing" }, eaten: false },
  { what: "begun and never ready", minutes: 31, order: { restaurantStatus: "preparing" }, eaten: true },
  { what: "ready for 9 minutes", minutes: 40, order: { restaurantStatus: "ready" }, readyFor: 9, eaten: false },
  { what: "ready for 11 minutes", minutes: 40, order: { restaurantStatus: "ready" }, readyFor: 11, eaten: true },
])("a table's paid dish of $minutes minutes ago that is $what: eaten $eaten", ({ minutes, order, readyFor, eaten }) => {
  const now = Date.parse("2026-03-01T12:00:00Z");
  const ago = (count: number) => new Date(now - count * 60_000).toISOString();
  const items = readyFor ? [{ kitchen: { readyAt: ago(readyFor) } }] : [];
  const stored = { restaurantSource: "table", paid: true, createdAt: ago(minutes), items, ...order };
  // The cloud asks with the stored order, and devices with what they have read.
  expect([stored, readRestaurantOrder(stored)].map((asked) => wasEaten(asked, now))).toEqual([eaten, eaten]);
});

type FilterArguments = [OrderSourceFilter?, { terminal: "canceled" | "all" }?];

test("the queue has the oldest first, and leaves out what is over or of no known kind", () => {
  const orders = [
    { id: "undated", restaurantSource: "table" },
    { id: "late", restaurantSource: "table", createdAt: "2026-03-01T12:30:00Z" },
    { id: "early", restaurantSource: "pickup", submittedAt: "2026-03-01T12:00:00Z" },
    { id: "closed", restaurantSource: "table", restaurantStatus: "closed" },
    { id: "void", restaurantSource: "table", restaurantStatus: "canceled" },
    { id: "strange", restaurantStatus: "canceled" },
  ];
  const ids = (...[source, options]: FilterArguments) =>
    filterRestaurantOrderQueue(orders, source, options).map(({ id }) => id);
  expect(ids()).toEqual(["early", "late", "undated"]);
  expect(ids("table")).toEqual(["late", "undated"]);
  expect(ids("all", { terminal: "canceled" })).toEqual(["void"]);
  expect(ids("table", { terminal: "all" })).toEqual(["late", "undated", "closed", "void"]);
});

test.each([
  { printCount: 2, printedStations: null, kitchen: true, bar: true, all: true },
  { printCount: 0, printedStations: null, kitchen: false, bar: false, all: false },
  { printCount: 1, printedStations: ["kitchen"], kitchen: true, bar: false, all: true },
  { printCount: 1, printedStations: ["all"], kitchen: true, bar: true, all: true },
])(
  "after tickets for $printedStations, or $printCount, the next one of a station is a repetition: $bar at the bar",
  (row) => {
    const stations = ["kitchen", "bar", "all"] as const;
    for (const station of stations) expect(wasTicketPrinted(row, station), station).toBe(row[station]);
  },
);

test("each job in a restaurant moves the orders that are its own", () => {
  const moves = [
    ["preparing", "table"],
    ["served", "table"],
    ["served", "pickup"],
    ["dispatched", "delivery"],
    ["closed", "table"],
    ["canceled", "table"],
    ["received", "table"],
  ] as const;
  const allowed = restaurantStaffPresets.map(({ id, role, permissions }) => {
    const profile = role === "master" ? { role } : { role, permissions };
    const capabilities = getOperationCapabilities(profile);
    const ownMoves = moves.filter(([target, source]) => mayMoveRestaurantOrder(capabilities, target, source));
    return [id, ownMoves.map((move) => move.join(" "))];
  });
  expect(Object.fromEntries(allowed)).toEqual({
    waiter: ["served table", "served pickup"],
    cashier: ["served pickup", "dispatched delivery", "closed table"],
    kitchen: ["preparing table"],
    cashier_kitchen: ["preparing table", "served pickup", "dispatched delivery", "closed table"],
    admin: moves.map((move) => move.join(" ")),
  });
  // A cloud that limits nobody sends no rights at all.
  expect(mayMoveRestaurantOrder({}, "canceled", "table")).toBe(true);
  expect(mayMoveRestaurantOrder({ serve: true }, "canceled", "table")).toBe(false);
});
