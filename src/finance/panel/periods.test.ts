import { expect, test } from "vitest";
import { getFinancePeriodRange } from "./periods";

const sunday = new Date(2026, 2, 8, 15);

test.each([
  { kind: "day", offset: -1, start: new Date(2026, 2, 7), end: new Date(2026, 2, 8) },
  { kind: "week", offset: 0, start: new Date(2026, 2, 2), end: new Date(2026, 2, 9) },
  { kind: "week", offset: -1, start: new Date(2026, 1, 23), end: new Date(2026, 2, 2) },
  { kind: "month", offset: -3, start: new Date(2025, 11, 1), end: new Date(2026, 0, 1) },
  { kind: "year", offset: -1, start: new Date(2025, 0, 1), end: new Date(2026, 0, 1) },
] as const)("on a Sunday, $kind $offset begins on $start", ({ start, end, ...period }) => {
  expect(getFinancePeriodRange(period, sunday)).toEqual({ start, end });
});
