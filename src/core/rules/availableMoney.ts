import type { Fields } from "./cloudValues";
import { getFinanceBalanceType, isFinanceIncome } from "./financeMovements";

/** What can be taken out of a store, as plain sums over all years: devices keep them, and add what has changed since. */
export interface AvailableSums {
  /** What was earned, less all that was paid from it. */
  availableProfit: number;
  /** What the sold goods had cost, tips, and what was put in by hand, less what was taken out. */
  availableCapital: number;
  /** The part of what was paid from the profit that bought goods. */
  profitPurchases: number;
  /** What guests gave the staff. */
  tips: number;
  /** What was taken out of the capital, except for goods. */
  takenCapital: number;
}

export const NOTHING_AVAILABLE: Readonly<AvailableSums> = {
  availableProfit: 0,
  availableCapital: 0,
  profitPurchases: 0,
  tips: 0,
  takenCapital: 0,
};

/** What a withdrawal, an expense or an income changes. */
export function getAvailableChange(finance: Fields, amount: number): Partial<AvailableSums> {
  const isIncome = isFinanceIncome(finance);
  const change = isIncome ? amount : -amount;
  if (getFinanceBalanceType(finance) === "capital") {
    const isTaken = !isIncome && !isPurchase(finance);
    return isTaken ? { availableCapital: change, takenCapital: amount } : { availableCapital: change };
  }
  return isIncome || !isPurchase(finance)
    ? { availableProfit: change }
    : { availableProfit: change, profitPurchases: amount };
}

const isPurchase = ({ supplierPurchaseId, supplierPaymentId }: Fields) =>
  Boolean(supplierPurchaseId || supplierPaymentId);

/** What can be taken out. */
export interface SettledMoney {
  profit: number;
  capital: number;
  /** The part of the capital that belongs to the staff. */
  tips: number;
  /** The part of the purchases that the capital has paid, although their records say profit. */
  paidByCapital: number;
}

/**
 * A restaurant pays its ingredients from the profit, which the cost of its dishes has lowered by them already. That cost
 * lies in the capital, so purchases use up the capital first, and only the rest lowers the profit. Tips stay where they
 * are: what is taken out of the capital is for the staff, as far as there are tips.
 *
 * Opening balances are capital too, but no dish has lowered the profit by them, so they pay for no purchase. The rest of
 * what was taken out comes from them first: whoever pays an old debt has earned as much as before.
 */
export function settlePurchases(sums: AvailableSums, openingBalances: number): SettledMoney {
  const tips = Math.max(0, sums.tips - sums.takenCapital);
  const takenFromOpenings = Math.max(0, Math.min(openingBalances, sums.takenCapital - sums.tips));
  const fromDishes = sums.availableCapital + takenFromOpenings - tips;
  const paidByCapital = Math.max(0, Math.min(sums.profitPurchases, fromDishes));
  return {
    profit: sums.availableProfit + paidByCapital,
    capital: sums.availableCapital - paidByCapital + openingBalances,
    tips,
    paidByCapital,
  };
}
