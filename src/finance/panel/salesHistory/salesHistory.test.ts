/*
 * Checks the path a sales history takes: a month is narrowed by typed days, the sales inside it
 * are listed, and these are summed or searched by text. The period tests share one set of sales,
 * and the search tests another.
 */
import { expect, test } from "vitest";
import { getFinancePeriodRange } from "../periods";
import { findSales, listSalesOfPeriod, narrowPeriod, sumSales } from "./salesHistory";

/**
 * Months count from 0, so this is March 2026. The range covers the whole month and not just the
 * days up to the 20th, as the sale on the 31st shows.
 */
const MARCH = getFinancePeriodRange({ kind: "month", offset: 0 }, new Date(2026, 2, 20));
/**
 * The first and last sales lie at the very edges of the month, and April's starts just past it.
 * One sale has only createdAt, which must serve as its date, and one has a date that can't be read
 * and is never listed.
 */
const sales = [
  { id: "first", date: new Date(2026, 2, 1), total: 1_000, items: [{ cost: 400, quantity: 1 }] },
  { id: "last", date: new Date(2026, 2, 31, 23, 59, 59, 500), total: 3_000 },
  { id: "middle", createdAt: new Date(2026, 2, 15, 8), total: 2_000 },
  { id: "april", date: new Date(2026, 3, 1), total: 9_000 },
  { id: "unreadable", date: "ayer", total: 9_000 },
];

test.each([
  { from: "", to: "", listed: "last middle first" },
  { from: "2026-03-15", to: "2026-03-15", listed: "middle" },
  { from: "2026-03-16", to: "", listed: "last" },
  // Dates beyond the period don't widen it.
  { from: "2020-01-01", to: "2030-12-31", listed: "last middle first" },
  { from: "2026-03-20", to: "2026-03-10", listed: "" },
])("the sales of March from «$from» to «$to»", ({ from, to, listed }) => {
  // The expected order is newest first, which differs from the order of the input. Both typed days
  // are included, so the same day twice finds that day's sale, while a start after the end finds
  // nothing.
  const found = listSalesOfPeriod(sales, narrowPeriod(MARCH, { from, to }));
  expect(found.map(({ id }) => id).join(" ")).toBe(listed);
});

test("a history adds up to what its sales brought and earned", () => {
  // The three sales bring 1000, 3000 and 2000. Only the first has a cost, 400 for one piece, so
  // 6000 less 400 leaves 5600.
  expect(sumSales(listSalesOfPeriod(sales, MARCH))).toEqual({ count: 3, total: 6_000, profit: 5_600 });
});

/**
 * The two sales keep the same facts in different fields: name in the sale or in its snapshot,
 * seller or cashier, order number or invoice code. Both contain "71", so that one search can find
 * the two.
 */
const guests = [
  {
    id: "v1",
    customerName: "José Pérez",
    sellerName: "Luis",
    orderNumber: "QV-71",
    buyerOrderNumber: "CAT-8",
    tableNumber: 4,
  },
  {
    id: "v2",
    customerSnapshot: { name: "Ana Ruiz" },
    cashierName: "Luisa",
    invoiceCode: "FE-71",
    tableLabel: "Terraza",
  },
];

// Words match in any order, without regard to case or accents, and as parts of longer ones. Filled
// filters must all match, so a right name with another sale's number finds nothing. A table's
// label counts only in restaurant mode, and inRestaurant defaults to the same result as for shops.
test.each([
  { filters: { customer: "perez jose" }, found: "v1" },
  { filters: { customer: "ana", seller: "luis" }, found: "v2" },
  { filters: { seller: "luis", orderNumber: "71" }, found: "v1 v2" },
  { filters: { customer: "jose", orderNumber: "v2" }, found: "" },
  { filters: { orderNumber: "cat-8" }, found: "v1" },
  { filters: { customer: "terraza" }, found: "", inRestaurant: "v2" },
])("$filters finds «$found»", ({ filters, found, inRestaurant = found }) => {
  // Each case names only the filters it needs; the rest are filled in as empty, which must not
  // restrict the search.
  const typed = { customer: "", seller: "", orderNumber: "", ...filters };
  const list = (restaurantMode: boolean) => findSales(guests, typed, restaurantMode).map(({ id }) => id);
  expect([list(false).join(" "), list(true).join(" ")]).toEqual([found, inRestaurant]);
});
