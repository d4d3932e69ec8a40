/*
 * Voids an order on the device and queues the same change for the cloud. cancelOrderOnDevice first
 * refuses what needs a network, then has putVoidedOrder work inside one outbox transaction: it
 * rereads the records, returns stock, writes the voided copies and builds the payload. The page's
 * callbacks are told only after that commit. The order is the main record where the device has it,
 * otherwise the sale is.
 */
import type { StoreRow } from "../../core/rules/storeRow";
import type { InventoryPlanEntry } from "../../goods/stock/inventoryPlan";
import { describeMovedStock } from "../../goods/stock/movedStock";
import type { LocalTransaction } from "../../local-first/localWork";
import { commitOutboxOperation } from "../../local-first/outbox";
import type { LocalFirstRecordState } from "../../local-first/outboxTypes";
import { prepareRecord } from "../../local-first/recordCache";
import { returnDeviceStock, toInventoryPlan } from "../../pos/commit/onDevice/deviceStock";
import { describeReversal, findExistingReversalOperation } from "../../pos/sync/offlineVoids";
import { assertReversible, type VoidOnDevice } from "../../pos/sync/reversalEligibility";
import { letVoidedSalePass } from "../../pos/sync/shortSales";
import { isCustomOrderPaidInParts } from "../../sales/customOrders/customOrderState";
import { hasEnvios99GuideCreated } from "../../sales/parcel/envios99Guide";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { OrderRecord, SaleRecord } from "../../sales/records/saleRecords";
import { findKnownFinanceIds } from "../../sales/voiding/linkedMoney";
import { buildCancellationPlan, findRelatedSale } from "../../sales/voiding/voidPlan";
import { OrderRow } from "../list/orderRow";
import { buildCancellationLog, buildCancellationPatches, type OrderCancellation } from "./cancellationRecords";
import { type CancellationShell, listStoreSales } from "./cancellationShell";

/** Why an order can't be cancelled without a network, as far as the device knows; empty when it can. */
export function findOfflineProblem(shell: CancellationShell, entry: OrderListEntry): string {
  const { data } = shell;
  if (hasEnvios99GuideCreated(entry)) {
    return "Este pedido tiene una guia externa. Debe revisarse manualmente antes de anular.";
  }
  // Built only to see what a cancellation would touch. putVoidedOrder makes its own plan later,
  // from the stored records.
  const plan = buildCancellationPlan(entry, { sales: listStoreSales(shell), layaways: data.layaways });
  if (plan.voidedLayaway) return "Conecta Quorvi para anular este pedido junto con su fiado.";
  // The device may not have the money of an advance.
  const hasMoney = isCustomOrderPaidInParts(entry) || findKnownFinanceIds(entry, plan, data.storeFinances).length > 0;
  return hasMoney
    ? "Conecta Quorvi para anular este pedido y reversar sus movimientos de finanzas de forma segura."
    : "";
}

/**
 * The order, its sale and their stock change together on the device, and the cloud follows. Store credit and money wait for
 * a network. It rejects with what to tell the person.
 */
