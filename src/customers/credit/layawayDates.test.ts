import { expect, test } from "vitest";
import {
  addLocalDays,
  addLocalMonths,
  getCalendarDaysBetween,
  getLayawayNextDueDate,
  toLocalDateKey,
} from "./layawayDates";

test.each([
  { given: " 2028-02-29 ", day: "2028-02-29" },
  { given: "2026-02-29", day: "" },
  { given: "mañana", day: "" },
  { given: new Date(2026, 2, 5, 23, 30), day: "2026-03-05" },
])("$given is the day '$day'", ({ given, day }) => {
  expect(toLocalDateKey(given)).toBe(day);
});

test.each([
  { day: "2026-01-31", months: 1, moved: "2026-02-28" },
  { day: "2028-03-31", months: -1, moved: "2028-02-29" },
  { day: "2026-11-15", months: 3, moved: "2027-02-15" },
])("$months months from $day it is $moved", ({ day, months, moved }) => {
  expect(addLocalMonths(day, months)).toBe(moved);
});

test("days are counted whole, over a change of the clocks too", () => {
  expect(addLocalDays("2026-03-01", -1)).toBe("2026-02-28");
  expect(getCalendarDaysBetween("2026-03-01", "2026-04-01")).toBe(31);
  expect(getCalendarDaysBetween("2026-03-01", "")).toBeUndefined();
});

test.each([
  { amount: 45, type: "installment", due: "2026-04-05" },
  { amount: 500, type: "installment", due: "2026-05-05" },
  { amount: 45, type: "capital", due: "2026-03-05" },
])("after $amount of type $type the next instalment of 30 is due on $due", ({ due, ...payment }) => {
  const reminderDates = ["2026-05-05", "2026-03-05", "2026-04-05"];
  expect(getLayawayNextDueDate({ reminderDates, installmentValue: 30, payments: [payment] })).toBe(due);
});
