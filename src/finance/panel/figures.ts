import { type AvailableSums, getAvailableChange, NOTHING_AVAILABLE } from "../../core/rules/availableMoney";
import { isWalletFinanceRecord } from "../../core/rules/financeMovements";
import { toAmount } from "../../core/rules/recordAmounts";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { dropSoldAdvances } from "../records/orderAdvances";
import { type FinancePeriodRange, isInFinancePeriod } from "./periods";
import { getSaleFigures } from "./saleFigures";

/** What was sold, and the profit on it. */
export interface PeriodEarnings {
  revenue: number;
  profit: number;
}

export interface DayEarnings extends PeriodEarnings {
  /** What the sold goods had cost. */
  cost: number;
  /** Tips that guests left for the staff. */
  tips: number;
}

/** The key is the first moment of the day, by the device's clock. */
type EarningsByDay = ReadonlyMap<number, DayEarnings>;

const NOTHING: DayEarnings = { revenue: 0, cost: 0, profit: 0, tips: 0 };

export function countEarnings(days: Map<number, DayEarnings>, sale: FinanceSale, sign: 1 | -1): void {
  const { time, revenue, cost, profit, tip } = getSaleFigures(sale);
  const date = new Date(time);
  const day = new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime();
  const before = days.get(day) ?? NOTHING;
  days.set(day, {
    revenue: before.revenue + sign * revenue,
    cost: before.cost + sign * cost,
    profit: before.profit + sign * profit,
    tips: before.tips + sign * tip,
  });
}

export function sumEarnings(days: EarningsByDay, range?: FinancePeriodRange): DayEarnings {
  const sums = { ...NOTHING };
  for (const [day, { revenue, cost, profit, tips }] of days) {
    if (range && !isInFinancePeriod(new Date(day), range)) continue;
    sums.revenue += revenue;
    sums.cost += cost;
    sums.profit += profit;
    sums.tips += tips;
  }
  return sums;
}

/**
 * Finance records that change what can be taken out. An advance for a made-to-order piece no longer does once the order
 * counts as sold, since it would count twice.
 */
export function listCountedMovements(
  finances: readonly FinanceRecord[],
  financeSales: readonly FinanceSale[],
): readonly FinanceRecord[] {
  return dropSoldAdvances(finances, financeSales).filter((record) => !isWalletFinanceRecord(record));
}

/**
 * Adds up profit and cost of goods since the books were last closed, less what was taken out. Tips are part of the
 * capital until somebody takes them out for the staff.
 */
export function sumAvailable(
  { profit, cost, tips }: Omit<DayEarnings, "revenue">,
  movements: readonly FinanceRecord[],
): AvailableSums {
  const sums = { ...NOTHING_AVAILABLE, availableProfit: profit, availableCapital: cost + tips, tips };
  for (const movement of movements) {
    const changes = Object.entries(getAvailableChange(movement, toAmount(movement.amount)));
    for (const [name, change] of changes) sums[name as keyof AvailableSums] += change;
  }
  return sums;
}
