import { isDeepStrictEqual } from "node:util";
import { toText } from "../../src/core/rules/text";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { readMoveTime } from "../../src/inventory/counts/stockChanges";
import { holdsCredentials } from "../accessRules";
import { chargeBuyerOrder } from "../catalogCheckout/chargedOrders";
import { endVoidedTransfer } from "../catalogCheckout/storeDecisions";
import { noteStoreNetwork } from "../deviceAccess/storeNetworks";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import { REMOVE_FIELD } from "../fieldChanges";
import { readDocument } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText, requireRecords } from "../plainData";
import { accountDataPath, changeRefused, type PlainDocuments, storeAccessRefused } from "../plainDocuments";
import { inventoryEditor, listStockRights, movesStock } from "../profileRights";
import { applyStockDelta } from "../stock/stockDelta";
import { listStockEdits, nameWorker, noteStockEdit } from "../stock/stockHistory";
import { noteStockMovements } from "../stock/stockMovements";

export const inventoryFunctions: FunctionGroup = {
  /** Keeps the documents of one business operation and the stock that it moves: both, or neither. */
  inventoryCommitMutation(request, call) {
    const ownerUid = readText(request, "ownerUid");
    const store = call.openAccount(ownerUid);
    noteStoreNetwork(call, { ownerUid, storeId: readText(request, "storeId") });
    return call.once(ownerUid, readText(request, "idempotencyKey"), () => {
      const committedAt = call.now;
      const { buyerOrder } = request;
      const storeId = readText(request, "storeId");
      const place = { ownerUid, storeId };
      const writes = requireRecords(request, "writes").map(readWrite);
      if (isRecord(buyerOrder)) {
        if (!call.actsForStore(place)) throw storeAccessRefused();
        chargeBuyerOrder(call.rootDocuments, buyerOrder, { ...place, writes });
      }
      for (const write of writes) checkPrecondition(store, write);
      // A sale, an order or a purchase tells of its units itself.
      const isTold = writes.some(({ collectionName }) => movesStock(collectionName));
      for (const write of writes) {
        if (write.collectionName === "inventory" && !isTold) editProduct(store, write, call, ownerUid);
        else applyWrite(store, write);
      }
      const moved = new Map<string, InventoryProduct>();
      const rights = listStockRights(writes.map(({ collectionName }) => collectionName));
      // Who sells changes the stock of products that they may not edit, and who cancels an order ends its payment.
      const account = call.accountDocuments(ownerUid);
      for (const { collectionName, id } of writes) {
        if (collectionName === "orders") endVoidedTransfer({ root: call.rootDocuments, account }, ownerUid, id);
      }
      for (const { happenedAt, ...delta } of requireRecords(request, "inventoryDeltas")) {
        const id = readText(delta, "productId");
        const product = account.get("inventory", id);
        const owner = readText(product ?? {}, "storeId");
        if (!product || (storeId && owner && owner !== storeId)) throw missingProduct(delta);
        if (!call.actsForStore({ ownerUid, storeId: owner }, rights)) throw changeRefused();
        const movedAt = readMoveTime(toText(happenedAt) || readText(request, "happenedAt"), committedAt);
        const before = { ...product, id };
        const change = applyStockDelta(before, delta, committedAt, movedAt);
        account.update("inventory", id, change);
        if (!moved.has(id)) moved.set(id, before as unknown as InventoryProduct);
      }
      if (!isTold) noteMoved(call, request, moved);
      return { committedAt };
    });
  },

  /** Who changed a product's stock, cost or prices by hand: page by page, the newest first, for those who may do so too. */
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
    // Where the last one shown has expired meanwhile, so have all that are older.
    if (cursor && last < 0) return { entries: [], cursor: "" };
    const rest = edits.slice(last + 1);
    const entries = rest.slice(0, HISTORY_PAGE);
    return { entries, cursor: rest.length > HISTORY_PAGE ? (entries.at(-1)?.id ?? "") : "" };
  },
};

/** Nothing else tells of them: components that came in, or the units of a sale that went with its year. */
function noteMoved(call: FunctionCall, request: PlainRecord, moved: ReadonlyMap<string, InventoryProduct>): void {
  const [ownerUid, storeId] = [readText(request, "ownerUid"), readText(request, "storeId")];
  const isVoid = readText(request, "source") === "local-first-reversal";
  const account = call.accountDocuments(ownerUid);
  for (const [id, before] of moved) {
    const after = { ...account.get("inventory", id), id } as InventoryProduct;
    const place = { ownerUid, storeId: before.storeId || storeId };
    noteStockMovements(call.draft, place, {
      key: call.newId(),
      before,
      after,
      changeId: readText(request, "idempotencyKey"),
      happenedAt: readText(request, "happenedAt"),
      profileName: nameWorker(call.draft, call.requireCaller(), place, readText(request, "profileId")),
      ...(isVoid && { type: "sale_cancellation", reference: "Venta de un año cerrado" }),
    });
  }
}

const HISTORY_PAGE = 20;

interface DocumentWrite {
  collectionName: string;
  id: string;
  mode: "set" | "merge" | "update" | "delete";
  data: PlainRecord;
  /** What the document's fields must still hold. */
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

/** The application puts `{ __quorviFieldDelete: true }` where a field is to go. */
function readFieldRemovals(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(readFieldRemovals);
  if (!isRecord(value)) return value;
  if (value.__quorviFieldDelete === true) return REMOVE_FIELD;
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, readFieldRemovals(member)]));
}

/** An operation holds for the record that its device saw, not for one that changed since. */
function checkPrecondition(store: PlainDocuments, { collectionName, id, fieldEquals }: DocumentWrite): void {
  const expected = Object.entries(fieldEquals);
  if (expected.length === 0) return;
  const current = store.get(collectionName, id);
  if (current && expected.every(([name, value]) => isDeepStrictEqual(current[name], value))) return;
  const message = "Este registro cambió en otro dispositivo. Actualiza y vuelve a intentarlo.";
  throw new ServiceError("FAILED_PRECONDITION", message, { reason: "record-changed", collectionName, id });
}

function applyWrite(store: PlainDocuments, { collectionName, id, mode, data }: DocumentWrite): void {
  if (mode === "delete") store.delete(collectionName, id);
  else store[mode](collectionName, id, data);
}

/** A product that is written here is edited as much as one that the device writes by itself. */
function editProduct(store: PlainDocuments, write: DocumentWrite, { draft, caller }: FunctionCall, ownerUid: string) {
  const path = `${accountDataPath(ownerUid)}inventory/${write.id}`;
  const before = readDocument(draft, path);
  applyWrite(store, write);
  const after = readDocument(draft, path);
  if (after) noteStockEdit(draft, caller, { path, before, after });
}

function missingProduct(delta: PlainRecord): ServiceError {
  const message = "Un producto ya no existe en el inventario.";
  const details = { reason: "missing-product", productId: readText(delta, "productId") };
  return new ServiceError("FAILED_PRECONDITION", message, details);
}
