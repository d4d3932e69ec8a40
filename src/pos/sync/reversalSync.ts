import { trackLocalSummaryUpdate } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { isValidDocumentId } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import { confirmRecords, markRecordsRefused } from "../../local-first/sync/recordOutcome";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { hasEnvios99GuideCreated } from "../../shipping/guides/envios99Guide";
import { isVoid } from "../records/orderStatus";
import type { InventoryPlanEntry } from "../stock/inventoryPlan";
import { CloudCopies } from "./cloudCopies";
import { type CloudVoid, listReopenedCredit, type VoidPart, type VoidResult, voidInCloud } from "./cloudVoid";
import { DELETED_MEANWHILE, VOIDED_COLLECTIONS } from "./deletedMeanwhile";

type VoidedRecord = VoidPart["record"];

/** What a device did to void a sale or an order, for the cloud to repeat. */
export interface ReversalOperationPayload {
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
  const collection = VOIDED_COLLECTIONS.get(entityType);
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
  if (!cloudRecord) return refuseVoid(DELETED_MEANWHILE);
  if (hasEnvios99GuideCreated(cloudRecord)) return refuseVoid("remote-guide-manual-review");

  const isVoidAlready = isVoid(cloudRecord);
  const parts = listVoided(payload, { collection, record });
  if (!isVoidAlready && collection === "sales") parts.push(...(await listReopenedCredit(entityId, cloud)));
  const result = isVoidAlready ? { deduplicated: true } : await repeatVoid(operation, session, parts, cloud);
  const outcomes = parts.map(async ({ patch, ...place }) => {
    const changes = isVoidAlready ? SETTLED : { ...patch, updatedAt: new Date().toISOString() };
    return { ...place, cloudFields: { ...(await cloud.get(place.collection, place.record.id)), ...changes } };
  });
  await confirmRecords(session, operation, await Promise.all(outcomes));
  session.noteCloudChange(["inventory", "authorizations", ...parts.map((part) => part.collection)], "outbox-reversal");
  countReversal(operation, "reversal-synced");
  return { summary: { ...ids, ...result } };
};

export const reversalOutboxHandlers: OutboxHandlers = {
  "sale:cancel": syncOfflineReversal,
  "order:cancel": syncOfflineReversal,
};

/** What is void afterwards: the record itself first. */
function listVoided(
  { canceledPatch, related }: ReversalOperationPayload,
  voided: Pick<VoidPart, "collection" | "record">,
): [VoidPart, ...VoidPart[]] {
  const first: VoidPart = { ...voided, patch: { ...canceledPatch, ...SETTLED } };
  const { relatedSale, relatedSalePatch } = related ?? {};
  if (voided.collection === "sales" || !relatedSale?.id || !relatedSalePatch) return [first];
  return [first, { collection: "sales", record: relatedSale, patch: { ...relatedSalePatch, ...SETTLED } }];
}

function repeatVoid(
  operation: OutboxOperation,
  session: SyncSession,
  parts: CloudVoid["parts"],
  cloud: CloudCopies,
): Promise<VoidResult> {
  const { clientMutationId, idempotencyKey } = operation;
  const { inventoryPlan, ...payload } = operation.payload as unknown as ReversalOperationPayload;
  const audit = { ...payload.audit, syncedFromOutbox: true, clientMutationId, idempotencyKey };
  return voidInCloud(operation, session, { parts, inventoryPlan, audit, source: "local-first-reversal" }, cloud);
}

function countReversal({ storeId, entityType }: OutboxOperation, outcome: string): void {
  trackLocalSummaryUpdate({ storeId, module: entityType, operation: outcome, count: 1 });
}
