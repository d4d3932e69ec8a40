import { expect, test } from "vitest";
import {
  getLayawayDueState,
  isLayawayCollectableStatus,
  isLayawayDue,
  sortLayawaysByCollectionUrgency,
} from "./creditStatus";

const credit = { status: "con_saldo", total: 90, remainingBalance: 60, installmentValue: 30 };
const reminderDates = ["2026-03-20", "2026-03-05", "2026-04-05"];
const installment = { type: "installment", amount: 30 };

test.each([
  { what: "whose first day is today", change: {}, due: true },
  { what: "with the first part paid", change: { payments: [installment] }, due: false },
  { what: "with money paid besides the parts", change: { payments: [{ type: "capital", amount: 30 }] }, due: true },
  { what: "whose last day has passed", change: { reminderDates: ["2026-03-01"], payments: [installment] }, due: true },
  { what: "without a day", change: { reminderDates: [] }, due: false },
  { what: "paid by now", change: { status: "Pagado " }, due: false },
  { what: "with nothing left to pay", change: { remainingBalance: 0 }, due: false },
  { what: "that seems to be paid, on every screen", change: { remainingBalance: 0.4 }, due: false },
  { what: "cancelled", change: { status: "anulado" }, due: false },
])("store credit $what is due: $due", ({ change, due }) => {
  expect(isLayawayDue({ ...credit, reminderDates, ...change }, "2026-03-05")).toBe(due);
});

const TODAY = "2026-03-05";

test.each([
  { change: { reminderDates: ["2026-03-04"] }, state: "overdue" },
  { change: { reminderDates: ["2026-03-05"] }, state: "today" },
  { change: { reminderDates: ["2026-03-06"] }, state: "tomorrow" },
  { change: { reminderDates: ["2026-04-01"] }, state: "upcoming" },
  { change: { reminderDates: ["2026-02-30"] }, state: "none" },
  { change: { reminderDates: ["2026-03-04"], status: "PAGADO" }, state: "paid" },
])("store credit with $change is $state", ({ change, state }) => {
  expect(getLayawayDueState({ ...credit, ...change }, TODAY)).toBe(state);
});

test("whoever is late the longest comes first, and of what has no day the newest", () => {
  const layaways = [
    { id: "paid", status: "paid", reminderDates: ["2026-01-01"] },
    { id: "old", createdAt: "2026-01-01" },
    { id: "new", createdAt: "2026-02-01" },
    { id: "later", reminderDates: ["2026-04-01"] },
    { id: "late", reminderDates: ["2026-03-03"] },
    { id: "latest", reminderDates: ["2026-02-01"] },
    { id: "today", reminderDates: [TODAY] },
  ];
  const sorted = sortLayawaysByCollectionUrgency(layaways, TODAY).map(({ id }) => id);
  expect(sorted).toEqual(["latest", "late", "today", "later", "new", "old", "paid"]);
});

test("the words of every version say that something is to be collected", () => {
  expect(["Con saldo", "con_saldo", "pending-payment", "VENCIDO"].every(isLayawayCollectableStatus)).toBe(true);
  expect(isLayawayCollectableStatus("anulado")).toBe(false);
});
