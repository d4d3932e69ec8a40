/*
 * Checks the bounds and captions of periods from one fixed Sunday. That is the hardest day for
 * weeks that begin on Monday, because getDay gives 0 for it although it closes the week.
 */
import { expect, test } from "vitest";
import { formatFinancePeriodCaption, getFinancePeriodRange } from "./periods";

/**
 * 8 March 2026, in the afternoon, so the tests also show that the time of day is dropped from the
 * bounds.
 */
const sunday = new Date(2026, 2, 8, 15);

test.each([
  { kind: "day", offset: -1, start: new Date(2026, 2, 7), end: new Date(2026, 2, 8) },
  { kind: "week", offset: 0, start: new Date(2026, 2, 2), end: new Date(2026, 2, 9) },
  { kind: "week", offset: -1, start: new Date(2026, 1, 23), end: new Date(2026, 2, 2) },
  { kind: "month", offset: -3, start: new Date(2025, 11, 1), end: new Date(2026, 0, 1) },
  { kind: "year", offset: -1, start: new Date(2025, 0, 1), end: new Date(2026, 0, 1) },
] as const)("on a Sunday, $kind $offset begins on $start", ({ start, end, ...period }) => {
  // Three months before March crosses into the year before, and one week back crosses into
  // February.
  expect(getFinancePeriodRange(period, sunday)).toEqual({ start, end });
});

test.each([
  { kind: "day", offset: 0, caption: "Hoy" },
  { kind: "day", offset: -1, caption: "sáb, 7 mar 2026" },
  { kind: "week", offset: 0, caption: "Semana actual · 2 de mar - 8 de mar de 2026" },
  { kind: "week", offset: -1, caption: "23 de feb - 1 de mar de 2026" },
  { kind: "month", offset: -3, caption: "diciembre de 2025" },
  { kind: "year", offset: 0, caption: "Año en curso" },
  { kind: "year", offset: -1, caption: "Año 2025" },
] as const)("on a Sunday, $kind $offset is called $caption", ({ caption, ...period }) => {
  // The current week ends on 9 March as a range, but its caption names the 8th, its last full day.
  expect(formatFinancePeriodCaption(period, sunday)).toBe(caption);
});
