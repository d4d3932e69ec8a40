import { startTransition, useEffect, useState } from "react";
import { workInSlices } from "../../core/runtime/slices";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildProductTrends, type ProductTrends, type TrendSale } from "./productTrends";
import type { TrendPeriod } from "./trendPeriods";

interface WantedTrends {
  products: readonly InventoryProduct[];
  /** The sales. Missing while they are still being read. */
  sales: readonly TrendSale[] | undefined;
  period: TrendPeriod;
  anchorDate: Date;
}

/**
 * Calculates the trends while the page is idle. Undefined until they are ready. After a new sale, the old figures stay
 * until the new ones are ready.
 */
export function useProductTrends({ products, sales, period, anchorDate }: WantedTrends): ProductTrends | undefined {
  const [read, setRead] = useState<{ period: TrendPeriod; anchorDate: Date; result: ProductTrends }>();
  useEffect(() => {
    if (!sales) return undefined;
    return workInSlices(buildProductTrends({ products, sales, period, anchorDate }), (result) =>
      startTransition(() => setRead({ period, anchorDate, result })),
    );
  }, [products, sales, period, anchorDate]);
  return sales && read?.period === period && read.anchorDate === anchorDate ? read.result : undefined;
}
