import { getDocFromServer } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getBackendErrorDetails } from "../../core/backend/cloudErrors";
import { getLocalStoreNameForCollection } from "../../core/backend/collectionSettings";
import { hasSameContent } from "../../core/rules/fingerprint";
import { isVoid } from "../../core/rules/orderState";
import { buildCheckedInventoryDeltas, type InventoryDelta } from "../../goods/stock/inventoryDeltas";
import type { InventoryPlanEntry } from "../../goods/stock/inventoryPlan";
import type { StockLine } from "../../goods/stock/lineMatching";
import { isManualCartItem } from "../../goods/stock/manualLines";
import { listUntakenStock, type MissingUnits, type StoredLine } from "../../goods/stock/missingUnits";
import { beginOperationTransaction, getMoveTime } from "../../inventory/stock/operationTransaction";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { getCloudCopies } from "../../local-first/sync/cloudCopies";
import { normalizeLocalSyncModules } from "../../local-first/sync/moduleMarkers";
import { type OutboxHandlerResult, refuse } from "../../local-first/sync/outboxHandlerTable";
import {
  confirmOperation,
  markRecordsRefused,
  prepareCloudRecord,
  type RecordOutcome,
} from "../../local-first/sync/recordOutcome";
import type { SyncSession } from "../../local-first/sync/syncSession";
import type { SaleItem } from "../../sales/records/saleItems";
import type { SoldSource } from "../commit/inCloud/soldSources";
import { takeCloudStock } from "./cloudStock";
import { completeInCloud } from "./halfKnownSales";
import { isShortageRead } from "./shortSales";
import { keepStockNote } from "./stockNotes";
import { TransactionRefusal } from "./transactionRefusal";

/** A sale, an order or store credit on its way to the cloud. */
interface NewTransaction {
  source: "local-first-pos" | "local-first-layaway";
  /** Why the other devices are told. */
  reason: string;
  records: SentRecord[];
  deleted: SoldSource[];
  lines: readonly StockLine[];
  /** The device's own change of stock, for a sale that is sent without asking the cloud first. */
  storedPlan?: readonly InventoryPlanEntry[];
  /** Further work in the cloud, before the device counts it as sent. */
  afterwards?: () => Promise<void>;
  /** The ids for the result. */
  ids: object;
}

interface SentRecord extends RecordOutcome {
  record: RecordOutcome["record"] & { items?: readonly SaleItem[] };
  /** Adds to what may be there. All others are new: the cloud has every one of them, or none. */
  merge?: boolean;
}

/** What the cloud has, and how it got there. */
interface Arrival {
  records: (RecordOutcome & { cloudFields?: { items?: unknown } })[];
  /** The saved cart that it was made from was gone by then: another till has charged it too, or somebody deleted it. */
  isCartGone?: boolean;
  /** Somebody had put more into the saved cart by then: it stays. */
  isCartChanged?: boolean;
  summary: { deduplicated: true } | { inventoryDeltaCount: number };
}

/**
 * Brings a transaction to the cloud once: its records with the stock that it takes, or nothing. One that is there already,
 * since only the answer was lost, is just noted on the device. What it could take from nowhere is told to a person.
 */
export async function sendNewTransaction(
  operation: OutboxOperation,
  session: SyncSession,
  transaction: NewTransaction,
): Promise<OutboxHandlerResult> {
  const { records, deleted, ids, reason } = transaction;
  try {
    const arrival = await bringToCloud(operation, session, transaction);
    const collections = [...records, ...deleted].map(({ collection }) => collection);
    session.noteCloudChange(normalizeLocalSyncModules(["inventory", ...collections]), reason);
    await transaction.afterwards?.();
    const untakenStock = findUntakenStock(arrival);
    const unreadShortage = isShortageRead(operation, untakenStock) ? undefined : untakenStock;
    const { isCartGone, isCartChanged } = arrival;
    const needsPerson = unreadShortage || isCartGone || isCartChanged;
    if (needsPerson && !(await isVoidHere(records))) {
      await keepStockNote({ operation, untakenStock: unreadShortage, isCartGone, isCartChanged });
    }
    const summary = { ...ids, ...arrival.summary, ...(untakenStock && { untakenStock }) };
    return confirmOperation(session, operation, arrival.records, summary);
  } catch (error) {
    if (!(error instanceof TransactionRefusal)) throw error;
    const { code, message, conflicts, details } = error;
    await markRecordsRefused(session, operation, records, { reason: message, conflicts });
    return refuse(code, { ...ids, conflicts, ...details });
  }
}

/** Whether somebody has voided it since. Then the shelf and the drawer are as if it had never been. */
async function isVoidHere([first]: readonly SentRecord[]): Promise<boolean> {
  if (!first) return false;
  const { collection, record } = first;
  return isVoid((await getLocalDbRecord(getLocalStoreNameForCollection(collection), record.id)) ?? {});
}

/** A sale and its order have the same lines. */
function findUntakenStock({ records }: Arrival): MissingUnits[] | undefined {
  return records.map(({ cloudFields }) => listUntakenStock(cloudFields?.items)).find(({ length }) => length > 0);
}

