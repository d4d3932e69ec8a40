import { buildPaidOrderFinanceRecord, getIdentityKeys } from "../../core/rules/financeRecords";
import { isFinanceEligibleSale, isOrderPaid } from "../../core/rules/orderState";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { mapInSlices, type SlicedWork } from "../../core/runtime/slices";
import { createTally } from "../../core/runtime/tally";
import type { FinanceSale } from "../records/financeRecord";

const isCounted = rememberPerRecord((sale: FinanceSale) => isFinanceEligibleSale(sale));

const readPaidOrder = rememberPerRecord((order: FinanceSale) =>
  isOrderPaid(order)
    ? { keys: getIdentityKeys(order, "order"), record: buildPaidOrderFinanceRecord(order) as FinanceSale }
    : null,
);

/**
 * The same as `mergeFinanceSalesAndPaidOrders`, for lists that hold each sale and each order once: after another sale only
 * that one is looked at.
 */
export function createCountedSales() {
  const followKeys = createTally({ begin: () => new Map<string, number>(), count: countKeys });

  return function* follow(
    storeSales: readonly FinanceSale[],
    orders: readonly FinanceSale[],
  ): SlicedWork<readonly FinanceSale[]> {
    const isSold = yield* mapInSlices(storeSales, isCounted);
    const sales = storeSales.filter((_, place) => isSold[place]);
    const saleKeys = yield* followKeys(sales);
    const paidOrders = yield* mapInSlices(orders, readPaidOrder);
    const openOrders = paidOrders.flatMap((order) =>
      order && !order.keys.some((key) => saleKeys.has(key)) ? [order.record] : [],
    );
    return sales.concat(openOrders);
  };
}

/** How many sales go by each of their names: an order counts again when the last one of them has gone. */
function countKeys(keys: Map<string, number>, sale: FinanceSale, sign: 1 | -1): void {
  for (const key of getIdentityKeys(sale, "sale")) {
    const count = (keys.get(key) ?? 0) + sign;
    if (count) keys.set(key, count);
    else keys.delete(key);
  }
}
