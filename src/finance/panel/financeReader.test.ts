import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { mergeFinanceSalesAndPaidOrders } from "../../core/rules/financeRecords";
import { workAtOnce } from "../../core/runtime/slices";
import { buildLocalSummaries, type SummaryRules } from "../../local-first/periodSummaries/summaryRebuild";
import { ShopYear } from "../testing/shopYear";
import { summarizeCashOnDeliveryWallets } from "../wallets/cashOnDeliveryLedger";
import { compareAccounts } from "./accountsBalance";
import { createFinanceReader, type FinanceReader } from "./financeReader";
import { type StoreMoney, summarizeFinances } from "./summarizeFinances";
import { readSummaryFigures } from "./summaryFigures";
import { createTestPanel } from "./testing/financePanel";

beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"], now: new Date(2026, 11, 31, 12) }));
afterEach(() => void vi.useRealTimers());

function readFigures(reader: FinanceReader, { sales, orders, finances, products }: ShopYear) {
  const records = { storeSales: sales, storeOrders: orders, storeFinances: finances, activeInventory: products };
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
      couriers: figures.deliveryWallet.balance,
      stock: figures.inventoryCapital,
    }).toEqual(noted);
    expect(figures.totalAvailable).toBe(noted.profit + noted.capital);
    expect(compareAccounts(figures).difference).toBe(0);
  }
  const { sumPeriod, sumOpenCredit, financeSales } = readFigures(reader, year);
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
    expect(sumPeriod({ kind, offset })).toEqual(year.sumDays(day));
    expect(sumOpenCredit({ kind, offset })).toEqual(year.sumDays(day, "owed"));
  }
});

const summaryRules: SummaryRules = {
  dedupeByOrderNumber: (records) => [...records],
  summarizeCashOnDeliveryWallets,
  sumFinances: (records) => summarizeFinances(records as unknown as StoreMoney, ""),
  getStockValue: () => 0,
};

test("until the records are read, the summaries say the same as they will", () => {
  const year = new ShopYear(5);
  for (let event = 0; event < 600; event++) year.live();
  const records = { ...year, inventory: [] };
  const summaries = workAtOnce(buildLocalSummaries("la-esquina", records, summaryRules));
  const find = (wanted: string) => summaries.find(({ key }) => key === `la-esquina:${wanted}`) ?? null;
  const { shell } = createTestPanel().panel;
  const summarized = readSummaryFigures({
    ...shell,
    data: {
      ...shell.data,
      summaries: {
        financeYear: find("finance:year:2026"),
        salesMonth: find("sales:month:2026-12"),
        ordersMonth: find("orders:month:2026-12"),
      },
    },
  });
  const read = readFigures(createFinanceReader(), year);
  const describe = ({ availableProfit, availableCapital, cashOnDeliveryWallet, sumPeriod }: typeof summarized) => ({
    availableProfit,
    availableCapital,
    carrier: cashOnDeliveryWallet.balance,
    periods: (["month", "year"] as const).map((kind) => {
      const { revenue, profit } = sumPeriod({ kind, offset: 0 }) ?? {};
      return { revenue, profit };
    }),
  });
  expect(describe(summarized)).toEqual(describe(read));
});