async function bringToCloud(
  operation: OutboxOperation,
  session: SyncSession,
  transaction: NewTransaction,
): Promise<Arrival> {
  const { records, storedPlan } = transaction;
  // With a stored plan, the sale is sent without reading the cloud first, unless the cloud may already have it.
  const isNew = storedPlan && operation.status === "pending" && !operation.sendsMissingPart;
  const earlier = isNew ? undefined : await findEarlierArrival(operation, session, records);
  if (earlier) return earlier;
  try {
    return await sellOnce(operation, session, transaction);
  } catch (error) {
    if (!(error instanceof TransactionRefusal)) throw error;
    // Another window may have sent the same sale since the cloud was asked. Then the missing stock was taken by that.
    for (const { collection } of records) getCloudCopies(session).forget(collection);
    const meanwhile = await findEarlierArrival(operation, session, records);
    if (meanwhile) return meanwhile;
    throw error;
  }
}

async function findEarlierArrival(
  operation: OutboxOperation,
  session: SyncSession,
  records: readonly SentRecord[],
): Promise<Arrival | undefined> {
  const copies = getCloudCopies(session);
  const reading = records.map(async ({ collection, record, merge }) => {
    return { collection, record, merge, cloudFields: merge ? undefined : await copies.get(collection, record.id) };
  });
  const found = await Promise.all(reading);
  const created = found.filter(({ merge }) => !merge);
  if (created.every(({ cloudFields }) => !cloudFields)) return undefined;
  await completeInCloud(operation, session, created);
  return { records: found, summary: { deduplicated: true } };
}

/** Records a sale. Its money was taken, so it counts even if another till has charged or changed the same saved cart. */
async function sellOnce(
  operation: OutboxOperation,
  session: SyncSession,
  transaction: NewTransaction,
): Promise<Arrival> {
  try {
    return await takeStockAndSend(operation, session, transaction);
  } catch (error) {
    if (getBackendErrorDetails(error).collectionName !== "saved_carts") throw error;
    const isCartChanged = await isThere(session, transaction.deleted);
    const deleted = transaction.deleted
      .filter(({ collection, isBesideCart }) => !isCartChanged || (collection !== "saved_carts" && !isBesideCart))
      .map((source) => ({ ...source, isShared: false }));
    const arrival = await takeStockAndSend(operation, session, { ...transaction, deleted });
    return { ...arrival, isCartGone: !isCartChanged, isCartChanged };
  }
}

/** Returns whether the cloud still has the saved cart among these, in another state than the one that was sold. */
async function isThere({ ownerUid }: SyncSession, sources: readonly SoldSource[]): Promise<boolean> {
  const cart = sources.find(({ collection, state }) => collection === "saved_carts" && state);
  if (!cart) return false;
  return (await awaitCloudWrite(() => getDocFromServer(ownerDoc(ownerUid, cart.collection, cart.id)))).exists();
}

function takeStockAndSend(
  operation: OutboxOperation,
  session: SyncSession,
  { source, records, deleted, lines, storedPlan }: NewTransaction,
): Promise<Arrival> {
  const { clientMutationId, storeId } = operation;
  const { ownerUid } = session;
  const deltas = storedPlan && readStoredPlan(storedPlan);
  const sold = { lines, operation, soldAt: getMoveTime(operation), deltas };
  return takeCloudStock(session, sold, async ({ deltas, missingUnits, backorders }) => {
    const client = beginOperationTransaction(operation, session, source);
    const taken = lines.map((line): StoredLine => {
      const untakenStock = missingUnits.get(line);
      return { ...backorders.get(line), ...(untakenStock && { untakenStock }) };
    });
    const arriving = records.map(({ collection, record, merge }) => {
      const notes = noteTakenStock(record, taken);
      const document = { ...prepareCloudRecord(operation, { ...record, ...notes }), clientMutationId };
      client.set(ownerDoc(ownerUid, collection, record.id), document, { merge });
      return { collection, record, cloudFields: { ...notes, updatedAt: document.updatedAt } };
    });
    for (const { collection, id, isShared, state } of deleted) {
      const fieldEquals = { storeId, ...(state && { updatedAt: state }) };
      client.delete(ownerDoc(ownerUid, collection, id), isShared ? { precondition: { fieldEquals } } : {});
    }
    client.setInventoryDeltas(deltas);
    await client.commit();
    return { records: arriving, summary: { inventoryDeltaCount: deltas.length } };
  });
}

/**
 * What each line took is known now: other tills have sold from the same shelf. A record lists what was sold in the same order,
 * besides what was typed by hand. Empty where it took what the device has noted.
 */
function noteTakenStock(
  { items }: { items?: readonly SaleItem[] },
  taken: readonly StoredLine[],
): { items?: SaleItem[] } {
  if (!items) return {};
  const waiting = taken.values();
  const noteItem = (item: SaleItem): SaleItem => {
    const noted = { ...item, ...(!isManualCartItem(item) && waiting.next().value) };
    return hasSameContent(noted, item) ? item : noted;
  };
  const noted = items.map(noteItem);
  return noted.some((item, position) => item !== items[position]) ? { items: noted } : {};
}

/** Reads the stored plan. A damaged one is undefined, and worked out anew from what the cloud has. */
function readStoredPlan(storedPlan: readonly InventoryPlanEntry[]): InventoryDelta[] | undefined {
  const { ok, inventoryDeltas } = buildCheckedInventoryDeltas(storedPlan);
  return ok ? inventoryDeltas : undefined;
}
