/*
 * Checks the figures, ratings and order of product trends, and the calendar arithmetic of their
 * periods. Most tests pass a few products and sales through read, which runs the sliced
 * calculation to its end at once and returns the result. The clock is fixed and handed in, so the
 * expected months and averages don't depend on the day of the run.
 */
import { expect, test } from "vitest";
import { workAtOnce } from "../../core/runtime/slices";
import { buildProductTrends, type TrendRequest, type TrendSale } from "./productTrends";
import {
  countTrendAverageMonths,
  formatTrendPeriodLabel,
  isCurrentTrendPeriod,
  shiftTrendAnchor,
  type TrendPeriod,
} from "./trendPeriods";

/**
 * 15 March 2026 at 10:00 local time, as Date counts months from 0. The running year therefore has
 * three months.
 */
const now = new Date(2026, 2, 15, 10);
/**
 * Takes months from 1, unlike Date itself.
 */
const at = (year: number, month: number, day = 1, hour = 0) => new Date(year, month - 1, day, hour);
/**
 * A date in the sale itself wins over the default, since the sale is spread last.
 */
const sell = (sale: TrendSale, date = now): TrendSale => ({ date: date.toISOString(), ...sale });
const read = (request: Partial<TrendRequest>) =>
  workAtOnce(buildProductTrends({ products: [{ id: "pan", name: "Pan" }], sales: [], now, ...request }));

test("sizes with a cost of their own lie in the stock at that cost", () => {
  // The product's 6 units are these 4 and 2. S has no cost of its own and lies at the product's
  // 30, XL at 50: 4 × 30 + 2 × 50 = 220.
  const sizes = [
    { id: "s", name: "S", stock: 4 },
    { id: "xl", name: "XL", stock: 2, hasDifferentCost: true, cost: 50 },
  ];
  const products = [{ id: "shirt", name: "Camisa", stock: 6, cost: 30, variants: sizes }];
  expect(read({ products }).trends).toMatchObject([{ stockCapital: 220 }]);
});

test("a sale's discount is shared out by what its lines are worth, and each sale counts once for a product", () => {
  // The three lines name their product in three different ways, once with blanks around the id.
  // The price of the weighed line is for the whole line, so the lines are worth 40 + 20 + 40 = 100
  // and the discount takes a tenth of each. Pan brings in 54 at a cost of 30, a profit of 24 and a
  // margin of 44 %. Queso brings in 36 and earns 6.
  const items = [
    { productId: " pan ", quantity: 2, price: 20, cost: 10 },
    { inventoryId: "pan", quantity: 1, price: 20, cost: 10 },
    { id: "queso", weightPricingEnabled: true, weightQuantity: 1.5, quantity: 1, price: 40, cost: 30 },
  ];
  // The products' own cost of 3 only values the stock, 4 × 3 = 12. Profit uses the cost noted in
  // the sale.
  const products = ["te", "queso", "pan"].map((id) => ({ id, name: id, cost: 3, stock: 4 }));
  const { trends, salesCount } = read({ products, sales: [sell({ subtotal: 100, discountAmount: 10, items })] });
  expect(salesCount).toBe(1);
  expect(trends).toMatchObject([
    { product: { id: "pan" }, soldUnits: 3, salesCount: 1, revenue: 54, profit: 24, margin: 44, stockCapital: 12 },
    { product: { id: "queso" }, soldUnits: 1.5, salesCount: 1, revenue: 36, profit: 6 },
    { product: { id: "te" }, soldUnits: 0, salesCount: 0, margin: 0, advice: "Revisar precio, foto o visibilidad." },
  ]);
});

test("a restaurant's bill that is paid in parts counts once, as in its finances", () => {
  // The check id tells the bills of a table apart. Eva's two payments are one bill, Leo's is the
  // second, and the sale without lines is the third, though it doesn't count for the product. When
  // part of the money went back, 0.821 + 1 units are still shown as 2.
  const pay = (restaurantCheckId: string, quantity: number) =>
    sell({ restaurantAccountId: "table", restaurantCheckId, items: [{ productId: "pan", quantity, price: 20 }] });
  const { trends, salesCount } = read({
    sales: [pay("eva", 0.5), pay("eva", 0.5), pay("leo", 1), sell({ items: [] })],
  });
  expect([salesCount, trends[0]]).toMatchObject([3, { salesCount: 2, soldUnits: 2, revenue: 40 }]);
  // Eva got some of her money back.
  expect(read({ sales: [pay("eva", 0.821), pay("leo", 1)] }).trends).toMatchObject([{ soldUnits: 2 }]);
});

test.each([
  { quantity: 7, cost: 75, rotationScore: "Lenta", advice: "Mantener observado." },
  { quantity: 8, cost: 75, rotationScore: "Buena", advice: "Buen candidato para destacar." },
  { quantity: 30, cost: 90, rotationScore: "Excelente", advice: "Margen bajo: revisar costo o precio." },
])("$quantity units at a cost of $cost: $rotationScore", ({ quantity, cost, ...rating }) => {
  // A cost of 75 leaves a margin of 25 %, and then the eighth unit turns "Lenta" into "Buena". At
  // 90 only 10 % is left, and the advice speaks of the margin although the rotation is the best of
  // the three.
  const items = [{ productId: "pan", quantity, price: 100, cost }];
  expect(read({ sales: [sell({ items })] }).trends).toMatchObject([rating]);
});

