import { toAmount } from "../../core/rules/recordAmounts";
import { getSaleItemsCost, getSaleNetProfit, getSaleNetRevenue } from "../../core/rules/saleFinance";
import { toValidDate } from "../../core/rules/text";
import { type FinanceRecord, type FinanceSale, getFinanceBalanceType, isFinanceIncome } from "../records/financeRecord";
import { type FinancePeriodRange, isInFinancePeriod } from "./periods";

/** What can be taken out: what was earned, and what the goods had cost. */
export function sumAvailable(sales: readonly FinanceSale[], movements: readonly FinanceRecord[]) {
  const available = { profit: 0, capital: 0 };
  for (const sale of sales) {
    const cost = getSaleItemsCost(sale);
    available.profit += getSaleNetRevenue(sale) - cost;
    available.capital += cost;
  }
  for (const movement of movements) {
    const amount = toAmount(movement.amount);
    available[getFinanceBalanceType(movement)] += isFinanceIncome(movement) ? amount : -amount;
  }
  return available;
}

export function sumPeriod(sales: readonly FinanceSale[], range: FinancePeriodRange) {
  const sums = { revenue: 0, profit: 0 };
  for (const sale of sales) {
    if (!isInFinancePeriod(toValidDate(sale.date || sale.createdAt), range)) continue;
    sums.revenue += getSaleNetRevenue(sale);
    sums.profit += getSaleNetProfit(sale);
  }
  return sums;
}