export async function cancelOrderOnDevice(
  shell: CancellationShell,
  entry: OrderListEntry,
  { reason, ...agreed }: Pick<OrderCancellation, "reason" | "isCollected" | "areSuppliesUnused" | "giverId">,
): Promise<void> {
  const { data, settings, actions } = shell;
  const { activeStoreId: storeId, selectedProfile: profile, cloudSyncEnabled: syncAllowed } = settings;
  const problem = findOfflineProblem(shell, entry);
  if (problem) throw new Error(problem);
  // Undefined for an entry that shows a sale, and for an order the device doesn't hold. The
  // related sale then becomes the record to void, and entityType says so.
  const order = entry.sourceType === "order" ? data.orders.find(({ id }) => id === entry.id) : undefined;
  const entityType = order ? "order" : "sale";
  const relatedSale = findRelatedSale(entry, listStoreSales(shell));
  const record = order ?? relatedSale;
  if (!record) throw new Error("No hay entidad local segura para anular offline.");

  const now = new Date().toISOString();
  // Looked up before the transaction begins and carried in voiding, because assertReversible needs
  // it there.
  const earlier = await findExistingReversalOperation({ storeId, entityType, entityId: record.id });
  const voiding = { storeId, profileId: profile?.id ?? "", earlier };
  const reversal = describeReversal({ ...voiding, entityType, record, reason, canceledAt: now });
  const known = { entry, order, sale: relatedSale };
  const request = { shell, known, record, reversal, voiding, reason, ...agreed, now };
  // Filled in by the callback below. If that never runs, this stays undefined and the cancellation
  // is reported as already waiting, just like a deduplicated one.
  let voided: VoidedOrder | undefined;
  const { deduplicated, operation } = await commitOutboxOperation(
    reversal.operation,
    ["inventory", "orders", "ordersPending", "sales", "salesPending"],
    async (transaction) => {
      voided = await putVoidedOrder(transaction, request);
      return voided.payload;
    },
  );
  if (deduplicated || !voided) throw new Error("Esta anulacion ya esta pendiente de sincronizar.");
  // Reached only once the commit has resolved, so the page isn't shown stock or records from a
  // transaction that failed.
  actions.onLocalInventoryPlanApplied(voided.products);
  for (const { storeName, canceledRecord } of voided.changes) {
    if (storeName === "orders") actions.onLocalOrderCreated(canceledRecord as object as OrderRecord);
    else actions.onLocalSaleCreated(canceledRecord as object as SaleRecord);
  }
  const { clientMutationId } = operation;
  actions.onLocalTransactionCommitted({ clientMutationId, storeId, syncAllowed, transactionType: entityType });
}

interface KnownRecords {
  entry: OrderListEntry;
  order: StoreRow | undefined;
  sale: StoreRow | null;
}

/** Another window may have changed them since the page was drawn, or have voided the sale and returned its stock. */
async function readStored(transaction: LocalTransaction, known: KnownRecords): Promise<KnownRecords> {
  // A row missing from the device's store falls back to the copy the page had, while an absent
  // order or sale passes through as it is.
  const order = known.order && ((await transaction.get<StoreRow>("orders", known.order.id)) ?? known.order);
  const sale = known.sale && ((await transaction.get<StoreRow>("sales", known.sale.id)) ?? known.sale);
  const { sourceType } = known.entry;
  // An entry that shows store credit finds nothing here and keeps the state it was drawn with.
  const record = { order, sale, layaway: undefined }[sourceType];
  return { order, sale, entry: record ? new OrderRow(sourceType, record).entry : known.entry };
}

interface VoidedOrder {
  changes: CanceledOnDevice[];
  /** The products with the units that came back. */
  products: InventoryPlanEntry[];
  payload: object;
}

interface VoidRequest
  extends Pick<OrderCancellation, "reason" | "isCollected" | "areSuppliesUnused" | "giverId" | "now"> {
  shell: CancellationShell;
  /**
   * As the page knew them; readStored swaps in the stored copies before anything is decided.
   */
  known: KnownRecords;
  /** The record that is voided first. */
  record: StoreRow;
  reversal: ReturnType<typeof describeReversal>;
  /**
   * The inventory plan is left out because it exists only after returnDeviceStock has run inside
   * the transaction.
   */
  voiding: Omit<VoidOnDevice, "inventoryPlan">;
}

