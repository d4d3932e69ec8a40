import { isDeepStrictEqual } from "node:util";
import { decodeFields } from "../../src/core/backend/documentValues";
import { isVoid } from "../../src/core/rules/orderState";
import { toText } from "../../src/core/rules/text";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { readMoveTime } from "../../src/inventory/counts/stockChanges";
import { describeHandMovements } from "../../src/inventory/movements/handMovements";
import { getOrderIdOfSale } from "../../src/sales/records/saleOrderLinks";
import { BUYER_ORDER_COLLECTION } from "../catalogCheckout/catalogOrders";
import { chargeBuyerOrder } from "../catalogCheckout/chargedOrders";
import { endVoidedTransfer } from "../catalogCheckout/storeDecisions";
import { takeOutVoidedSales } from "../closedTurns";
import { noteStoreNetwork } from "../deviceAccess/storeNetworks";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import { REMOVE_FIELD } from "../fieldChanges";
import { readDocument, type StoredDocument } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readRecords, readText, requireRecords } from "../plainData";
import { accountDataPath, changeRefused, type PlainDocuments, storeAccessRefused } from "../plainDocuments";
import { holdsCredentials } from "../rights/documentAccess";
import { findDocumentPlace } from "../rights/guardedRecord";
import { inventoryEditor } from "../rights/profileRights";
import { isChanged, listChangedFields } from "../rights/recordChange";
import { listStockRights, movesStock } from "../rights/recordRights";
import { listBrought } from "../stock/broughtGoods";
import { fillLackingSales, isStillInStore, noteLackingSales } from "../stock/lackingSales";
import { applyStockDelta } from "../stock/stockDelta";
import { listStockEdits, nameWorker, noteStockEdit } from "../stock/stockHistory";
import { noteStockMovements } from "../stock/stockMovements";
import { listUntoldMoves, type ProductMove, type RecordChange } from "../stock/untoldMoves";

export const inventoryFunctions: FunctionGroup = {
  /** Saves the documents of one business operation together with the stock that it moves: both, or neither. */
  inventoryCommitMutation(request, call) {
    const ownerUid = readText(request, "ownerUid");
    const store = call.openAccount(ownerUid);
    noteStoreNetwork(call, { ownerUid, storeId: readText(request, "storeId") });
    const key = readText(request, "idempotencyKey");
    const writes = requireRecords(request, "writes").map(readWrite);
    const commit = () => {
      const { buyerOrder } = request;
      const storeId = readText(request, "storeId");
      const place = { ownerUid, storeId };
      if (isRecord(buyerOrder)) {
        if (!call.actsForStore(place)) throw storeAccessRefused();
        chargeBuyerOrder(call.rootDocuments, buyerOrder, { ...place, writes });
      }
      for (const write of writes) checkPrecondition(store, write);
      const changes = writeRecords(store, writes, call, ownerUid);
      // Cancelling an order also ends its payment.
      for (const { collectionName, id } of writes) {
        if (collectionName === "orders") endVoidedTransfer(call.draft, ownerUid, id);
      }
      noteLackingSales(call.draft, ownerUid, changes);
      const { rest: deltas, changes: filledSales } = returnToSales(request, call, changes);
      const moves = moveUnits({ ...request, inventoryDeltas: deltas }, call, findRecordTime(call, ownerUid, changes));
      requireStockRights(call, ownerUid, changes, moves);
      takeOutVoidedSales(call.accountDocuments(ownerUid), changes);
      noteMoves(request, call, [...changes, ...filledSales], moves);
      return { committedAt: call.now, movedStock: moves.length > 0 };
    };
    return call.once(ownerUid, key, commit, (answer) => isDone(store, request, writes, answer));
  },

  /**
   * Lists who changed a product's stock, cost or prices by hand, page by page, newest first. Only people who may make
   * such changes can read the list.
   */
  inventoryStockAuditList(request, call) {
    const [ownerUid, storeId, productId] = ["ownerUid", "storeId", "productId"].map((name) => readText(request, name));
    if (!ownerUid || !storeId || !productId) {
      throw new ServiceError("INVALID_ARGUMENT", "Falta el producto del que se pide el historial.");
    }
    const product = call.accountDocuments(ownerUid).get("inventory", productId);
    const isOfStore = !product || readText(product, "storeId") === storeId;
    if (!isOfStore || !call.actsForStore({ ownerUid, storeId }, [inventoryEditor])) throw storeAccessRefused();
    const edits = product ? listStockEdits(call.draft, ownerUid, productId) : [];
    const cursor = readText(request, "cursor");
    const last = edits.findIndex(({ id }) => id === cursor);
    // The last entry that was shown has expired meanwhile, and so have all older ones.
    if (cursor && last < 0) return { entries: [], cursor: "" };
    const rest = edits.slice(last + 1);
    const entries = rest.slice(0, HISTORY_PAGE);
    return { entries, cursor: rest.length > HISTORY_PAGE ? (entries.at(-1)?.id ?? "") : "" };
  },
};

