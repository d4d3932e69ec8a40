import { isDeepStrictEqual } from "node:util";
import { readProductLists } from "../../src/core/rules/productLists";
import { measureRecordBytes } from "../../src/core/rules/recordSize";
import { asArray } from "../../src/core/rules/text";
import type { InventoryProduct, StockLot } from "../../src/goods/model/productRecord";
import { getLotPrice, getStockLotScopes, isLotOf } from "../../src/goods/stock/stockLots";
import { isRecord } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import { isShort } from "../rights/storeNews";

/**
 * The fields of a product that a purchase changes, and whether they hold what it writes there. Every sale of the product
 * works with them, on each till, so they also stay small.
 */
const BROUGHT: Record<string, (before: PlainRecord, after: PlainRecord) => boolean> = {
  cost: (_, { cost }) => Number.isFinite(cost) && Number(cost) >= 0,
  primarySupplierId: (_, { primarySupplierId }) => isShort(primarySupplierId),
  supplierNameSnapshot: (_, { supplierNameSnapshot }) => isShort(supplierNameSnapshot),
  supplierIds: (before, { supplierIds }) =>
    Array.isArray(supplierIds) &&
    areSuppliers(supplierIds.filter((id) => !asArray(before.supplierIds).includes(id))) &&
    leavesRoom(supplierIds),
  stockLots: addsLots,
};

/** Lists the changed fields of a product that hold what a purchase writes there. */
export const listBrought = (before: PlainRecord, after: PlainRecord, changed: readonly string[]): string[] =>
  changed.filter((name) => Object.hasOwn(BROUGHT, name) && BROUGHT[name]?.(before, after));

const MOST_NEW_SUPPLIERS = 10;
const areSuppliers = (ids: readonly unknown[]) => ids.length <= MOST_NEW_SUPPLIERS && ids.every(isShort);

/** More than those of any purchase, in all sizes and colours. */
const MAX_NEW_LOTS_BYTES = 50_000;

/** Lots of many years. Purchases that nobody has made can't fill the product one after the other. */
const MAX_LIST_BYTES = 400_000;
const leavesRoom = (list: readonly unknown[]) => measureRecordBytes(list) <= MAX_LIST_BYTES;

/**
 * Returns true if a product's lots only got more, each with the price that its units have now. Tills sell for the price
 * of the oldest lot, so whoever may not change a price can't write one there either.
 */
function addsLots(before: PlainRecord, { stockLots }: PlainRecord): boolean {
  if (!Array.isArray(stockLots) || !stockLots.every(isRecord)) return false;
  const product = readProductLists(before) as unknown as InventoryProduct;
  const { stockLots: known = [] } = product;
  const added = stockLots.slice(known.length) as unknown as StockLot[];
  const scopes = getStockLotScopes(product);
  const hasTodaysPrice = (lot: StockLot) =>
    scopes.every((scope) => !isLotOf(lot, scope) || getLotPrice(lot, scope) === scope.price);
  return (
    known.every((lot, place) => isDeepStrictEqual(lot, stockLots[place])) &&
    added.every(hasTodaysPrice) &&
    measureRecordBytes(added) <= MAX_NEW_LOTS_BYTES &&
    leavesRoom(stockLots)
  );
}
