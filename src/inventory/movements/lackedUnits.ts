import type { Fields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, firstText, toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { filterInSlices, type SlicedWork } from "../../core/runtime/slices";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { roundStock } from "../../goods/stock/availableStock";
import { getLineProductRef, type StockLine } from "../../goods/stock/lineMatching";
import { getLineStockQuantity } from "../../goods/stock/productWeightPricing";
import { addServedLines } from "../../goods/stock/servedUnits";
import { getStockCountKey } from "../counts/countedItems";
import { listStockTakers, readOrderTime } from "./orderMovements";

/** Goods of which the stock has nothing left. */
interface EmptyPlace {
  product: InventoryProduct;
  variantId?: string;
}

export interface SoldGoods {
  sales: readonly object[];
  orders: readonly object[];
}

/**
 * Counts the units of each place that were sold although the stock had none, since they last came in or were counted.
 * They lay there all the same: somebody had brought them, and enters them later.
 */
export function* countLackedUnits(places: readonly EmptyPlace[], { sales, orders }: SoldGoods): SlicedWork<number[]> {
  const productIds = new Set(places.map(({ product }) => product.id));
  const isWanted = (line: StockLine) => productIds.has(getLineProductRef(line));
  const namesWanted = ({ items }: Fields) =>
    (asArray(items) as StockLine[]).some((line) => isWanted(line) || asArray(line.servedUnits).some(isWanted));
  // Few of tens of thousands of records name these goods.
  const wantedOrders = yield* filterInSlices(orders as readonly Fields[], namesWanted);
  // What a table has paid may name none of its dishes. Its order counts them, but only beside its sale.
  const saleIds = new Set(wantedOrders.map(({ saleId }) => firstText(saleId)));
  const isOfWanted = (sale: Fields) => saleIds.has(firstText(sale.id)) || namesWanted(sale);
  const wantedSales = yield* filterInSlices(sales as readonly Fields[], isOfWanted);
  const sold = listStockTakers(wantedSales, wantedOrders).flatMap((record) => {
    const time = readOrderTime(record) ?? 0;
    return addServedLines(asArray(record.items) as StockLine[])
      .filter(isWanted)
      .map((line) => ({ line, time }));
  });
  const newestFirst = sold.reverse().sort((one, other) => other.time - one.time);
  return places.map(({ product, variantId = "" }) => {
    const countedAt = toTimestampMs(product.stockCounts?.[getStockCountKey()]?.countedAt) ?? 0;
    let lacked = 0;
    for (const { line, time } of newestFirst) {
      if (getLineProductRef(line) !== product.id || toText(line.variantId) !== variantId) continue;
      if (time < countedAt) break;
      const untaken = toAmount(line.backorderQuantity);
      lacked += untaken;
      // It took the last ones. What was missing before has come in since.
      if (getLineStockQuantity(line) > untaken) break;
    }
    return roundStock(lacked);
  });
}
