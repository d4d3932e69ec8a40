import type { InventoryPlanEntry } from "../../../goods/stock/inventoryPlan";
import type { LocalTransaction } from "../../../local-first/localWork";
import { commitOutboxOperation } from "../../../local-first/outbox";
import type { LocalFirstRecordState } from "../../../local-first/outboxTypes";
import { prepareRecord } from "../../../local-first/recordCache";
import type { OrderRecord, SaleRecord } from "../../../sales/records/saleRecords";
import { describeOrderEnd, planSaleUndo } from "../../../sales/voiding/voidPlan";
import { describeReversal, findExistingReversalOperation } from "../../sync/offlineVoids";
import { assertReversible, type VoidOnDevice } from "../../sync/reversalEligibility";
import { readSalePartners } from "../../sync/salePartners";
import { letVoidedSalePass } from "../../sync/shortSales";
import { returnDeviceStock, toInventoryPlan } from "../onDevice/deviceStock";
import { type Cancellation, describeCancellation, describeCancellationLog } from "./cancellationRecords";

type Reversal = ReturnType<typeof describeReversal>;

/** Voids the sale on the device, with its order, its stock and what the cloud has to learn: all of it, or nothing. */
export async function voidSaleOnDevice(cancellation: Cancellation): Promise<void> {
  const { shell, sale, reason, canceledAt } = cancellation;
  const { activeStoreId: storeId, selectedProfile, cloudSyncEnabled: syncAllowed } = shell.settings;
  const profileId = selectedProfile?.id ?? "";
  const earlier = await findExistingReversalOperation({ storeId, entityType: "sale", entityId: sale.id });
  const voiding = { storeId, profileId, earlier };
  const reversal = describeReversal({ ...voiding, entityType: "sale", record: { ...sale }, reason, canceledAt });
  let voided: VoidedSale | undefined;
  const { deduplicated, operation } = await commitOutboxOperation(
    reversal.operation,
    ["inventory", "sales", "salesPending", "orders", "ordersPending"],
    async (transaction) => {
      voided = await putVoidedSale(transaction, cancellation, reversal, voiding);
      return voided.payload;
    },
  );
  if (deduplicated || !voided) throw new Error("Esta anulacion ya esta pendiente de sincronizar.");
  const { clientMutationId } = operation;
  shell.actions.onLocalInventoryPlanApplied(voided.products);
  shell.actions.onLocalSaleCreated(voided.sale);
  if (voided.endedOrder) shell.actions.onLocalOrderCreated(voided.endedOrder);
  shell.actions.onLocalTransactionCommitted({ clientMutationId, storeId, syncAllowed, transactionType: "sale" });
}

interface VoidedSale {
  sale: SaleRecord;
  endedOrder: OrderRecord | null;
  /** The products with the returned units. */
  products: InventoryPlanEntry[];
  payload: object;
}

async function putVoidedSale(
  transaction: LocalTransaction,
  cancellation: Cancellation,
  { operation, payload }: Reversal,
  voiding: Omit<VoidOnDevice, "inventoryPlan">,
): Promise<VoidedSale> {
  const { shell, sale, canceledAt } = cancellation;
  const { clientMutationId, idempotencyKey, storeId } = operation;
  // Another window may have changed the sale since the page was drawn.
  const originalRecord = (await transaction.get<SaleRecord>("sales", sale.id)) ?? sale;
  const original = { ...originalRecord };
  const partners = await readSalePartners(original, shell.data.orders, async (collection, id) =>
    // Store credit waits for the cloud.
    collection === "orders" ? transaction.get("orders", id) : undefined,
  );
  const { itemsToRestore, endedOrder: order } = planSaleUndo(original, partners);
  const returned = await returnDeviceStock(transaction, storeId, itemsToRestore, shell.data.activeInventory);
  const { inventoryPlan } = returned;
  assertReversible(original, { ...voiding, inventoryPlan });
  await letVoidedSalePass(transaction, originalRecord);

  const localFirst: LocalFirstRecordState = {
    ...originalRecord.localFirst,
    pendingSync: true,
    status: "pending",
    operation: "cancel",
    clientMutationId,
    idempotencyKey,
    reversalId: clientMutationId,
    updatedAtLocal: canceledAt,
    conflictReason: "",
  };
  const canceledPatch = { ...describeCancellation(cancellation, inventoryPlan), offlineReversalPending: true };
  const canceledRecord = prepareRecord("sales", storeId, { ...originalRecord, ...canceledPatch, localFirst });
  const endedOrder =
    order && prepareRecord("orders", storeId, { ...order, ...describeOrderEnd(order, canceledPatch), localFirst });
  await Promise.all([
    ...(["sales", "salesPending"] as const).map((place) => transaction.put(place, canceledRecord)),
    ...(["orders", "ordersPending"] as const).map((place) => endedOrder && transaction.put(place, endedOrder)),
  ]);
  const records = { originalRecord, canceledPatch, canceledRecord, inventoryPlan, related: { endedOrder } };
  const audit = describeCancellationLog(cancellation);
  return {
    sale: canceledRecord,
    endedOrder: (endedOrder as object as OrderRecord) ?? null,
    products: toInventoryPlan(returned.leftRecords),
    payload: { ...payload, ...records, audit, affectsStock: inventoryPlan.length > 0 },
  };
}
