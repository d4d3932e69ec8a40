import { toFields } from "../../core/rules/cloudValues";
import { isCashOnDeliveryMethod } from "../../core/rules/orderState";
import { shareRunning } from "../../core/runtime/shareRunning";
import { isManualCartItem } from "../../goods/stock/manualLines";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import type { LocalStoreName } from "../../local-first/localDatabaseSchema";
import { readInTurns } from "../../local-first/localTransaction";
import { enqueueOutboxOperation } from "../../local-first/outbox";
import { changeOutboxOperation } from "../../local-first/outboxStatus";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { listCachedKeys } from "../../local-first/recordCache";
import { isNewRecord, isRestoredCopy } from "../../local-first/recordStamps";
import { isDispatchStockPending, TAKEN_BY_SALE } from "../../sales/records/inventoryDispatch";
import type { SaleItem } from "../../sales/records/saleItems";
import type {
  DownPaymentFinanceRecord,
  OrderRecord,
  PosOutboxPayload,
  SaleRecord,
} from "../../sales/records/saleRecords";

interface RecoverySummary {
  /** Sales and orders of which the cloud would never have heard. */
  recovered: number;
  /** Counted as sent, though the device still waits for them. */
  requeued: number;
  enriched: number;
  /** Refused or given up: a person decides. */
  blocked: number;
  skipped: number;
}

type Transaction = SaleRecord | OrderRecord;
type TransactionRecords = Pick<PosOutboxPayload, "sale" | "order" | "finance">;

/**
 * A sale is stored together with what the cloud has to learn of it. Where that was lost, in a damaged database or by an
 * older version, it is made again from the records that still wait: under the sale's own id, so that nothing counts twice.
 */
export const recoverPendingLocalTransactionsOnce = shareRunning(recoverPendingLocalTransactions);

async function recoverPendingLocalTransactions(storeId: string): Promise<RecoverySummary> {
  const summary: RecoverySummary = { recovered: 0, requeued: 0, enriched: 0, blocked: 0, skipped: 0 };
  if (!storeId) return summary;
  const recover = async (entityType: "sale" | "order", record: Transaction, order?: OrderRecord) => {
    const outcomes = isNewTransaction(record)
      ? await recoverTransaction(storeId, entityType, record, order)
      : ["skipped" as const];
    for (const outcome of outcomes) summary[outcome]++;
  };
  const orders = await listPending<OrderRecord>("ordersPending", storeId);
  const ordersOfSales = new Set<OrderRecord>();
  for (const sale of await listPending<SaleRecord>("salesPending", storeId)) {
    const order = orders.find(
      (candidate) => candidate.saleId === sale.id || candidate.id === `${getMutationId(sale)}-order`,
    );
    if (order) ordersOfSales.add(order);
    await recover("sale", sale, order);
  }
  for (const order of orders) if (!ordersOfSales.has(order)) await recover("order", order, order);
  return summary;
}

async function listPending<Row extends Transaction>(storeName: LocalStoreName, storeId: string): Promise<Row[]> {
  return readInTurns(storeName, await listCachedKeys(storeName, storeId), (record: Row) => record);
}

const getMutationId = ({ localFirst, clientMutationId, id }: Transaction) =>
  localFirst?.clientMutationId || clientMutationId || id;

/**
 * Whether the record is new to the cloud. Other records wait with a change of their own, such as a delivery, and store
 * credit is sent with its order. One that came back from a backup may have been in the cloud for long, or have been
 * deleted there.
 */
function isNewTransaction(record: Transaction): boolean {
  return !isRestoredCopy(record) && isNewRecord(record) && !("layawayId" in record && record.layawayId);
}

async function recoverTransaction(
  storeId: string,
  entityType: "sale" | "order",
  record: Transaction,
  order: OrderRecord | undefined,
): Promise<(keyof RecoverySummary)[]> {
  const financeId = order?.madeToOrderDownPayment?.initialFinanceId ?? "";
  const finance = await getLocalDbRecord<DownPaymentFinanceRecord>("finances", financeId);
  const records = { sale: entityType === "sale" ? (record as SaleRecord) : null, order, finance };
  const { operation, deduplicated } = await enqueueOutboxOperation({
    clientMutationId: getMutationId(record),
    storeId,
    profileId: record.profileId || record.sellerId,
    entityType,
    operationType: "create",
    entityId: record.id,
    payload: buildRecoveredOutboxPayload({}, records),
    // The operation keeps its time, and so its place among the others: the oldest are sent first.
    metadata: { ...markRecovered(), createdAtLocal: record.localFirst?.createdAtLocal || record.createdAt },
  });
  if (!deduplicated) return ["recovered"];
  if (operation.operationType !== "create") return ["skipped"];
  if (["conflict", "discarded"].includes(operation.status)) return ["blocked"];
  return enrichRecoveredOutboxOperation(operation, records);
}

const markRecovered = () => ({
  recoveredFromPendingCache: true,
  recoveryVersion: 1,
  recoveredAtLocal: new Date().toISOString(),
});

/** Completes what an operation says, and sends it again where the device has never heard of its arrival. */
async function enrichRecoveredOutboxOperation(
  { clientMutationId }: OutboxOperation,
  records: TransactionRecords,
): Promise<("enriched" | "requeued")[]> {
  let outcomes: ("enriched" | "requeued")[] = [];
  await changeOutboxOperation(clientMutationId, (stored) => {
    // Of an operation that counted as sent, only names are left.
    const payload = buildRecoveredOutboxPayload(stored.payload.isShortened ? {} : stored.payload, records);
    const isEnriched = Object.entries(payload).some(([name, value]) => value && !stored.payload[name]);
    const isRequeued = stored.status === "synced";
    outcomes = [...(isEnriched ? ["enriched" as const] : []), ...(isRequeued ? ["requeued" as const] : [])];
    if (outcomes.length === 0) return null;
    const waiting = { status: "pending", lastError: "", syncedAtLocal: "" } as const;
    return { ...stored, payload, ...markRecovered(), ...(isRequeued && waiting) };
  });
  return outcomes;
}

/** Completes a payload. What it has stays, and what is missing comes from the records. */
export function buildRecoveredOutboxPayload(payload: Partial<PosOutboxPayload>, records: TransactionRecords) {
  const sale = payload.sale ?? records.sale;
  const order = payload.order ?? records.order;
  return {
    ...payload,
    transactionType: payload.transactionType ?? (sale ? "sale" : "order"),
    sale,
    order,
    finance: payload.finance ?? records.finance,
    itemsToSell: payload.itemsToSell ?? listItemsToSell(sale, order),
    inventoryPlan: payload.inventoryPlan ?? [],
  };
}

/** The lines that take stock. What is paid at the door took it with its parcel, unless a till did when it charged the order. */
function listItemsToSell(sale: TransactionRecords["sale"], order: TransactionRecords["order"]): SaleItem[] {
  const isTakenNow = !sale && toFields(order?.inventoryDispatch).source === TAKEN_BY_SALE;
  const isPaidAtDoor = isCashOnDeliveryMethod((order ?? sale)?.paymentMethod);
  if ((isPaidAtDoor && !isTakenNow) || (order && isDispatchStockPending(order))) return [];
  return ((sale ?? order)?.items ?? []).filter((item) => !isManualCartItem(item));
}
