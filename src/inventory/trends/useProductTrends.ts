import { startTransition, useEffect, useState } from "react";
import { isOpenCredit } from "../../core/rules/orderState";
import { createFilter } from "../../core/runtime/followedList";
import { type SlicedWork, workInSlices } from "../../core/runtime/slices";
import { createCountedSales } from "../../finance/panel/countedSales";
import type { FinanceSale } from "../../finance/records/financeRecord";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildProductTrends, type ProductTrends } from "./productTrends";
import type { TrendPeriod } from "./trendPeriods";

/** What a store sold: its sales, and the orders that count without one once they are paid. */
export interface SoldRecords {
  sales: readonly FinanceSale[];
  orders: readonly FinanceSale[];
}

interface WantedTrends {
  products: readonly InventoryProduct[];
  /** Missing while it is still being read. */
  sold: SoldRecords | undefined;
  period: TrendPeriod;
  anchorDate: Date;
}

/**
 * Calculates the trends while the page is idle. Undefined until they are ready. After a new sale, the old figures stay
 * until the new ones are ready.
 */
export function useProductTrends({ products, sold, period, anchorDate }: WantedTrends): ProductTrends | undefined {
  const [countSales] = useState(createCountedSales);
  const [followOpenCredit] = useState(() => createFilter<FinanceSale>(isOpenCredit));
  const [read, setRead] = useState<{ period: TrendPeriod; anchorDate: Date; result: ProductTrends }>();
  useEffect(() => {
    if (!sold) return undefined;
    const readTrends = function* (): SlicedWork<ProductTrends> {
      const sales = yield* countSales(sold.sales, sold.orders);
      const openCredit = yield* followOpenCredit(sold.orders);
      return yield* buildProductTrends({ products, sales, openCredit, period, anchorDate });
    };
    return workInSlices(readTrends(), (result) => startTransition(() => setRead({ period, anchorDate, result })));
  }, [products, sold, countSales, followOpenCredit, period, anchorDate]);
  return sold && read?.period === period && read.anchorDate === anchorDate ? read.result : undefined;
}
