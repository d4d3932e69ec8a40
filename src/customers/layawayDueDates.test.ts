/*
 * Runs one store credit through the due check for a fixed day, 2026-03-05, with a field or two
 * changed per case.
 */
import { expect, test } from "vitest";
import { isLayawayDue } from "./layawayDueDates";

const credit = { status: "con_saldo", total: 90, remainingBalance: 60, installmentValue: 30 };
/**
 * Out of order: sorted, the first day is 2026-03-05, the tested day itself, and one paid part of
 * 30 moves the due day on to 2026-03-20.
 */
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
  { what: "cancelled", change: { status: "anulado" }, due: false },
])("store credit $what is due: $due", ({ change, due }) => {
  // The case is spread last, so its fields replace the shared ones.
  expect(isLayawayDue({ ...credit, reminderDates, ...change }, "2026-03-05")).toBe(due);
});