/**
 * Returns whether the operation with this key was really done. Nearly every key is named after its record, so anybody
 * in the store could have used it up for something else. That is why the record itself is checked. The lists in the
 * request can't be compared, since a retry, or another device that voids the same sale, may send other ones.
 */
function isDone(
  store: PlainDocuments,
  request: PlainRecord,
  writes: readonly DocumentWrite[],
  { movedStock }: PlainRecord,
): boolean {
  const parts = readText(request, "idempotencyKey").split(":");
  const named = writes.filter(({ id }) => parts.some((part) => part === id || part === `sale-${id}`));
  const subject = named.find(({ collectionName }) => movesStock(collectionName)) ?? named[0];
  if (!subject) return movedStock !== false || requireRecords(request, "inventoryDeltas").length === 0;
  const { collectionName, id, mode, data } = subject;
  const current = store.get(collectionName, id);
  if (!current || mode === "delete") return !current;
  if (mode !== "set" && movesStock(collectionName) && isVoid(data)) return isVoid(current);
  // The record no longer has the values that its device had read, so it was written.
  return !isAsExpected(current, subject);
}

/**
 * Writes the records and returns those that are different afterwards: a write that changes nothing doesn't explain why
 * stock moved.
 */
function writeRecords(
  store: PlainDocuments,
  writes: readonly DocumentWrite[],
  call: FunctionCall,
  ownerUid: string,
): RecordChange[] {
  const changes: RecordChange[] = [];
  const products: ProductWrite[] = [];
  for (const write of writes) {
    const { collectionName, id } = write;
    if (collectionName === "inventory") {
      products.push(writeProduct(store, write, call, ownerUid));
      continue;
    }
    const before = store.get(collectionName, id);
    applyWrite(store, write);
    const after = store.get(collectionName, id);
    if (isChanged(before, after)) changes.push({ collectionName, id, before, after });
  }
  for (const product of products) if (!isBought(product.id, changes)) editProduct(product, call);
  return changes;
}

/** Returns whether the operation records a purchase of the product, which itself tells of its units and their cost. */
const isBought = (productId: string, changes: readonly RecordChange[]) =>
  changes.some(
    ({ collectionName, after = {} }) =>
      collectionName === "supplier_purchases" &&
      readRecords(after, "items").some((line) => readText(line, "productId") === productId),
  );

/** Goods that an order gives back before they have left the store may have been sold meanwhile. */
function returnToSales(request: PlainRecord, call: FunctionCall, changes: readonly RecordChange[]) {
  const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
  const deltas = requireRecords(request, "inventoryDeltas");
  const order = findHeldOrder(request, call, changes);
  if (!order || !isStillInStore(order)) return { rest: deltas, changes: [] };
  // Deltas with a time of their own only date what has come back before.
  const [returned, dated] = [deltas.filter((delta) => !delta.happenedAt), deltas.filter((delta) => delta.happenedAt)];
  const filled = fillLackingSales(call.draft, place, { order, returned });
  return { ...filled, rest: [...filled.rest, ...dated] };
}

/**
 * Finds the order that has held the returned goods: a buyer's, of which the till sells less, or one that is changed. It
 * can also belong to a sale that is void, and go on itself because somebody has to stop its parcel.
 */
