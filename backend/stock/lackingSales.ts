import { isOnStoreCredit, isVoid } from "../../src/core/rules/orderState";
import { findPartners, type OrderSourceType, readTransactionLinks } from "../../src/core/rules/transactionLinks";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { getVariantKey } from "../../src/goods/model/selectableVariants";
import { roundStock } from "../../src/goods/stock/availableStock";
import type { InventoryDelta } from "../../src/goods/stock/inventoryDeltas";
import { findLineSource, type StockLine } from "../../src/goods/stock/lineMatching";
import { listUntakenStock, type MissingUnits } from "../../src/goods/stock/missingUnits";
import { getInventoryReservationTimeMs } from "../../src/pos/cart/staleReservations";
import { isOrderDispatched, orderHasShipping } from "../../src/sales/records/orderStatus";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import type { PlainRecord } from "../firestore/values";
import { readRecords, readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { tellDevices } from "../storeChanges";
import { type StorePlace, toStoreKey } from "../storePlace";
import { moveStock, planReturn } from "./orderStock";
import type { RecordChange } from "./untoldMoves";

/*
 * A till can sell what the shelf holds for somebody else. Then the sale notes what it couldn't take, and the order that
 * is called off has nothing to give back: its units have left with the sale.
 *
 *                              shelf   held for an order   noted by the sale
 *   two of five are ordered      3             2
 *   the till sells all five      0             2                   2
 *   the order is called off      0             0                   0
 */

/** The table of sales that lacked units of a product. Its keys begin with the store. */
export const LACKING_SALES_TABLE = "lacking-sales";

/** Longer than an order waits for its parcel. */
const KEPT_MS = 90 * 24 * 60 * 60_000;

const KINDS = { sales: "sale", orders: "order", layaways: "layaway" } as const satisfies Record<
  string,
  OrderSourceType
>;
type SaleCollection = keyof typeof KINDS;
const isSaleCollection = (name: string): name is SaleCollection => name in KINDS;

interface LackingSale {
  productKey: string;
  collection: SaleCollection;
  id: string;
  notedAt: string;
}

const toProductKey = (place: StorePlace, productId: string) => `${toStoreKey(place)}/${productId}`;

/** Remembers which of the changed records lack units now, so that a returned order finds them. */
export function noteLackingSales(draft: Draft, ownerUid: string, changes: readonly RecordChange[]): void {
  for (const { collectionName: collection, id, before, after } of changes) {
    if (!after || !isSaleCollection(collection)) continue;
    const known = listLackedProducts(before);
    for (const productId of listLackedProducts(after).filter((lacked) => !known.includes(lacked))) {
      const productKey = toProductKey({ ownerUid, storeId: readText(after, "storeId") }, productId);
      const row: LackingSale = { productKey, collection, id, notedAt: draft.now };
      draft.set(LACKING_SALES_TABLE, toRowKey(row), row, { until: addTime(draft.now, KEPT_MS) });
    }
  }
}

const toRowKey = ({ productKey, collection, id }: LackingSale) => `${productKey}/${collection}/${id}`;

const listLackedProducts = (record: PlainRecord = {}) => [
  ...new Set(listUntakenStock(record.items).map(({ productId }) => productId)),
];

/** Returns whether the order's goods are still in the store. What is taken along on store credit has left. */
export const isStillInStore = (order: PlainRecord): boolean =>
  !isVoid(order) && !isOrderDispatched(order) && (!isOnStoreCredit(order) || orderHasShipping(order));

interface ReturnedOrder {
  order: PlainRecord;
  /** What is to come back to each product. */
  returned: readonly Partial<InventoryDelta>[];
}

interface FilledSales {
  /** What is left for the shelf. */
  rest: Partial<InventoryDelta>[];
  changes: RecordChange[];
}

/**
 * Gives the units that an order puts back to the sales that have lacked them since it was made. Only the rest returns to
 * the shelf.
 */
export function fillLackingSales(draft: Draft, place: StorePlace, { order, returned }: ReturnedOrder): FilledSales {
  const account = new PlainDocuments(draft, accountDataPath(place.ownerUid));
  const heldSinceMs = getInventoryReservationTimeMs(order);
  const changes: RecordChange[] = [];
  const rest = returned.map((delta) => {
    const { productId = "" } = delta;
    const places = listReturnedPlaces(delta);
    const rows = places.length > 0 ? listLackingSales(draft, toProductKey(place, productId), heldSinceMs) : [];
    if (rows.length === 0) return delta;
    const product = { ...account.get("inventory", productId), id: productId } as InventoryProduct;
    return places.reduce((left, { units, ...shelf }) => {
      const filled = fillSales(account, rows, { product, ...shelf }, units);
      changes.push(...filled.changes);
      return filled.units > 0 ? leaveOut(left, shelf, filled.units) : left;
    }, delta);
  });
  if (changes.length > 0) {
    const collections = ["inventory", "sales", "orders", "layaways"] as const;
    tellDevices(account, place.storeId, collections, { now: draft.now, reason: "lacking-sales" });
  }
  return { rest, changes };
}

/** Returns the goods that a buyer's order has held. */
export function returnHeldStock(draft: Draft, place: StorePlace, order: PlainRecord): void {
  const { ownerUid, storeId } = place;
  const shelf = { account: new PlainDocuments(draft, accountDataPath(ownerUid)), storeId, now: draft.now };
  const returned = planReturn(shelf, readRecords(order, "items"));
  moveStock(shelf, fillLackingSales(draft, place, { order, returned }).rest);
}

function listLackingSales(draft: Draft, productKey: string, sinceMs: number): LackingSale[] {
  return draft
    .find<LackingSale>(LACKING_SALES_TABLE, { productKey })
    .map(([, row]) => row)
    .filter(({ notedAt }) => Date.parse(notedAt) > sinceMs)
    .sort((one, other) => one.notedAt.localeCompare(other.notedAt) || one.id.localeCompare(other.id));
}

/** A variant or a component; neither for a product that counts its units as a whole. */
interface ShelfPlace {
  variantId?: string;
  componentId?: string;
}

function listReturnedPlaces(delta: Partial<InventoryDelta>): (ShelfPlace & { units: number })[] {
  const { stockDelta = 0, variantDeltas = [], componentItemDeltas = [] } = delta;
  const parts = [
    ...variantDeltas.map(({ variantId, delta: units }) => ({ variantId, units })),
    ...componentItemDeltas.map(({ componentId, delta: units }) => ({ componentId, units })),
  ];
  return (parts.length > 0 ? parts : [{ units: stockDelta }]).filter(({ units }) => units > 0);
}

/** Takes the units off the sales' notes, the oldest first, and returns how many found a sale. */
function fillSales(
  account: PlainDocuments,
  rows: readonly LackingSale[],
  shelf: ShelfPlace & { product: InventoryProduct },
  units: number,
): { units: number; changes: RecordChange[] } {
  const lacking = rows.flatMap(({ collection, id }) => {
    const record = account.get(collection, id);
    return record ? [{ collection, record: { ...record, id } }] : [];
  });
  // An order can outlast its sale until somebody stops the parcel. Nothing comes back with it then.
  const voided = lacking.filter(({ record }) => isVoid(record));
  const sales = lacking.filter((one) => !voided.some((other) => one === other || arePartners(one, other)));
  const changes = new Map<object, RecordChange>();
  let left = units;
  for (const { collection, record } of sales) {
    if (changes.has(record)) continue;
    const filled = roundStock(left - fillLines(record, shelf, left).left);
    if (filled === 0) continue;
    left = roundStock(left - filled);
    // A sale and its order have the same lines, and lack the same units.
    for (const other of sales) {
      if (other.record !== record && !arePartners({ collection, record }, other)) continue;
      const { collection: collectionName, record: before } = other;
      const { items } = fillLines(before, shelf, filled);
      account.update(collectionName, before.id, { items, updatedAt: account.now });
      changes.set(before, { collectionName, id: before.id, before, after: account.get(collectionName, before.id) });
    }
  }
  return { units: roundStock(units - left), changes: [...changes.values()] };
}

interface StoredSale {
  collection: SaleCollection;
  record: PlainRecord;
}

const arePartners = ({ collection, record }: StoredSale, other: StoredSale): boolean =>
  findPartners(readTransactionLinks({ sourceType: KINDS[collection], record }), KINDS[other.collection], [other.record])
    .length > 0;

function fillLines(
  record: PlainRecord,
  { product, variantId, componentId }: ShelfPlace & { product: InventoryProduct },
  units: number,
): { items: PlainRecord[]; left: number } {
  let left = units;
  const isFrom = (line: StockLine, lacked: MissingUnits) => {
    if (lacked.productId !== product.id || lacked.componentId !== componentId) return false;
    const { variant } = componentId ? {} : findLineSource(product, line);
    return (variant && getVariantKey(variant)) === variantId;
  };
  const items = readRecords(record, "items").map((line) => {
    const lacked = listUntakenStock([line]);
    if (!lacked.some((each) => isFrom(line, each))) return line;
    const rest = lacked.map((each) => {
      const filled = isFrom(line, each) ? Math.min(left, each.quantity) : 0;
      left = roundStock(left - filled);
      return { ...each, quantity: roundStock(each.quantity - filled) };
    });
    const { untakenStock: _, ...taken } = line;
    const untakenStock = rest.filter(({ quantity }) => quantity > 0);
    return untakenStock.length > 0 ? { ...taken, untakenStock } : taken;
  });
  return { items, left };
}

/** Leaves these units out of a return, with their codes and lots. */
function leaveOut(
  returned: Partial<InventoryDelta>,
  { variantId, componentId }: ShelfPlace,
  units: number,
): Partial<InventoryDelta> {
  const leave = <Part extends { delta: number }>(parts: readonly Part[] = [], isLeft = (_: Part) => true): Part[] => {
    let left = units;
    return parts.map((part) => {
      const taken = isLeft(part) ? Math.min(left, Math.max(0, part.delta)) : 0;
      left = roundStock(left - taken);
      return { ...part, delta: roundStock(part.delta - taken) };
    });
  };
  const isOfVariant = (part: { variantId: string }) => part.variantId === variantId;
  return {
    ...returned,
    stockDelta: roundStock((returned.stockDelta ?? 0) - units),
    variantDeltas: leave(returned.variantDeltas, isOfVariant),
    barcodeDeltas: leave(returned.barcodeDeltas),
    variantBarcodeDeltas: leave(returned.variantBarcodeDeltas, isOfVariant),
    componentItemDeltas: leave(returned.componentItemDeltas, (part) => part.componentId === componentId),
    stockLotDeltas: leave(returned.stockLotDeltas),
  };
}
