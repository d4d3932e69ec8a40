import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { writeLocalDb } from "../../local-first/localTransaction";
import { createOutboxOperation } from "../../local-first/outbox";
import type { SaleItem } from "../records/saleItems";
import type { PosShell } from "../sale/posShell";
import { buildInventoryPlan } from "../stock/inventoryPlan";
import { CloudCopies } from "../sync/cloudCopies";
import { type CloudVoid, isVoid, listReopenedCredit, voidInCloud } from "../sync/cloudVoid";
import { type Cancellation, describeCancellation, describeCancellationLog } from "./cancellationRecords";
import { returnDeviceStock, toInventoryPlan } from "./deviceStock";

/** False when the sale was void there already: the device then learns of it. */
export async function voidSaleInCloud(cancellation: Cancellation): Promise<boolean> {
  const { shell, sale, reason } = cancellation;
  const { shippingOwnerUid: ownerUid, activeStoreId: storeId, selectedProfile } = shell.settings;
  const profileId = selectedProfile?.id ?? "";
  const cloud = new CloudCopies(ownerUid);
  const known = await awaitCloudWrite(() => cloud.get("sales", sale.id));
  if (known && isVoid(known)) {
    await showVoid(shell, [{ collection: "sales", record: sale, patch: known }]);
    // Of the last try only the answer was lost.
    return known.cancelReason === reason && known.canceledByProfileId === profileId;
  }
  const sold = (known?.items ?? sale.items ?? []) as SaleItem[];
  const { activeInventory } = shell.data;
  const inventoryPlan = buildInventoryPlan({ itemsToRestore: sold, activeInventory });
  const patch = describeCancellation(cancellation, inventoryPlan);
  const parts: CloudVoid["parts"] = [
    { collection: "sales", record: sale, patch },
    ...(await listReopenedCredit(sale.id, cloud)),
  ];
  const operation = createOutboxOperation({
    ...{ storeId, profileId, entityType: "sale", operationType: "cancel", entityId: sale.id },
    payload: { originalRecord: sale },
    idempotencyKey: `pos-sale-cancel:${storeId}:${sale.id}:${Date.now()}`,
  });
  const device = { ownerUid, profileId, listRecords: () => activeInventory as never };
  const audit = describeCancellationLog(cancellation);
  await awaitCloudWrite(() =>
    voidInCloud(operation, device, { parts, inventoryPlan, audit, source: "pos-sale-cancel" }, cloud),
  );
  await showVoid(shell, parts, sold);
  return true;
}

/** On this device and, a moment later, on the others. */
async function showVoid(shell: PosShell, parts: CloudVoid["parts"], returned: readonly SaleItem[] = []): Promise<void> {
  const { actions, data, settings } = shell;
  for (const { collection, record, patch } of parts) {
    actions.onCloudRecordsWritten(collection, [{ ...patch, id: record.id }]);
  }
  try {
    const { leftRecords } = await writeLocalDb(["inventory"], (transaction) =>
      returnDeviceStock(transaction, settings.activeStoreId, returned, data.activeInventory),
    );
    actions.onLocalInventoryPlanApplied(toInventoryPlan(leftRecords));
  } catch (error) {
    console.warn("El stock volvió en la nube, pero no en este dispositivo:", error);
  }
  // The device may have read the cloud's stock in between, and have put the same units back twice.
  void actions.onRefreshRecords("inventory");
  void actions.onRemoteOperationalModulesChanged(["inventory", "authorizations"], "pos-sale-canceled");
}
