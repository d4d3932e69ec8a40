/*
 * Voids a sale on the device in one outbox commit: the units go back to stock, the sale is marked
 * as canceled and the payload for the cloud is put together. voidSaleOnDevice opens the commit and
 * putVoidedSale does the work inside it. The page's lists are told only after the commit has
 * succeeded, so a refused void leaves them as they were.
 */
import type { LocalTransaction } from "../../local-first/localWork";
import { commitOutboxOperation } from "../../local-first/outbox";
import type { LocalFirstRecordState } from "../../local-first/outboxTypes";
import { prepareRecord } from "../../local-first/recordCache";
import type { SaleRecord } from "../records/saleRecords";
import type { InventoryPlanEntry } from "../stock/inventoryPlan";
import { describeReversal, findOfflineVoidProblem } from "../sync/offlineVoids";
import { type Cancellation, describeCancellation, describeCancellationLog } from "./cancellationRecords";
import { returnDeviceStock, toInventoryPlan } from "./deviceStock";

type Reversal = ReturnType<typeof describeReversal>;

/** The sale, its stock and what the cloud has to learn of it change together. */
export async function voidSaleOnDevice(cancellation: Cancellation): Promise<void> {
  const { shell, sale, reason, canceledAt } = cancellation;
  const { activeStoreId: storeId, selectedProfile, cloudSyncEnabled: syncAllowed } = shell.settings;
  const profileId = selectedProfile?.id ?? "";
  const reversal = describeReversal({ entityType: "sale", record: sale, storeId, profileId, reason, canceledAt });
  // Filled inside the callback, because the outbox gets only the payload while the page also needs
  // the sale and its products.
  let voided: VoidedSale | undefined;
  const { deduplicated, operation } = await commitOutboxOperation(
    reversal.operation,
    ["inventory", "sales", "salesPending"],
    async (transaction) => {
      voided = await putVoidedSale(transaction, cancellation, reversal);
      return voided.payload;
    },
  );
  // A void that the outbox already holds stops here, before the page is told of it a second time.
  if (deduplicated || !voided) throw new Error("Esta anulacion ya esta pendiente de sincronizar.");
  const { clientMutationId } = operation;
  shell.actions.onLocalInventoryPlanApplied(voided.products);
  shell.actions.onLocalSaleCreated(voided.sale);
  shell.actions.onLocalTransactionCommitted({ clientMutationId, storeId, syncAllowed, transactionType: "sale" });
}

interface VoidedSale {
  sale: SaleRecord;
  /** As they are with the units that came back. */
  products: InventoryPlanEntry[];
  payload: object;
}

async function putVoidedSale(
  transaction: LocalTransaction,
  cancellation: Cancellation,
  { operation, payload }: Reversal,
): Promise<VoidedSale> {
  const { shell, sale, canceledAt } = cancellation;
  const { clientMutationId, idempotencyKey, storeId } = operation;
  // Another window may have changed it since the page was drawn.
  const originalRecord = (await transaction.get<SaleRecord>("sales", sale.id)) ?? sale;
  const items = originalRecord.items ?? [];
  // The plan is worked out from the device's present stock, not from what it was at the time of
  // the sale.
  const returned = await returnDeviceStock(transaction, storeId, items, shell.data.activeInventory);
  const { inventoryPlan } = returned;
  const problem = findOfflineVoidProblem({ ...originalRecord }, inventoryPlan);
  // The returned units have already been put by now, so the refusal has to be thrown: the failed
  // transaction takes them back.
  if (problem) throw new Error(problem);

  // Earlier sync fields survive unless named here. The ids are those of the reversal, not of the
  // sale's creation.
  const localFirst: LocalFirstRecordState = {
    ...{ ...originalRecord.localFirst, pendingSync: true, status: "pending", operation: "cancel" },
    ...{ clientMutationId, idempotencyKey, reversalId: clientMutationId, updatedAtLocal: canceledAt },
  };
  const canceledPatch = { ...describeCancellation(cancellation, inventoryPlan), offlineReversalPending: true };
  // The order of the spreads matters: the patch overrides the stored sale, and localFirst comes
  // last to override both.
  const canceledRecord = prepareRecord("sales", storeId, { ...originalRecord, ...canceledPatch, localFirst });
  await Promise.all([transaction.put("sales", canceledRecord), transaction.put("salesPending", canceledRecord)]);
  const records = { originalRecord, canceledPatch, canceledRecord, inventoryPlan };
  const audit = describeCancellationLog(cancellation);
  // The payload carries the sale from before and after the void; affectsStock is false when the
  // plan is empty, as for a sale without items.
  return {
    sale: canceledRecord,
    products: toInventoryPlan(returned.leftRecords),
    payload: { ...payload, ...records, audit, affectsStock: inventoryPlan.length > 0 },
  };
}
