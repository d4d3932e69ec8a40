import type { Fields } from "../../core/rules/cloudValues";
import { isOpenCredit } from "../../core/rules/orderState";
import { createFilter, createTally } from "../../core/runtime/followedList";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { addCreditAdvances } from "../records/orderAdvances";
import { buildCashOnDeliveryWalletLedger } from "../wallets/cashOnDeliveryLedger";
import { isWalletConfiguration, listPaymentWallets } from "../wallets/configuredWallets";
import { isOpeningBalance, sumOpeningBalances } from "../wallets/openingBalances";
import { buildOwnDeliveryWalletLedger } from "../wallets/ownDeliveryLedger";
import { createCountedSales } from "./countedSales";
import { countEarnings, type DayEarnings, listCountedMovements, sumAvailable, sumEarnings } from "./figures";
import { getFinancePeriodRange } from "./periods";

/** Each sale and order once, without orders that were paid before the books were closed. */
export interface StoreMoney {
  sales: readonly FinanceSale[];
  orders: readonly FinanceSale[];
  finances: readonly FinanceRecord[];
}

/**
 * Calculates the totals that the device saves, to be shown before it has read the records again. `closedAt` is when the
 * books were last closed.
 */
export function* summarizeFinances({ sales, orders, finances }: StoreMoney, closedAt: string) {
  const financeSales: readonly FinanceSale[] = yield* createCountedSales()(sales, orders);
  const followEarnings = createTally({ begin: () => new Map<number, DayEarnings>(), count: countEarnings });
  const earnings: ReadonlyMap<number, DayEarnings> = yield* followEarnings(financeSales);
  const { revenue, cost } = sumEarnings(earnings, getFinancePeriodRange({ kind: "year", offset: 0 }));
  const openCredit = yield* createFilter<FinanceSale>(isOpenCredit)(orders);
  const movements = listCountedMovements(addCreditAdvances(finances, openCredit), financeSales);
  return {
    totalRevenue: revenue,
    totalCost: cost,
    grossProfit: revenue - cost,
    ...sumAvailable(sumEarnings(earnings), movements),
    openingBalances: readOpeningBalances(finances, closedAt),
  };
}

/** The opening balances. Only an account's newest settings count, so after a change of some all are added up anew. */
export function readOpeningBalances(finances: readonly FinanceRecord[], closedAt: string): number {
  // The ledgers look at each record at length, and of a year's thousands only a few are asked for.
  const openings = finances.filter(tellsOpening);
  return sumOpeningBalances({
    paymentWallets: listPaymentWallets(openings),
    cashOnDeliveryWallet: buildCashOnDeliveryWalletLedger({ orders: [], finances: openings }),
    deliveryWallet: buildOwnDeliveryWalletLedger({ records: [], finances: openings }),
    closedAt,
  });
}

/** Whether `readOpeningBalances` reads the record. */
export const tellsOpening = (finance: Fields): boolean => isWalletConfiguration(finance) || isOpeningBalance(finance);
