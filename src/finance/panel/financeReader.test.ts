import { expect, test } from "vitest";
import { mergeFinanceSalesAndPaidOrders } from "../../core/rules/financeRecords";
import { workAtOnce } from "../../core/runtime/slices";
import { ShopYear } from "../testing/shopYear";
import { sumEarnings } from "./figures";
import { createFinanceReader, type FinanceReader, type FinanceRequest } from "./financeReader";
import { getFinancePeriodRange } from "./periods";

const TODAY = new Date(2026, 11, 31, 12);
const NOTHING: FinanceRequest["activeInventory"] = [];

function readFigures(reader: FinanceReader, { sales, orders, finances }: ShopYear) {
  const records = { storeSales: sales, storeOrders: orders, storeFinances: finances, activeInventory: NOTHING };
  return workAtOnce(reader.read({ ...records, countryCode: "CO", autoDiscount99Envios: true, closedAt: "" }));
}

test.each([1, 2, 3, 4])("the page says what somebody noted on paper, all year %i long", (seed) => {
  const year = new ShopYear(seed);
  const reader = createFinanceReader();
  for (let event = 1; event <= 600; event++) {
    year.live();
    if (event % 20) continue;
    const figures = readFigures(reader, year);
    const noted = year.sumUp();
    expect({
      profit: figures.availableProfit,
      capital: figures.availableCapital,
      accounts: Object.fromEntries(figures.paymentWallets.map(({ id, balance }) => [id, balance])),
      carrier: figures.cashOnDeliveryWallet.balance,
    }).toEqual(noted);
    expect(figures.totalAvailable).toBe(noted.profit + noted.capital);
  }
  const { earnings, financeSales } = readFigures(reader, year);
  expect(new Set(financeSales.map(({ id }) => id))).toEqual(
    new Set(mergeFinanceSalesAndPaidOrders(year.sales, year.orders).map(({ id }) => id)),
  );
  for (const [kind, offset, day] of [
    ["year", 0, "2026"],
    ["month", 0, "2026-12"],
    ["month", -9, "2026-03"],
    ["day", -3, "2026-12-28"],
    ["day", -100, "2026-09-22"],
  ] as const) {
    const range = getFinancePeriodRange({ kind, offset }, TODAY);
    expect(sumEarnings(earnings, range)).toEqual(year.sumDays(day));
  }
});
