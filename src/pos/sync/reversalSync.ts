import { type DocumentData, doc } from "firebase/firestore";
import { ownerCollection, ownerDoc } from "../../core/backend/accountPaths";
import { getBackendErrorReason } from "../../core/backend/cloudErrors";
import { trackLocalSummaryUpdate } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { isValidDocumentId } from "../../core/rules/cloudValues";
import { asArray, firstText } from "../../core/rules/text";
import { beginOperationTransaction } from "../../inventory/stock/operationTransaction";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import { confirmRecords, markRecordsRefused, prepareCloudRecord } from "../../local-first/sync/recordOutcome";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { hasEnvios99GuideCreated } from "../../shipping/guides/envios99Guide";
import { isOrderCancelled } from "../records/orderStatus";
import type { SaleItem } from "../records/saleItems";
import type { SaleRecord } from "../records/saleRecords";
import { buildInventoryDeltas, type InventoryDelta } from "../stock/inventoryDeltas";
import { findProductById } from "../stock/inventoryIndex";
import { type InventoryPlanEntry, planStock } from "../stock/inventoryPlan";
import { listUntakenStock, type MissingUnits } from "../stock/missingUnits";
import { CloudCopies } from "./cloudCopies";
import { readCloudProducts } from "./cloudStock";
import { keepStockNote } from "./stockNotes";

type VoidedRecord = Pick<SaleRecord, "id" | "storeId" | "localFirst">;

/** What a device did to void a sale or an order, for the cloud to repeat. */
interface ReversalOperationPayload {
  entityType: string;
  entityId: string;
  /** As the device shows it since. */
  canceledRecord: VoidedRecord;
  /** The fields that void it. */
  canceledPatch: object;
  /** Gives the stock back. */
  inventoryPlan: InventoryPlanEntry[];
  /** An order goes together with the sale that it became. */
  related?: { relatedSale?: VoidedRecord | null; relatedSalePatch?: object | null };
  /** Who voided it, and why. */
  audit: object;
}

const COLLECTIONS = new Map<string, "sales" | "orders">([
  ["sale", "sales"],
  ["order", "orders"],
]);

/** The device marks a void that waits. */
const SETTLED = { offlineReversalPending: false };

/**
 * Voids a sale or an order in the cloud as the device did, and gives its stock back, once. One that is void there already,
 * because another device was first or an answer was lost, is only noted.
 */
const syncOfflineReversal: OutboxHandler = async (operation, session) => {
  const payload = operation.payload as unknown as ReversalOperationPayload;
  const entityType = firstText(payload.entityType, operation.entityType);
  const entityId = firstText(payload.entityId, operation.entityId);
  const ids = { entityType, entityId };
  const collection = COLLECTIONS.get(entityType);
  if (!collection || !isValidDocumentId(entityId)) return refuse("offline-reversal-unsupported-entity", ids);
  await requireEarlierChanges(operation);

  const record = { ...payload.canceledRecord, id: entityId };
  const refuseVoid = async (reason: string) => {
    const cloudFields = { offlineReversalPending: true, offlineReversalConflict: reason };
    await markRecordsRefused(session, operation, [{ collection, record, cloudFields }], { reason });
    countReversal(operation, "reversal-conflict");
    return refuse(reason, ids);
  };
  const cloud = new CloudCopies(session.ownerUid);
  const cloudRecord = await cloud.get(collection, entityId);
  if (!cloudRecord) return refuseVoid("remote-missing");
  if (hasEnvios99GuideCreated(cloudRecord)) return refuseVoid("remote-guide-manual-review");

  const voided = listVoided(payload, { collection, record });
  const isVoidAlready = isVoid(cloudRecord);
  const result = isVoidAlready ? { deduplicated: true } : await voidInCloud(operation, session, voided, cloud);
  const outcomes = voided.map(async ({ patch, ...place }) => {
    const changes = isVoidAlready ? SETTLED : { ...patch, updatedAt: new Date().toISOString() };
    return { ...place, cloudFields: { ...(await cloud.get(place.collection, place.record.id)), ...changes } };
  });
  await confirmRecords(session, operation, await Promise.all(outcomes));
  session.noteCloudChange(["inventory", ...voided.map((part) => part.collection)], "outbox-reversal");
  countReversal(operation, "reversal-synced");
  return { summary: { ...ids, ...result } };
};

export const reversalOutboxHandlers: OutboxHandlers = {
  "sale:cancel": syncOfflineReversal,
  "order:cancel": syncOfflineReversal,
};

interface VoidedPart {
  collection: "sales" | "orders";
  record: VoidedRecord;
  patch: object;
}

