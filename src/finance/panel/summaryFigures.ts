/*
 * Fills in a full set of finance figures from saved period summaries alone. The year's summary
 * gives the available money, the stock's capital, the carrier balance and the year's totals, while
 * the month is added up from separate summaries of sales and orders. Whatever needs single records
 * stays empty, zero or undefined, and `known` tells the reader of the figures how far they reach.
 */
import { type AvailableSums, NOTHING_AVAILABLE, settlePurchases } from "../../core/rules/availableMoney";
import { toFields } from "../../core/rules/cloudValues";
import type { LocalPeriodSummary } from "../../local-first/periodSummaries/periodSummary";
import { toSummaryNumber } from "../../local-first/periodSummaries/summaryIdentity";
import { createWalletLedger } from "../wallets/walletMovements";
import type { FinanceFigures, FinanceShell } from "./financePanel";
import type { FinancePeriod } from "./periods";

/**
 * One ledger without changes, shared by every result, so nobody may write into it. Spreading it
 * first gives the carrier's wallet the remaining fields of a ledger.
 */
const noLedger = createWalletLedger([], () => []);

/** The figures that the saved totals allow, before years of records are read. */
export function readSummaryFigures({ data, settings }: FinanceShell): Omit<FinanceFigures, "profitPeriod"> {
  const { financeYear, salesMonth, ordersMonth } = data.summaries;
  const sum = (name: string, ...summaries: (LocalPeriodSummary | null)[]) =>
    summaries.reduce((total, summary) => total + toSummaryNumber(summary?.data[name]), 0);
  // Sales and orders are summarized apart: 300 in one and 50 in the other make 350.
  const sumMonth = (name: string) => sum(name, salesMonth, ordersMonth);
  const available = readKeptAvailable(financeYear);
  return {
    known: financeYear ? "totals" : "nothing",
    availableProfit: available.profit,
    availableCapital: available.capital,
    totalAvailable: available.profit + available.capital,
    // A new store's first sales are added up before anybody has counted its stock.
    inventoryCapital:
      financeYear?.data.inventoryCapital === undefined ? undefined : sum("inventoryCapital", financeYear),
    // Only running periods are saved, so last month (offset -1) is undefined, as are days and
    // weeks. Without the year's summary, even the month is withheld.
    sumPeriod({ kind, offset }: FinancePeriod) {
      if (!financeYear || offset !== 0) return undefined;
      if (kind === "month") return { revenue: sumMonth("countedRevenue"), profit: sumMonth("countedProfit") };
      if (kind === "year")
        return { revenue: sum("totalRevenue", financeYear), profit: sum("grossProfit", financeYear) };
      return undefined;
    },
    sumOpenCredit: () => undefined,
    cashOnDeliveryWallet: { ...noLedger, ...readCarrierBalance(financeYear, settings) },
    financeSales: [],
    financeMovements: [],
    paymentWallets: [],
    defaultPaymentWallet: undefined,
    deliveryWallet: noLedger,
    shippingShare: 0,
    paidForPurchases: 0,
    outdatedOpenings: 0,
  };
}

/** What can be taken out, from the current year's saved totals. */
export function readKeptAvailable(financeYear: LocalPeriodSummary | null) {
  // The names come from `NOTHING_AVAILABLE`, so each sum has to be saved under the same name that
  // it has there.
  const names = Object.keys(NOTHING_AVAILABLE) as (keyof AvailableSums)[];
  const sums = names.map((name) => [name, toSummaryNumber(financeYear?.data[name])]);
  return settlePurchases(Object.fromEntries(sums), toSummaryNumber(financeYear?.data.openingBalances));
}

function readCarrierBalance(
  summary: LocalPeriodSummary | null,
  { cashOnDeliveryAutoDiscount99Envios }: FinanceShell["settings"],
) {
  // The balance is saved once for each state of the setting, so switching it merely picks the
  // other entry.
  const setting = cashOnDeliveryAutoDiscount99Envios ? "with99EnviosDiscount" : "without99EnviosDiscount";
  const { balance, credits, debits } = toFields(toFields(summary?.data.cashOnDeliveryWallet)[setting]);
  return {
    balance: toSummaryNumber(balance),
    credits: toSummaryNumber(credits),
    debits: toSummaryNumber(debits),
  };
}
