import { commitOutboxOperation } from "../../local-first/outbox";
import type { LocalFirstRecordState } from "../../local-first/outboxTypes";
import { prepareRecord } from "../../local-first/recordCache";
import { returnDeviceStock, toInventoryPlan } from "../../pos/commit/deviceStock";
import type { OrderRecord, SaleRecord } from "../../pos/records/saleRecords";
import type { StoreRow } from "../../pos/sale/posShell";
import type { InventoryPlanEntry } from "../../pos/stock/inventoryPlan";
import { describeMovedStock } from "../../pos/stock/movedStock";
import { describeReversal, findOfflineVoidProblem } from "../../pos/sync/offlineVoids";
import { hasEnvios99GuideCreated } from "../../shipping/guides/envios99Guide";
import type { OrderListEntry } from "../list/orderRow";
import { buildCancellationPlan } from "./cancellationPlan";
import { buildCancellationLog, buildCancellationPatches, type OrderCancellation } from "./cancellationRecords";
import { type CancellationShell, listStoreSales } from "./cancellationShell";
import { findLinkedFinanceIds } from "./linkedFinances";

/**
 * The order, its sale and their stock change together on the device, and the cloud follows. Store credit and money wait for
 * a network. It rejects with what to tell the person.
 */
export async function cancelOrderOnDevice(
  shell: CancellationShell,
  entry: OrderListEntry,
  reason: string,
): Promise<void> {
  const { data, settings, actions } = shell;
  const { activeStoreId: storeId, selectedProfile: profile, cloudSyncEnabled: syncAllowed } = settings;
  if (hasEnvios99GuideCreated(entry)) {
    throw new Error("Este pedido tiene una guia externa. Debe revisarse manualmente antes de anular.");
  }
  const { activeInventory, layaways, storeFinances: finances } = data;
  const plan = buildCancellationPlan(entry, { sales: listStoreSales(shell), layaways, activeInventory });
  const financeIds = await findLinkedFinanceIds(entry, plan, { finances, findInCloud: async () => [] });
  if (financeIds.length > 0) {
    throw new Error("Conecta Quorvi para anular este pedido y reversar sus movimientos de finanzas de forma segura.");
  }
  const order = entry.sourceType === "order" ? data.orders.find(({ id }) => id === entry.id) : undefined;
  const entityType = order ? "order" : "sale";
  const record = order ?? plan.relatedSale;
  if (!record) throw new Error("No hay entidad local segura para anular offline.");

  const now = new Date().toISOString();
  const reversal = describeReversal({
    ...{ entityType, record, storeId, reason, canceledAt: now },
    profileId: profile?.id ?? "",
  });
  let voided: VoidedOrder | undefined;
  const { deduplicated, operation } = await commitOutboxOperation(
    reversal.operation,
    ["inventory", "orders", "ordersPending", "sales", "salesPending"],
    async (transaction) => {
      // Another window may have changed it since the page was drawn.
      const originalRecord = (await transaction.get<StoreRow>(order ? "orders" : "sales", record.id)) ?? record;
      const returned = await returnDeviceStock(transaction, storeId, plan.itemsToRestore, activeInventory);
      const { inventoryPlan } = returned;
      const problem = findOfflineVoidProblem(originalRecord, inventoryPlan, plan);
      if (problem) throw new Error(problem);
      const rollbackPlan = describeMovedStock(inventoryPlan);
      const cancellation = { entry, plan, rollbackPlan, reason, profile, now };
      const changes = describeChanges(cancellation, order && originalRecord, reversal.operation);
      for (const { storeName, canceledRecord } of changes) {
        void transaction.put(storeName, canceledRecord);
        void transaction.put(`${storeName}Pending`, canceledRecord);
      }
      voided = { changes, products: toInventoryPlan(returned.leftRecords) };
      const [first, relatedSale] = changes;
      return {
        ...reversal.payload,
        ...{
          originalRecord,
          canceledPatch: first?.canceledPatch,
          canceledRecord: first?.canceledRecord,
          inventoryPlan,
        },
        related: {
          relatedSale: relatedSale?.canceledRecord ?? null,
          relatedSalePatch: relatedSale?.canceledPatch ?? null,
        },
        audit: buildCancellationLog(cancellation, []),
        affectsStock: inventoryPlan.length > 0,
      };
    },
  );
  if (deduplicated || !voided) throw new Error("Esta anulacion ya esta pendiente de sincronizar.");
  actions.onLocalInventoryPlanApplied(voided.products);
  for (const { storeName, canceledRecord } of voided.changes) {
    if (storeName === "orders") actions.onLocalOrderCreated(canceledRecord as object as OrderRecord);
    else actions.onLocalSaleCreated(canceledRecord as object as SaleRecord);
  }
  const { clientMutationId } = operation;
  actions.onLocalTransactionCommitted({ clientMutationId, storeId, syncAllowed, transactionType: entityType });
}

interface VoidedOrder {
  changes: CanceledOnDevice[];
  /** As they are with the units that came back. */
  products: InventoryPlanEntry[];
}

interface CanceledOnDevice {
  storeName: "orders" | "sales";
  /** The fields that void it. */
  canceledPatch: object;
  canceledRecord: StoreRow;
}

/** What is voided first, then the sale that goes with it. */
function describeChanges(
  cancellation: OrderCancellation,
  order: StoreRow | undefined,
  { clientMutationId, idempotencyKey, storeId }: ReturnType<typeof describeReversal>["operation"],
): CanceledOnDevice[] {
  const { now, plan } = cancellation;
  const patches = buildCancellationPatches(cancellation);
  const describe = (storeName: "orders" | "sales", record: StoreRow, patch: object): CanceledOnDevice => {
    const localFirst: LocalFirstRecordState = {
      ...(record.localFirst as LocalFirstRecordState),
      ...{ pendingSync: true, status: "pending", operation: "cancel", updatedAtLocal: now },
      ...{ clientMutationId, idempotencyKey, reversalId: clientMutationId },
    };
    const canceledPatch = { ...patch, offlineReversalPending: true };
    const canceled: StoreRow = { ...record, ...canceledPatch, localFirst };
    const canceledRecord = prepareRecord(storeName, storeId, canceled);
    return { storeName, canceledPatch, canceledRecord };
  };
  const { relatedSale } = plan;
  return [
    ...(order && patches.order ? [describe("orders", order, patches.order)] : []),
    ...(relatedSale && patches.sale ? [describe("sales", relatedSale, patches.sale)] : []),
  ];
}