/** What is void afterwards: the record itself first. */
function listVoided(
  { canceledPatch, related }: ReversalOperationPayload,
  voided: Pick<VoidedPart, "collection" | "record">,
): [VoidedPart, ...VoidedPart[]] {
  const first: VoidedPart = { ...voided, patch: { ...canceledPatch, ...SETTLED } };
  const { relatedSale, relatedSalePatch } = related ?? {};
  if (voided.collection === "sales" || !relatedSale?.id || !relatedSalePatch) return [first];
  return [first, { collection: "sales", record: relatedSale, patch: { ...relatedSalePatch, ...SETTLED } }];
}

function isVoid({ status, orderStatus, paymentStatus }: DocumentData): boolean {
  return isOrderCancelled({ status: firstText(status, orderStatus, paymentStatus) });
}

interface VoidResult {
  inventoryDeltaCount: number;
  /** Has no place to go back to, such as a variant that is gone: a person says where the units are. */
  unreturnedStock?: MissingUnits[];
}

async function voidInCloud(
  operation: OutboxOperation,
  session: SyncSession,
  voided: [VoidedPart, ...VoidedPart[]],
  cloud: CloudCopies,
): Promise<VoidResult> {
  const { inventoryPlan } = operation.payload as unknown as ReversalOperationPayload;
  const [{ collection, record }] = voided;
  const sold = asArray((await cloud.get(collection, record.id))?.items) as SaleItem[];
  const returnStock = (deltas: InventoryDelta[]) => commitVoid(operation, session, voided, cloud, deltas);
  // The device may have voided it before it knew that the sale had taken less.
  if (listUntakenStock(sold).length === 0) {
    try {
      return await returnStock(await findStockToReturn(inventoryPlan, cloud));
    } catch (error) {
      if (getBackendErrorReason(error) !== "product-changed") throw error;
    }
  }
  const activeInventory = await readCloudProducts(session, sold, operation.storeId, cloud);
  const returned = planStock({ itemsToRestore: sold, activeInventory });
  const result = await returnStock(buildInventoryDeltas(returned.inventoryPlan));
  const missing = [...returned.missingUnits.values()].flat();
  const unreturnedStock = missing.filter(({ productId }) => findProductById(activeInventory, productId));
  if (unreturnedStock.length === 0) return result;
  await keepStockNote({ operation, unreturnedStock });
  return { ...result, unreturnedStock };
}

/** The documents, the stock and the note of who did it: all of it, or nothing. */
async function commitVoid(
  operation: OutboxOperation,
  session: SyncSession,
  voided: readonly VoidedPart[],
  cloud: CloudCopies,
  inventoryDeltas: InventoryDelta[],
): Promise<VoidResult> {
  const { ownerUid } = session;
  const { storeId, clientMutationId, idempotencyKey } = operation;
  const { inventoryPlan, audit } = operation.payload as unknown as ReversalOperationPayload;
  const transaction = beginOperationTransaction(operation, session, "local-first-reversal");
  for (const { collection, record, patch } of voided) {
    const cloudRecord = await cloud.get(collection, record.id);
    if (!cloudRecord) continue;
    const { localFirst } = record;
    // Whoever voids it in between has given the stock back. A sale has no status until then.
    const { status, updatedAt } = cloudRecord;
    const precondition = { fieldEquals: { status, updatedAt } };
    const reference = ownerDoc(ownerUid, collection, record.id);
    transaction.update(reference, prepareCloudRecord(operation, { ...patch, localFirst }), { precondition });
  }
  transaction.set(doc(ownerCollection(ownerUid, "authorization_logs")), {
    ...audit,
    storeId,
    status: "completed",
    syncedFromOutbox: true,
    clientMutationId,
    idempotencyKey,
    inventoryRollbackPlan: inventoryPlan,
    date: new Date().toISOString(),
  });
  transaction.setInventoryDeltas(inventoryDeltas);
  await transaction.commit();
  return { inventoryDeltaCount: inventoryDeltas.length };
}

/** A product that was deleted since takes nothing back, and keeps nobody from voiding what it was sold in. */
async function findStockToReturn(
  inventoryPlan: readonly InventoryPlanEntry[],
  cloud: CloudCopies,
): Promise<InventoryDelta[]> {
  const products = await Promise.all(inventoryPlan.map(({ productId }) => cloud.get("inventory", productId)));
  return buildInventoryDeltas(inventoryPlan.filter((_, position) => products[position]));
}

function countReversal({ storeId, entityType }: OutboxOperation, outcome: string): void {
  trackLocalSummaryUpdate({ storeId, module: entityType, operation: outcome, count: 1 });
}
