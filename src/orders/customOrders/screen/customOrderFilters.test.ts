import { expect, test } from "vitest";
import { defaultCustomOrderStatuses } from "../../../sales/customOrders/customOrderStatuses";
import { createCustomOrderReader } from "./customOrderEntries";
import {
  type CustomOrderStatusFilter,
  describeCustomOrderDueDate,
  filterCustomOrders,
  isValidCustomOrderFilter,
  listCustomOrderChips,
  sortCustomOrders,
} from "./customOrderFilters";

const today = "2026-03-10";
const completedSince = Date.parse("2026-03-03T12:00:00Z");

const make = (id: string, customOrder: object, order: object = {}) => ({
  id,
  ...order,
  customOrder: { enabled: true, createdAt: `2026-03-0${id.length}T12:00:00Z`, ...customOrder },
});

const balance = { madeToOrderDownPayment: { enabled: true, status: "pending_balance", remainingAmount: 5_000 } };
const orders = [
  make("a", { statusId: "created", dueDate: "2026-03-20" }),
  make("bb", { statusId: "production", dueDate: "2026-03-09", note: "Sin azúcar" }, balance),
  make("ccc", { statusId: "done", isCompleted: true, completedAt: "2026-03-08T12:00:00Z", dueDate: "2026-03-08" }),
  make("dddd", { statusId: "done", isCompleted: true, completedAt: "2026-01-08T12:00:00Z" }),
  make("eeeee", { statusId: "delivered", statusLabel: "Entregado", updatedAt: "2026-03-09T12:00:00Z" }),
  make("ffffff", { statusId: "created" }, { paymentMethod: "Fiado", layawayRemainingBalance: 126_000 }),
  make("cancelled", { statusId: "created" }, { status: "anulado" }),
  { id: "bread" },
];

const reader = createCustomOrderReader();
const entries = reader.read(orders, defaultCustomOrderStatuses);
const listIds = (list: typeof entries) => list.map(({ order }) => order.id).join(" ");

test.each<[filter: CustomOrderStatusFilter, shown: string]>([
  ["active", "ffffff bb a"],
  ["balance", "ffffff bb"],
  ["overdue", "bb"],
  ["completed_recent", "eeeee ccc"],
  ["all", "ffffff bb a eeeee ccc"],
  ["status:production", "bb"],
  ["status:done", "eeeee dddd ccc"],
])("%s shows %s", (filter, shown) => {
  const sorted = sortCustomOrders(entries, "recent");
  expect(listIds(filterCustomOrders(sorted, filter, { today, completedSince }))).toBe(shown);
});

test("finished work isn't called paid before its rest is", () => {
  const ended = { statusId: "payment_pending", statusLabel: "Pagado" };
  const made = [make("owed", ended, balance), make("paid", { ...ended, isCompleted: true })];
  const labels = createCustomOrderReader().read(made, defaultCustomOrderStatuses);
  expect(labels.map(({ status }) => status.label)).toEqual(["Con saldo", "Pagado"]);
});

test("what is promised first comes first, and what nobody promised or is done last", () => {
  expect(listIds(sortCustomOrders(entries, "due"))).toBe("bb a ffffff eeeee dddd ccc");
});

test("a search finds the buyer, the work and its notes", () => {
  expect(listIds(reader.search(entries, "SIN AZUCAR"))).toBe("bb");
});

test("steps that the store has dropped keep a chip while orders are in them", () => {
  const packed = { statusId: "packed", statusLabel: "Empacado" };
  const dropped = [make("open", packed), make("over", { ...packed, statusId: "sold", isCompleted: true })];
  const all = reader.read([...orders, ...dropped], defaultCustomOrderStatuses);
  expect(all.find(({ order }) => order.id === "open")?.status.label).toBe("Creado");
  expect(listCustomOrderChips(defaultCustomOrderStatuses, all).map(({ label }) => label)).toEqual([
    ...["Activos", "En produccion", "Con saldo", "Creado", "Terminado", "Empacado"],
    ...["Vencidos", "Completados", "Todos"],
  ]);
  expect(listIds(filterCustomOrders(all, "status:packed", { today, completedSince }))).toBe("open");
});

test.each([
  ["", "Sin vencimiento"],
  ["2026-03-09", "Vencido"],
  ["2026-03-10", "Vence hoy"],
  ["2026-03-11", "Vence en 1 dias"],
  ["2026-03-13", "Vence en 3 dias"],
  ["2026-03-14", "14/3/2026"],
])("due on '%s' reads %s", (dueDate, label) => {
  expect(describeCustomOrderDueDate(dueDate, today).label).toBe(label);
});

test("only filters that exist are taken over from the device", () => {
  const stored = ["active", "status:x", "status:", "toString", "", null];
  expect(stored.filter(isValidCustomOrderFilter)).toEqual(["active", "status:x"]);
});
