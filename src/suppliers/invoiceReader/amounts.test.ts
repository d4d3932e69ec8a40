/*
 * Checks how amounts printed on invoices are read, alone or within a row, and how they are
 * compared and rounded.
 */
import { expect, test } from "vitest";
import { extractAmounts, parseInvoiceAmount, roundToCents, withinTolerance } from "./amounts";

test.each([
  ["$ 45.000", 45_000],
  ["COL$ 1.234.567", 1_234_567],
  ["1,234,567.89", 1_234_567.89],
  ["1.234,56 USD", 1_234.56],
  ["12,5", 12.5],
  ["1.23", 1.23],
  ["1,234", 1_234],
  ["-5,00", -5],
  // These separators begin decimals: groups of thousands have three digits, and no zero stands before the first one.
  ["0,500", 0.5],
  ["1.0000", 1],
  ["8403.361345", 8_403.361345],
  ["-", null],
  ["sin costo", null],
])("the amount %s is %s", (text, amount) => {
  expect(parseInvoiceAmount(text)).toBe(amount);
});

test.each([
  ["IVA 19% 1.234.567,89", [1_234_567.89]],
  ["1 . 500", [1_500]],
  ["Total 1 234 567", [1_234_567]],
  ["100.000 119.000", [100_000, 119_000]],
  ["Base 100.000,00 Descuento 5,5% 5.500 Neto -94.500", [100_000, 5_500, -94_500]],
])("a row's amounts: %s", (text, amounts) => {
  // Blanks join "1 234 567" into one amount, but "100.000 119.000" stays two because each has its
  // own separator. Percentages such as "5,5%" drop out.
  expect(extractAmounts(text)).toEqual(amounts);
});

test("amounts agree within two pesos, and round to cents as written", () => {
  // A difference of exactly 2 still agrees, 2.01 doesn't, and an empty or missing amount matches
  // nothing.
  expect([102, 102.01, "", null].map((amount) => withinTolerance(100, amount))).toEqual([true, false, false, false]);
  expect(roundToCents(1.005)).toBe(1.01);
});
