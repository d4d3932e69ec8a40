import { isDeepStrictEqual } from "node:util";
import type { InventoryProduct, StockLot } from "../../src/goods/model/productRecord";
import { getLotPrice, getStockLotScopes, isLotOf } from "../../src/goods/stock/stockLots";
import type { PlainRecord } from "../firestore/values";
import { readRecords } from "../plainData";

/**
 * Returns true if a product's lots only got more, each with the price that its units have now. Tills sell for the price
 * of the oldest lot, so whoever may not change a price can't write one there either.
 */
export function keepsLotPrices(before: PlainRecord, after: PlainRecord): boolean {
  const [known = [], lots = []] = [before, after].map(
    (record) => readRecords(record, "stockLots") as unknown as StockLot[],
  );
  const scopes = getStockLotScopes(before as unknown as InventoryProduct);
  const hasTodaysPrice = (lot: StockLot) =>
    scopes.every((scope) => !isLotOf(lot, scope) || getLotPrice(lot, scope) === scope.price);
  return (
    known.every((lot, place) => isDeepStrictEqual(lot, lots[place])) && lots.slice(known.length).every(hasTodaysPrice)
  );
}
