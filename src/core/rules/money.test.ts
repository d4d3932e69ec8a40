/*
 * Takes amounts through reading, rounding and writing under different currency settings. Those
 * come from the device's storage, where an empty one means pesos without decimals, or from
 * `inCurrency`, which puts another store's money in their place for one call. The same text can be
 * worth different amounts by function and by settings, so the tables set the results side by side.
 */
import { afterEach, expect, test } from "vitest";
import {
  formatAmountInput,
  formatMoney,
  formatPercent,
  formatUnitPrice,
  inCurrency,
  matchShownAmount,
  parseAmount,
  parseDecimalInput,
  parseMoneyInput,
  parseWrittenMoney,
  roundMoney,
  roundMoneyUp,
} from "./money";
import { DOLLARS, EUROS } from "./testing/currencies";

// Settings are read afresh at every call, so what one test leaves in storage would change the
// amounts of the next.
afterEach(() => localStorage.clear());

// As a quantity, "1,5,3" has one kind of mark twice, so the marks group and leave 153. As a price,
// its last mark has one digit behind it and counts as decimal, which leaves "1.5,3", no plain
// number, and so 0. The minus inside "5-3" is dropped for a quantity but kept for a price, where
// it also ends in 0.
test.each([
  { typed: "$ 25.000", asDecimal: 25, asMoney: 25_000 },
  { typed: "1.234", asDecimal: 1.234, asMoney: 1_234 },
  { typed: "1.234,56", asDecimal: 1_234.56, asMoney: 1_234.56 },
  { typed: "1,234.56", asDecimal: 1_234.56, asMoney: 1_234.56 },
  { typed: "1.234.567", asDecimal: 1_234_567, asMoney: 1_234_567 },
  { typed: "0,05", asDecimal: 0.05, asMoney: 0.05 },
  { typed: "-12,5", asDecimal: -12.5, asMoney: -12.5 },
  { typed: "12.", asDecimal: 12, asMoney: 12 },
  { typed: "1,5,3", asDecimal: 153, asMoney: 0 },
  { typed: "5-3", asDecimal: 53, asMoney: 0 },
  { typed: "1.234.5", asDecimal: 12_345, asMoney: 0 },
  { typed: "1.5e3", asDecimal: 1.53, asMoney: 1.53 },
  { typed: "sin precio", asDecimal: 0, asMoney: 0 },
  { typed: undefined, asDecimal: 0, asMoney: 0 },
])("«$typed» is $asDecimal as a quantity and $asMoney as a price", ({ typed, asDecimal, asMoney }) => {
  expect(parseDecimalInput(typed)).toBe(asDecimal);
  expect(parseMoneyInput(typed)).toBe(asMoney);
});

// Numbers are rounded as they are written, with halves away from zero, and -0.2 loses its sign
// along with its decimals. Text has to be digits with at most one point: "1.234,5" and "1e3" show
// as 0.
test.each([
  { amount: 1_234_567, shown: "$\u00a01.234.567" },
  { amount: 2.5, shown: "$\u00a03" },
  { amount: -1_500, shown: "$\u00a0-1.500" },
  { amount: -0.2, shown: "$\u00a00" },
  { amount: "1234.5", shown: "$\u00a01.235" },
  { amount: "1.234,5", shown: "$\u00a00" },
  { amount: "1e3", shown: "$\u00a00" },
  { amount: undefined, shown: "$\u00a00" },
])("$amount shows as «$shown»", ({ amount, shown }) => {
  expect(formatMoney(amount)).toBe(shown);
});

test.each([
  { percent: 30.581, shown: "30,58%" },
  { percent: 12.5, shown: "12,5%" },
  { percent: 40.00000000000001, shown: "40%" },
  { percent: undefined, shown: "0%" },
])("$percent percent shows as «$shown», also where money has a point", ({ percent, shown }) => {
  localStorage.setItem("quorvi-currency-decimal-separator", "dot");
  expect(formatPercent(percent)).toBe(shown);
});

test("a change of the store's currency changes the next amount", () => {
  localStorage.setItem("quorvi-currency-symbol", "US$");
  localStorage.setItem("quorvi-currency-decimal-separator", "dot");
  // The number of places has no effect until decimals are switched on, as the next amount shows.
  localStorage.setItem("quorvi-currency-decimal-places", "2");
  expect(formatMoney(1_234_567)).toBe("US$\u00a01,234,567");
  localStorage.setItem("quorvi-currency-decimals-enabled", "1");
  expect(formatMoney(1_234_567)).toBe("US$\u00a01,234,567.00");
  // What isn't a number counts as 0 places, even with decimals switched on.
  localStorage.setItem("quorvi-currency-decimal-places", "many");
  expect(formatMoney(5)).toBe("US$\u00a05");
});