test("goods that were only sold on credit are wanted, and have brought in nothing yet", () => {
  // Twelve owed units lift the product only from "Sin rotacion" to "Lenta", whereas eight paid
  // ones above reach "Buena". Credit from January lies outside the month and lifts nothing.
  const owed = (date: Date) => sell({ items: [{ productId: "pan", quantity: 12, price: 100 }] }, date);
  const rate = (date: Date) => read({ openCredit: [owed(date)], period: "month" });
  expect(rate(now)).toMatchObject({
    salesCount: 0,
    trends: [{ soldUnits: 0, revenue: 0, rotationScore: "Lenta", advice: "Mantener observado." }],
  });
  expect(rate(at(2026, 1)).trends).toMatchObject([{ rotationScore: "Sin rotacion" }]);
});

const line = { items: [{ productId: "pan", quantity: 1, price: 1_200 }] };
// The averages divide the revenue by the months of the period: 1,200 / 3 = 400, 1,200 / 12 = 100,
// and 2,400 / 4 = 600 from December to March. A year includes its first instant and excludes that
// of the next, so of the three sales around 2025 only one counts. The date without a time matters
// because JavaScript reads it as midnight UTC, which west of Greenwich would still be February.
test.each<{ what: string; period: TrendPeriod; anchorDate?: Date; sales: TrendSale[]; count: number; average: number }>(
  [
    { what: "the running year has three months", period: "year", sales: [sell(line)], count: 1, average: 400 },
    {
      what: "a past year has twelve",
      period: "year",
      anchorDate: at(2025, 6),
      sales: [sell(line, at(2025, 1)), sell(line, at(2026, 1)), sell(line, new Date(at(2025, 1).getTime() - 1))],
      count: 1,
      average: 100,
    },
    {
      what: "the history begins with the first sale",
      period: "all",
      sales: [sell(line, at(2025, 12, 31, 23)), sell(line)],
      count: 2,
      average: 600,
    },
    {
      what: "cancelled sales and those without a time count nowhere",
      period: "all",
      sales: [sell({ ...line, status: " Void " }), { ...line, date: "ayer" }, line],
      count: 0,
      average: 0,
    },
    {
      what: "the cloud's own times are read",
      period: "month",
      sales: [{ ...line, operationalDate: { seconds: now.getTime() / 1_000, nanoseconds: 0 } }],
      count: 1,
      average: 1_200,
    },
    {
      what: "a day without a time is one of this place",
      period: "month",
      sales: [{ ...line, date: "2026-03-01" }],
      count: 1,
      average: 1_200,
    },
  ],
)("$what", ({ count, average, ...request }) => {
  const { salesCount, trends } = read(request);
  expect([salesCount, trends[0]?.averageMonthlySales]).toEqual([count, average]);
});

test("periods follow each other on the calendar, and none comes after the running one", () => {
  // Going back from the 31st must not overflow: 31 February would turn into 3 March. The result is
  // the first day of the month, not a similar day in it.
  const february = shiftTrendAnchor("month", at(2026, 3, 31), -1);
  // Shifting itself doesn't stop at the present, as the step to 2027 shows. It is
  // isCurrentTrendPeriod that tells the page where to stop.
  expect([february, shiftTrendAnchor("day", at(2026, 3, 1), -1), shiftTrendAnchor("year", now, 1)]).toEqual([
    at(2026, 2),
    at(2026, 2, 28),
    at(2027, 1),
  ]);
  // February is over as a day and as a month, but lies in the running year, and "all" has no later
  // period.
  expect(
    ["day", "month", "year", "all"].map((period) => isCurrentTrendPeriod(period as TrendPeriod, february, now)),
  ).toEqual([false, false, true, true]);
  expect(formatTrendPeriodLabel("month", february)).toBe("febrero de 2026");
  // Without a first sale there is still one month, so an average never divides by zero.
  expect(countTrendAverageMonths({ period: "all", anchorDate: now, now, firstSaleTime: undefined })).toBe(1);
});

test("of thousands of products the best selling come first, and those that didn't sell by their names", () => {
  // The names run downwards from "Ñ 9000" to "Ñ 8000", so products left in their given order would
  // fail the test. Product 700 is "Ñ 8300".
  const products = Array.from({ length: 1_001 }, (_, place) => ({ id: `${place}`, name: `Ñ ${9_000 - place}` }));
  // A line without a price still counts as a unit sold, which is enough to lead the list.
  const items = [{ productId: "700", quantity: 1 }];
  const names = read({ products, sales: [sell({ items })] }).trends.map(({ product }) => product.name);
  expect(names).toEqual(["Ñ 8300", ...names.slice(1).sort((one, other) => one.localeCompare(other, "es"))]);
});