function findHeldOrder(
  request: PlainRecord,
  call: FunctionCall,
  changes: readonly RecordChange[],
): PlainRecord | undefined {
  const { buyerOrder } = request;
  if (isRecord(buyerOrder)) return call.rootDocuments.get(BUYER_ORDER_COLLECTION, readText(buyerOrder, "id"));
  const changed = (name: string) => changes.find(({ collectionName }) => collectionName === name);
  const [order, sale] = [changed("orders"), changed("sales")];
  if (order || !sale?.before) return order?.before;
  const orderId = getOrderIdOfSale({ ...sale.before, id: sale.id });
  return call.accountDocuments(readText(request, "ownerUid")).get("orders", orderId);
}

/** Returns when the cloud heard of the sale, the order or whatever else the operation changes. Empty for a new one. */
function findRecordTime({ draft }: FunctionCall, ownerUid: string, changes: readonly RecordChange[]): string {
  const times = changes.map(({ collectionName, id, before }) =>
    before ? (readDocument(draft, `${accountDataPath(ownerUid)}${collectionName}/${id}`)?.createTime ?? "") : "",
  );
  return times.sort().at(-1) ?? "";
}

/**
 * Moves stock. People who sell may change the stock of products that they can't edit. Returns each product that moved,
 * as it was before and after all movements.
 */
function moveUnits(request: PlainRecord, call: FunctionCall, recordedAt: string): ProductMove[] {
  const [ownerUid, storeId] = [readText(request, "ownerUid"), readText(request, "storeId")];
  const account = call.accountDocuments(ownerUid);
  const moved = new Map<string, InventoryProduct>();
  const deltas = requireRecords(request, "inventoryDeltas");
  // Reads all products first: a server that has just started then fetches them together, instead of one after the
  // other.
  for (const delta of deltas) account.get("inventory", readText(delta, "productId"));
  for (const { happenedAt, ...delta } of deltas) {
    const id = readText(delta, "productId");
    const product = account.get("inventory", id);
    const owner = readText(product ?? {}, "storeId");
    if (!product || (storeId && owner && owner !== storeId)) throw missingProduct(delta);
    if (!call.actsForStore({ ownerUid, storeId: owner })) throw changeRefused();
    // Whoever dates goods one by one can move them from the shelf into what a count has found missing.
    const ownTime = call.actsForStore({ ownerUid, storeId: owner }, [inventoryEditor]) ? toText(happenedAt) : "";
    const movedAt = readMoveTime(ownTime || readText(request, "happenedAt"), call.now);
    const before = { ...product, id };
    account.update("inventory", id, applyStockDelta(before, delta, call.now, movedAt, recordedAt));
    if (!moved.has(id)) moved.set(id, before as unknown as InventoryProduct);
  }
  return [...moved].map(([id, before]) => {
    return { before, after: { ...account.get("inventory", id), id } as InventoryProduct };
  });
}

function requireStockRights(
  call: FunctionCall,
  ownerUid: string,
  changes: readonly RecordChange[],
  moves: readonly ProductMove[],
): void {
  const changed = changes.map(({ collectionName }) => collectionName);
  for (const { before, after } of moves) {
    // Compares variants and components one by one, since an old record's total can differ from their sum.
    const isReturned = describeHandMovements(before, after).every(({ difference }) => difference >= 0);
    const place = { ownerUid, storeId: before.storeId ?? "" };
    if (!call.actsForStore(place, listStockRights(changed, isReturned))) throw changeRefused();
  }
}

/**
 * Records the movements that no sale, order or purchase explains: components that came in, the units of a sale that was
 * deleted with its year, or whatever else somebody moved. Goods that are said to be back, and aren't, have left, too.
 */
function noteMoves(
  request: PlainRecord,
  call: FunctionCall,
  changes: readonly RecordChange[],
  moves: readonly ProductMove[],
): void {
  const [ownerUid, storeId] = [readText(request, "ownerUid"), readText(request, "storeId")];
  const sold = changes.filter(({ collectionName }) => movesStock(collectionName));
  const isVoidOfClosedYear = sold.length === 0 && readText(request, "source") === "local-first-reversal";
  const shelf = { account: call.accountDocuments(ownerUid), storeId };
  for (const { before, after } of sold.length === 0 ? moves : listUntoldMoves(shelf, sold, moves)) {
    const place = { ownerUid, storeId: before.storeId || storeId };
    noteStockMovements(call.draft, place, {
      key: call.newId(),
      before,
      after,
      changeId: readText(request, "idempotencyKey"),
      happenedAt: readText(request, "happenedAt"),
      profileName: nameWorker(call.draft, call.requireCaller(), place, readText(request, "profileId")),
      ...(isVoidOfClosedYear && { type: "sale_cancellation", reference: "Venta de un año cerrado" }),
    });
  }
}

