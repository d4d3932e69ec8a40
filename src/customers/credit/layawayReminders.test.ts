import { expect, test } from "vitest";
import { buildLayawayReminderPlans, hashLayawayReminderKey } from "./layawayReminders";

const now = new Date(2026, 2, 5, 8);
const lend = (id: string, dueDate: string, fields = {}) => ({ id, total: 90, reminderDates: [dueDate], ...fields });
const plan = (request: object) => buildLayawayReminderPlans({ storeId: "s1", now, ...request });

test("each credit is reminded of at nine, before its day and on it, but never today", () => {
  const layaways = [
    lend("far", "2026-03-15"),
    lend("tomorrow", "2026-03-06"),
    lend("today", "2026-03-05"),
    lend("paid", "2026-03-15", { remainingBalance: 0 }),
    lend("void", "2026-03-15", { status: "anulado" }),
  ];
  const plans = plan({ layaways, offsets: [5, 2, 2, -1, "?"] });
  expect(plans.map(({ layawayId, offsetDays, at }) => [layawayId, offsetDays, at])).toEqual([
    ["tomorrow", 0, new Date(2026, 2, 6, 9)],
    ["far", 5, new Date(2026, 2, 10, 9)],
    ["far", 2, new Date(2026, 2, 13, 9)],
    ["far", 0, new Date(2026, 2, 15, 9)],
  ]);
  expect(plans[1]).toMatchObject({ dueDate: "2026-03-15", body: "Tienes un fiado que vence en 5 días." });
  expect(plan({ layaways, offsets: [5, 2, 0] })).toEqual(plans);
});

test("a phone gets the 120 earliest, and nothing without a store", () => {
  const layaways = Array.from({ length: 130 }, (_, index) => lend(`credit-${index}`, "2026-03-15"));
  expect(plan({ layaways })).toHaveLength(120);
  expect(plan({ layaways, maxPlans: -3 })).toHaveLength(1);
  expect(plan({ layaways, storeId: "" })).toEqual([]);
  expect(hashLayawayReminderKey("abc")).toBe(440_920_331);
});
