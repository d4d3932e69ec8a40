import { expect, test } from "vitest";
import { defaultCustomOrderStatuses } from "./customOrderStatuses";
import { buildCustomOrderDueReminderPlans, hashReminderId } from "./dueReminders";

const now = new Date(2026, 2, 5, 10);
const storeId = "s1";

function plan(dueDate: string, customOrder: object = {}, order: object = {}) {
  const made = { enabled: true, statusId: "production", dueDate, ...customOrder };
  const orders = [{ id: "o1", orderNumber: "QV-1", status: "pending", customOrder: made, ...order }];
  const currentConfiguration = defaultCustomOrderStatuses;
  const plans = buildCustomOrderDueReminderPlans({ orders, currentConfiguration, storeId, now });
  return plans.map(({ offsetDays, at }) => [offsetDays, at.toString().slice(8, 24)]);
}

test.each([
  {
    what: "due tomorrow, whose first hour has passed",
    plans: plan("2026-03-06"),
    expected: [
      [1, "05 2026 10:00:10"],
      [0, "06 2026 09:00:00"],
    ],
  },
  { what: "due today", plans: plan("2026-03-05"), expected: [[0, "05 2026 10:00:10"]] },
  { what: "overdue", plans: plan("2026-03-04"), expected: [] },
  { what: "without a day", plans: plan(""), expected: [] },
  { what: "due on a day that doesn't exist", plans: plan("2027-02-30"), expected: [] },
  { what: "finished", plans: plan("2026-03-06", { statusId: "done" }), expected: [] },
  {
    what: "finished, with a balance",
    plans: plan("2026-03-05", { statusId: "done" }, { paidAmount: 10, total: 20 }),
    expected: [[0, "05 2026 10:00:10"]],
  },
  { what: "cancelled", plans: plan("2026-03-06", {}, { status: "anulado" }), expected: [] },
])("of an order $what somebody is reminded at $expected", ({ plans, expected }) => {
  expect(plans).toEqual(expected);
});

test("a reminder names the order, by a number that is always the same", () => {
  const orders = [{ id: "o1", customOrder: { enabled: true, dueDate: "2026-03-06" } }];
  const [first, second] = buildCustomOrderDueReminderPlans({ orders, currentConfiguration: [], storeId, now });
  expect([first?.title, first?.body]).toEqual(["Encargo por vencer", "El encargo o1 vence manana. Revisa su estado."]);
  expect([second?.title, second?.body]).toEqual(["Encargo vence hoy", "El encargo o1 vence hoy. Revisa su estado."]);
  expect(first?.id).toBe(hashReminderId("custom-order-due", "s1", "o1", 1));
  expect(hashReminderId("abc")).toBe(96_354);
});