async function putVoidedOrder(
  transaction: LocalTransaction,
  { shell, known, record, reversal, voiding, ...request }: VoidRequest,
): Promise<VoidedOrder> {
  const { data, settings } = shell;
  const { activeStoreId: storeId, selectedProfile: profile } = settings;
  const { entry, order, sale } = await readStored(transaction, known);
  // Taken before any patch is applied, so the payload carries the state from before the
  // cancellation next to the canceled one.
  const originalRecord = order ?? sale ?? record;
  const { areSuppliesUnused } = request;
  // Only the freshly read sale is offered to the plan, not the page's list. If another window has
  // voided it, the plan sees that.
  const records = { sales: sale ? [sale] : [], layaways: data.layaways };
  const plan = buildCancellationPlan(entry, records, areSuppliesUnused);
  // Has to come before assertReversible, which judges by the resulting inventory plan. If that
  // check throws, the callback rejects and no payload is returned.
  const returned = await returnDeviceStock(transaction, storeId, plan.itemsToRestore, data.activeInventory);
  const { inventoryPlan } = returned;
  assertReversible(originalRecord, { ...voiding, inventoryPlan, isStockReturned: plan.isStockReturned });
  await letVoidedSalePass(transaction, originalRecord);
  const cancellation = { entry, plan, rollbackPlan: describeMovedStock(inventoryPlan), profile, ...request };
  const changes = describeChanges(cancellation, order, reversal.operation);
  for (const { storeName, canceledRecord } of changes) {
    void transaction.put(storeName, canceledRecord);
    // The same record goes into a second store, such as ordersPending beside orders. All four
    // stores must be named when the transaction is opened in cancelOrderOnDevice.
    void transaction.put(`${storeName}Pending`, canceledRecord);
  }
  // The order comes first and its sale second. With only one change, second is undefined and the
  // related fields below become null, as for a sale without an order or an order whose sale was
  // void before.
  const [first, second] = changes;
  const voided = { canceledPatch: first?.canceledPatch, canceledRecord: first?.canceledRecord };
  return {
    changes,
    products: toInventoryPlan(returned.leftRecords),
    payload: {
      ...reversal.payload,
      ...voided,
      originalRecord,
      inventoryPlan,
      areSuppliesUnused,
      affectsStock: inventoryPlan.length > 0,
      related: {
        relatedSale: second?.canceledRecord ?? null,
        relatedSalePatch: second?.canceledPatch ?? null,
      },
      audit: buildCancellationLog(cancellation, []),
    },
  };
}

interface CanceledOnDevice {
  storeName: "orders" | "sales";
  /** The fields that void it. */
  canceledPatch: object;
  canceledRecord: StoreRow;
}

/** Describes each change: first the record that is voided, then the sale that goes with it. */
function describeChanges(
  cancellation: OrderCancellation,
  order: StoreRow | undefined,
  { clientMutationId, idempotencyKey, storeId }: ReturnType<typeof describeReversal>["operation"],
): CanceledOnDevice[] {
  const { now, plan } = cancellation;
  const patches = buildCancellationPatches(cancellation);
  const describe = (storeName: "orders" | "sales", record: StoreRow, patch: object): CanceledOnDevice => {
    // Earlier sync fields are spread first, so those not named here survive, while an old conflict
    // reason is cleared. Both records get the same clientMutationId, which ties them to one
    // operation.
    const localFirst: LocalFirstRecordState = {
      ...(record.localFirst as LocalFirstRecordState),
      pendingSync: true,
      status: "pending",
      operation: "cancel",
      updatedAtLocal: now,
      clientMutationId,
      idempotencyKey,
      reversalId: clientMutationId,
      conflictReason: "",
    };
    // The pending flag belongs to the patch, so the payload and the stored record both have it.
    // The localFirst state is added to the record alone.
    const canceledPatch = { ...patch, offlineReversalPending: true };
    const canceled: StoreRow = { ...record, ...canceledPatch, localFirst };
    const canceledRecord = prepareRecord(storeName, storeId, canceled);
    return { storeName, canceledPatch, canceledRecord };
  };
  const { voidedSale } = plan;
  // The order of this list matters, since putVoidedOrder takes the first change as the main one. A
  // sale that was void before has no patch and is left out.
  return [
    ...(order && patches.order ? [describe("orders", order, patches.order)] : []),
    ...(voidedSale && patches.sale ? [describe("sales", voidedSale, patches.sale)] : []),
  ];
}