const HISTORY_PAGE = 20;

interface DocumentWrite {
  collectionName: string;
  id: string;
  mode: "set" | "merge" | "update" | "delete";
  data: PlainRecord;
  /** The values that the document's fields must still have. Null stands for a field that is missing. */
  fieldEquals: PlainRecord;
}

function readWrite({ collectionName, id, mode, merge, data, precondition }: PlainRecord): DocumentWrite {
  const record = mode === "delete" ? {} : readFieldRemovals(data);
  const fieldEquals = precondition ? (precondition as PlainRecord).fieldEquals : {};
  const isWrite = mode === "set" || mode === "update" || mode === "delete";
  if (
    typeof collectionName !== "string" ||
    typeof id !== "string" ||
    !isWrite ||
    !isRecord(record) ||
    !isRecord(fieldEquals)
  ) {
    throw new ServiceError("INVALID_ARGUMENT", "La operación trae un registro que no se puede guardar.");
  }
  if (holdsCredentials(collectionName)) {
    throw new ServiceError("PERMISSION_DENIED", "Una operación del inventario no cambia usuarios ni perfiles.");
  }
  return { collectionName, id, mode: mode === "set" && merge === true ? "merge" : mode, data: record, fieldEquals };
}

/** Replaces `{ __quorviFieldDelete: true }`, by which the application marks a field that is to be removed. */
function readFieldRemovals(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(readFieldRemovals);
  if (!isRecord(value)) return value;
  if (value.__quorviFieldDelete === true) return REMOVE_FIELD;
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, readFieldRemovals(member)]));
}

/** Refuses a write to a record that has changed since its device read it. */
function checkPrecondition(store: PlainDocuments, write: DocumentWrite): void {
  const { collectionName, id, fieldEquals } = write;
  if (Object.keys(fieldEquals).length === 0) return;
  const current = store.get(collectionName, id);
  if (current && isAsExpected(current, write)) return;
  const message = "Este registro cambió en otro dispositivo. Actualiza y vuelve a intentarlo.";
  throw new ServiceError("FAILED_PRECONDITION", message, { reason: "record-changed", collectionName, id });
}

/** Returns whether the record still has the values that the write expects. False for a write that expects nothing. */
function isAsExpected(current: PlainRecord, { fieldEquals }: DocumentWrite): boolean {
  const expected = Object.entries(fieldEquals);
  return expected.length > 0 && expected.every(([name, value]) => isDeepStrictEqual(current[name] ?? null, value));
}

function applyWrite(store: PlainDocuments, { collectionName, id, mode, data }: DocumentWrite): void {
  if (mode === "delete") store.delete(collectionName, id);
  else store[mode](collectionName, id, data);
}

interface ProductWrite {
  id: string;
  path: string;
  before: StoredDocument | undefined;
  after: StoredDocument | undefined;
}

function writeProduct(
  store: PlainDocuments,
  write: DocumentWrite,
  { draft }: FunctionCall,
  ownerUid: string,
): ProductWrite {
  const { id } = write;
  const path = `${accountDataPath(ownerUid)}inventory/${id}`;
  const before = readDocument(draft, path);
  applyWrite(store, write);
  return { id, path, before, after: readDocument(draft, path) };
}

/**
 * Records the edit, as when the device writes the product by itself. What a product costs, and the lots that it came in,
 * are then for those who may edit it.
 */
function editProduct({ path, before, after }: ProductWrite, call: FunctionCall): void {
  if (!after) return;
  const [old, edited] = [decodeFields(before?.fields), decodeFields(after.fields)];
  const isPriced = listBrought(old, edited, listChangedFields(old, edited)).length > 0;
  const place = findDocumentPlace(call.draft, path, after);
  if (isPriced && !call.actsForStore(place, [inventoryEditor])) throw changeRefused();
  noteStockEdit(call.draft, call.caller, { path, before, after });
}

function missingProduct(delta: PlainRecord): ServiceError {
  const message = "Un producto ya no existe en el inventario.";
  const details = { reason: "missing-product", productId: readText(delta, "productId") };
  return new ServiceError("FAILED_PRECONDITION", message, details);
}
