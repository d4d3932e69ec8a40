import {
  buildPaidOrderFinanceRecord,
  dropOutdatedSales,
  getIdentityKeys,
  outdatesSale,
} from "../../core/rules/financeRecords";
import { isFinanceEligibleSale, isOrderPaid } from "../../core/rules/orderState";
import { createFilter, createTally } from "../../core/runtime/followedList";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { mapInSlices, type SlicedWork } from "../../core/runtime/slices";
import type { FinanceSale } from "../records/financeRecord";

const readPaidOrder = rememberPerRecord((order: FinanceSale) => ({
  keys: getIdentityKeys(order, "order"),
  record: buildPaidOrderFinanceRecord(order) as FinanceSale,
}));

/**
 * Returns the same as `mergeFinanceSalesAndPaidOrders`, but after a new sale only looks at that one. Each sale and each
 * order may be in the lists only once.
 */
export function createCountedSales() {
  const followSold = createFilter<FinanceSale>(isFinanceEligibleSale);
  const followOutdating = createFilter<FinanceSale>(outdatesSale);
  const followPaid = createFilter<FinanceSale>(isOrderPaid);
  const followKeys = createTally({ begin: () => new Map<string, number>(), count: countKeys });

  return function* follow(
    storeSales: readonly FinanceSale[],
    orders: readonly FinanceSale[],
  ): SlicedWork<readonly FinanceSale[]> {
    const sales = dropOutdatedSales(yield* followSold(storeSales), yield* followOutdating(orders));
    const saleKeys = yield* followKeys(sales);
    const paidOrders = yield* mapInSlices(yield* followPaid(orders), readPaidOrder);
    const openOrders = paidOrders.filter(({ keys }) => !keys.some((key) => saleKeys.has(key)));
    return openOrders.length ? sales.concat(openOrders.map(({ record }) => record)) : sales;
  };
}

/**
 * Counts the sales for each key that identifies them. An order counts by itself again once no sale has its key any
 * more.
 */
function countKeys(keys: Map<string, number>, sale: FinanceSale, sign: 1 | -1): void {
  for (const key of getIdentityKeys(sale, "sale")) {
    const count = (keys.get(key) ?? 0) + sign;
    if (count) keys.set(key, count);
    else keys.delete(key);
  }
}
