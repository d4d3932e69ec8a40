import { type DocumentData, doc } from "firebase/firestore";
import { ownerCollection, ownerDoc } from "../../core/backend/accountPaths";
import { getBackendErrorReason } from "../../core/backend/cloudErrors";
import { trackLocalSummaryUpdate } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { isValidDocumentId } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { beginOperationTransaction } from "../../inventory/stock/operationTransaction";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import { confirmRecords, markRecordsRefused, prepareCloudRecord } from "../../local-first/sync/recordOutcome";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { hasEnvios99GuideCreated } from "../../shipping/guides/envios99Guide";
import { isOrderCancelled } from "../records/orderStatus";
import type { SaleRecord } from "../records/saleRecords";
import { buildInventoryDeltas, type InventoryDelta } from "../stock/inventoryDeltas";
import type { InventoryPlanEntry } from "../stock/inventoryPlan";
import { CloudCopies } from "./cloudCopies";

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
  if (!result) return refuseVoid("manual_review");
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

/**
 * The documents, the stock and the note of who did it: all of it, or nothing. Undefined when the stock has no place to go
 * back to, such as a variant that is gone: a person says where the units are.
 */
async function voidInCloud(
  operation: OutboxOperation,
  session: SyncSession,
  voided: [VoidedPart, ...VoidedPart[]],
  cloud: CloudCopies,
): Promise<{ inventoryDeltaCount: number } | undefined> {
  const { ownerUid } = session;
  const { storeId, clientMutationId, idempotencyKey } = operation;
  const { inventoryPlan, audit } = operation.payload as unknown as ReversalOperationPayload;
  const inventoryDeltas = await findStockToReturn(inventoryPlan, cloud);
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
  try {
    await transaction.commit();
    return { inventoryDeltaCount: inventoryDeltas.length };
  } catch (error) {
    if (getBackendErrorReason(error) === "product-changed") return undefined;
    throw error;
  }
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
