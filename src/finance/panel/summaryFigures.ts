import { toFields } from "../../core/rules/cloudValues";
import { toSummaryNumber } from "../../local-first/backup/summaryIdentity";
import { createWalletLedger } from "../wallets/walletMovements";
import type { FinanceFigures, FinanceShell } from "./financePanel";

const noLedger = createWalletLedger([], () => []);

/** What the device knows before it has read years of records: the totals, and nothing of the single days. */
export function readSummaryFigures({ data, settings }: FinanceShell): Omit<FinanceFigures, "profitPeriod"> {
  const { localFinanceSummary: summary } = data;
  const totals = toFields(summary?.data);
  const sum = (...names: string[]) => names.reduce((total, name) => total + toSummaryNumber(totals[name]), 0);
  const availableProfit = sum("grossProfit", "incomeProfit") - sum("withdrawalsProfit", "expenses");
  const availableCapital = sum("totalCost", "incomeCapital") - sum("withdrawalsCapital");
  const carrier = toFields(totals.cashOnDeliveryWallet);
  const setting = settings.cashOnDeliveryAutoDiscount99Envios ? "with99EnviosDiscount" : "without99EnviosDiscount";
  const { balance, credits, debits } = toFields(carrier[setting]);
  return {
    known: summary ? "totals" : "nothing",
    ...{ availableProfit, availableCapital, totalAvailable: availableProfit + availableCapital },
    inventoryCapital: sum("inventoryCapital"),
    cashOnDeliveryWallet: {
      ...noLedger,
      balance: toSummaryNumber(balance),
      credits: toSummaryNumber(credits),
      debits: toSummaryNumber(debits),
    },
    ...{ financeSales: [], financeMovements: [], earnings: new Map() },
    ...{ paymentWallets: [], defaultPaymentWallet: undefined, deliveryWallet: noLedger },
  };
}