// "1.234,5" is read as 1,234.5 and rounded up to 1,235. Negative amounts are raised to 0, and 0
// leaves the field empty.
test.each([
  { typed: "1234567", shown: "1.234.567" },
  { typed: "1.234,5", shown: "1.235" },
  { typed: 2_500.4, shown: "2.500" },
  { typed: "0", shown: "" },
  { typed: "-500", shown: "" },
])("an amount of «$typed» shows as «$shown»", ({ typed, shown }) => {
  expect(formatAmountInput(typed)).toBe(shown);
});

// A due amount of 3,999.6 shows as 4,000 without decimals, so 4,000 pays exactly that. Nobody sees
// 3,999 on the screen, so it stays as typed. With two decimals 4,000.4 shows in full, and 4,000 is
// then a smaller payment.
test.each([
  { typed: 4_000, due: 3_999.6, decimals: 0, paid: 3_999.6 },
  { typed: 4_000, due: 4_000.4, decimals: 0, paid: 4_000.4 },
  { typed: 3_999, due: 3_999.6, decimals: 0, paid: 3_999 },
  { typed: 4_001, due: 4_000.4, decimals: 0, paid: 4_001 },
  { typed: 4_000, due: 4_000.4, decimals: 2, paid: 4_000 },
  { typed: 4_000.4, due: 4_000.404, decimals: 2, paid: 4_000.404 },
])("$typed pays $paid of $due where $decimals decimals are shown", ({ typed, due, decimals, paid }) => {
  localStorage.setItem("quorvi-currency-decimals-enabled", decimals ? "1" : "0");
  localStorage.setItem("quorvi-currency-decimal-places", String(decimals));
  expect(matchShownAmount(typed, due)).toBe(paid);
});

// With decimals a field holds plain numbers, so the point in "1.125" is a decimal mark. Without
// them its three digits make a group of thousands, and "12.5" is read as 12.5 and rounded to 13.
test.each([
  { typed: "12.5", decimals: 2, amount: 12.5 },
  { typed: "12.505", decimals: 2, amount: 12.51 },
  { typed: "1.125", decimals: 3, amount: 1.125 },
  { typed: "12.5", decimals: 0, amount: 13 },
  { typed: "1.125", decimals: 0, amount: 1_125 },
])("with $decimals decimals, a field that holds «$typed» pays $amount", ({ typed, decimals, amount }) => {
  expect(inCurrency({ ...EUROS, decimalPlaces: decimals }, () => parseAmount(typed))).toBe(amount);
});

test("rules count in another store's money until their work is done, also when it fails", () => {
  expect(inCurrency(EUROS, () => roundMoney(2.345))).toBe(2.35);
  expect(() => inCurrency(EUROS, () => JSON.parse("{"))).toThrow();
  // Back in the device's own money, which has no decimals here, although the work before it threw.
  expect(roundMoney(2.345)).toBe(2);
});

// A lone mark with three digits behind it groups thousands only if it isn't the store's own, so
// "1.250" changes its worth with the currency. "0.125" has decimals in both, since no group of
// thousands starts with 0, and so has "12.50" with its two digits.
test.each([
  { written: "1.250", euros: 1_250, dollars: 1.25 },
  { written: "1,250", euros: 1.25, dollars: 1_250 },
  { written: "€ 12.50", euros: 12.5, dollars: 12.5 },
  { written: "-1.234.567,89", euros: -1_234_567.89, dollars: -1_234_567.89 },
  { written: "1.234.567", euros: 1_234_567, dollars: 1_234_567 },
  { written: "0.125", euros: 0.13, dollars: 0.13 },
  { written: 1.25, euros: 1.25, dollars: 1.25 },
])(
  "«$written» in a file is $euros where the comma marks cents, and $dollars elsewhere",
  ({ written, euros, dollars }) => {
    expect(inCurrency(EUROS, () => parseWrittenMoney(written))).toBe(euros);
    expect(inCurrency(DOLLARS, () => parseWrittenMoney(written))).toBe(dollars);
  },
);

// Three parts of 34 come to 102 and three of 33.34 to 100.02, so the last part leaves nothing
// owed. 12.1 can be paid with cents as it is and isn't raised.
test.each([
  { total: 100, parts: 3, whole: 34, cents: 33.34 },
  { total: 36.3, parts: 3, whole: 13, cents: 12.1 },
])("$total in $parts parts are $whole each, or $cents with cents", ({ total, parts, whole, cents }) => {
  expect(roundMoneyUp(total / parts)).toBe(whole);
  expect(inCurrency(EUROS, () => roundMoneyUp(total / parts))).toBe(cents);
});

// With cents a unit price shows at least two decimals and at most four, hence "12,50" beside
// "0,0125". Without cents it is rounded like any other amount.
test.each([
  { price: 0.0125, whole: "$\u00a00", cents: "€\u00a00,0125" },
  { price: 12.5, whole: "$\u00a013", cents: "€\u00a012,50" },
])("a gram for $price costs $whole, or $cents with cents", ({ price, whole, cents }) => {
  expect(formatUnitPrice(price)).toBe(whole);
  expect(inCurrency(EUROS, () => formatUnitPrice(price))).toBe(cents);
});
