import { trackLocalSummaryUpdate } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { type Fields, isValidDocumentId } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText, toText } from "../../core/rules/text";
import type { InventoryPlanEntry } from "../../goods/stock/inventoryPlan";
import type { StockLine } from "../../goods/stock/lineMatching";
import { writeLocalDb } from "../../local-first/localTransaction";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { CloudCopies } from "../../local-first/sync/cloudCopies";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import { confirmRecords, markRecordsRefused, type RecordOutcome } from "../../local-first/sync/recordOutcome";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { hasEnvios99GuideCreated } from "../../sales/parcel/envios99Guide";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { isRestaurantOrder } from "../../sales/records/restaurantOrder";
import { listItems } from "../../sales/voiding/madeToOrderGoods";
import { buildCancellationPlan } from "../../sales/voiding/voidPlan";
import { type CloudVoid, type VoidPart, type VoidResult, voidInCloud } from "./cloudVoid";
import { noteEarlierReturn, settleVoidOfDeleted } from "./deletedSales";
import { listPartnerChanges } from "./salePartners";
import { letVoidedSalePass } from "./shortSales";
import { DELETED_MEANWHILE, ORDER_OF_KITCHEN, SOLD_MEANWHILE } from "./voidRefusals";

type VoidedRecord = VoidPart["record"];

const VOIDED_COLLECTIONS = new Map<string, "sales" | "orders">([
  ["sale", "sales"],
  ["order", "orders"],
]);

/** The void of a sale or an order on a device, for the cloud to repeat. */
interface ReversalOperationPayload {
  entityType: string;
  entityId: string;
  /** The record as it was before. The first versions didn't note it. */
  originalRecord?: VoidedRecord;
  /** The record as the device has shown it since. */
  canceledRecord: VoidedRecord;
  /** The fields that void it. */
  canceledPatch: object;
  /** The stock that comes back. */
  inventoryPlan: InventoryPlanEntry[];
  /** True if nobody had begun with the order's work, and its supplies come back too. */
  areSuppliesUnused?: boolean;
  /** For an order, the sale that it became; for a sale, the order that ends with it. */
  related?: {
    relatedSale?: VoidedRecord | null;
    relatedSalePatch?: object | null;
    endedOrder?: VoidedRecord | null;
  };
  /** Who voided it, and why. */
  audit: object;
}

/** Ends the mark that a void has while it waits on its device. */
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
  // Other tills may have sold the same units while the sale was on its way.
  await writeLocalDb(["outbox"], (transaction) => letVoidedSalePass(transaction, payload.originalRecord ?? {}));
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
  if (!cloudRecord) return refuseVoid(await settleDeleted(operation, session, { collection, record }, cloud));
  // No profile may write it from here, so the change would wait for ever.
  if (collection === "orders" && isRestaurantOrder(cloudRecord)) return refuseVoid(ORDER_OF_KITCHEN);
  if (hasEnvios99GuideCreated(cloudRecord)) return refuseVoid("remote-guide-manual-review");

  const isVoidAlready = isVoid(cloudRecord);
  const sale = collection === "orders" ? await readSaleOfOrder(payload, cloudRecord, cloud) : undefined;
  const isSaleVoid = sale !== undefined && isVoid(sale);
  // Handed over and paid since: a person says what is true.
  const isSoldMeanwhile = sale !== undefined && sale.id !== payload.related?.relatedSale?.id;
  if (!isVoidAlready && isSoldMeanwhile && !isSaleVoid) return refuseVoid(SOLD_MEANWHILE);
  const parts = listVoided(payload, { collection, record });
  if (!isVoidAlready && collection === "sales") {
    const known = { ...cloudRecord, id: entityId };
    parts.push(...(await listPartnerChanges(known, session.listRecords("orders"), parts[0].patch, cloud)));
  }
  if (isVoidAlready && cloudRecord.authorizationLogId) {
    const { inventoryPlan } = payload;
    await noteEarlierReturn(operation, session, { inventoryPlan, returnedAt: cloudRecord.canceledAt }, cloud);
  }
  const result = isVoidAlready ? { deduplicated: true } : await repeatVoid(operation, session, { parts, sale }, cloud);
  const touched = [...parts, ...listUnendedOrder(payload, parts)];
  await confirmRecords(session, operation, await Promise.all(touched.map((part) => describeOutcome(part, cloud))));
  // The answer of an earlier attempt may be lost: then nobody has told the other devices what else was voided.
  const changed = isVoidAlready ? (["sales", "orders", "layaways"] as const) : parts.map((part) => part.collection);
  session.noteCloudChange(["inventory", "authorizations", ...changed], "outbox-reversal");
  countReversal(operation, "reversal-synced");
  return { summary: { ...ids, ...result } };
};

