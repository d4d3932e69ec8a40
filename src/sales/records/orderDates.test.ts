import { expect, test } from "vitest";
import { toOrderDateKey } from "./orderDates";

test("an order's day is the device's own", () => {
  const today = toOrderDateKey(new Date());
  expect(toOrderDateKey(new Date(2026, 2, 5, 23, 59))).toBe("2026-03-05");
  expect(toOrderDateKey(new Date(2026, 2, 5, 0, 1).toISOString())).toBe("2026-03-05");
  expect(toOrderDateKey("2026-03-05")).toBe("2026-03-05");
  expect(toOrderDateKey("")).toBe(today);
  expect(toOrderDateKey(new Date(Number.NaN))).toBe("");
});