/** Why it isn't there, and its stock as it should be. Orders outlive their year. */
async function settleDeleted(
  operation: OutboxOperation,
  session: SyncSession,
  { collection, record }: Pick<VoidPart, "collection" | "record">,
  cloud: CloudCopies,
): Promise<string> {
  if (collection !== "sales") return DELETED_MEANWHILE;
  const payload = operation.payload as unknown as ReversalOperationPayload;
  const [part] = listVoided(payload, { collection, record });
  // No record is left to show the void, so two tills that voided the sale need the same key.
  const ofSale = { ...operation, idempotencyKey: `void-after-close:${record.id}` };
  const repeatSaleVoid = () => repeatVoid(ofSale, session, { parts: [part], sale: undefined }, cloud);
  const voided = { record: { ...record }, inventoryPlan: payload.inventoryPlan, repeatVoid: repeatSaleVoid };
  const reason = await settleVoidOfDeleted(operation, session, voided, cloud);
  session.noteCloudChange(["inventory", "authorizations"], "outbox-reversal");
  return reason;
}

export const reversalOutboxHandlers: OutboxHandlers = {
  "sale:cancel": syncOfflineReversal,
  "order:cancel": syncOfflineReversal,
};

/** The voided records, first the one that somebody voided. */
function listVoided(
  { canceledPatch, related }: ReversalOperationPayload,
  voided: Pick<VoidPart, "collection" | "record">,
): [VoidPart, ...VoidPart[]] {
  const first: VoidPart = { ...voided, patch: { ...canceledPatch, ...SETTLED } };
  const { relatedSale, relatedSalePatch } = related ?? {};
  if (voided.collection === "sales" || !relatedSale?.id || !relatedSalePatch) return [first];
  return [first, { collection: "sales", record: relatedSale, patch: { ...relatedSalePatch, ...SETTLED } }];
}

/** The cloud's present record: another device may have voided it first, with other details. */
async function describeOutcome({ patch, ...place }: VoidPart, cloud: CloudCopies): Promise<RecordOutcome> {
  const copy = await cloud.get(place.collection, place.record.id);
  const ownWords = copy && Object.fromEntries(Object.keys(patch).map((field) => [field, undefined]));
  return { ...place, cloudFields: { ...ownWords, ...copy, ...SETTLED } };
}

/** The device has ended a sale's order at once. Where the cloud doesn't, because it knows more of it, the order goes on. */
function listUnendedOrder({ related }: ReversalOperationPayload, parts: readonly VoidPart[]): VoidPart[] {
  const { endedOrder } = related ?? {};
  const isEnded = parts.some(({ record }) => record.id === endedOrder?.id);
  return endedOrder && !isEnded ? [{ collection: "orders", record: endedOrder, patch: endedOrder }] : [];
}

/** The sale that an order has become by now, or that it was known to have. */
async function readSaleOfOrder(
  { related }: ReversalOperationPayload,
  { saleId }: Fields,
  cloud: CloudCopies,
): Promise<StoreRow | undefined> {
  const id = firstText(saleId, related?.relatedSale?.id);
  const sale = isValidDocumentId(id) ? await cloud.get("sales", id) : undefined;
  return sale && { ...sale, id };
}

function repeatVoid(
  operation: OutboxOperation,
  session: SyncSession,
  { parts, sale }: { parts: CloudVoid["parts"]; sale: StoreRow | undefined },
  cloud: CloudCopies,
): Promise<VoidResult> {
  const { clientMutationId, idempotencyKey } = operation;
  const { entityType, inventoryPlan, ...payload } = operation.payload as unknown as ReversalOperationPayload;
  const audit = { ...payload.audit, syncedFromOutbox: true, clientMutationId, idempotencyKey };
  // If somebody else has voided the sale meanwhile, its stock came back then.
  const isStockReturned = sale !== undefined && isVoid(sale);
  const cloudVoid: CloudVoid = {
    parts: isStockReturned ? [parts[0]] : parts,
    inventoryPlan: isStockReturned ? [] : inventoryPlan,
    audit,
    source: "local-first-reversal",
    listReturned: (stored) =>
      entityType === "order"
        ? listOrderReturn(stored, sale, payload.areSuppliesUnused)
        : listItems(stored.items ? stored : payload.canceledRecord),
  };
  return voidInCloud(operation, session, cloudVoid, cloud);
}

/**
 * The lines that come back to the stock. Not among them: what was made for the buyer, and what never left the shelf.
 */
function listOrderReturn(order: Fields, sale: StoreRow | undefined, areSuppliesUnused?: boolean): readonly StockLine[] {
  const records = { sales: sale ? [sale] : [], layaways: [] };
  // The entry is built here as the list of orders would do it: every start loads this file, and shouldn't load that
  // list's code.
  const entry: OrderListEntry = { ...order, id: toText(order.id), status: toText(order.status), sourceType: "order" };
  return buildCancellationPlan(entry, records, areSuppliesUnused).itemsToRestore;
}

function countReversal({ storeId, entityType }: OutboxOperation, outcome: string): void {
  trackLocalSummaryUpdate({ storeId, module: entityType, operation: outcome, count: 1 });
}
