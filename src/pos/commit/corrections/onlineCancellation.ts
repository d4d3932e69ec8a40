import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { toFields } from "../../../core/rules/cloudValues";
import { generateShortId } from "../../../core/rules/codes";
import { isVoid } from "../../../core/rules/orderState";
import { buildInventoryPlan } from "../../../goods/stock/inventoryPlan";
import type { StockLine } from "../../../goods/stock/lineMatching";
import { writeLocalDb } from "../../../local-first/localTransaction";
import { createOutboxOperation } from "../../../local-first/outbox";
import { CloudCopies } from "../../../local-first/sync/cloudCopies";
import { listItems } from "../../../sales/voiding/madeToOrderGoods";
import type { PosShell } from "../../sale/posShell";
import { type CloudVoid, type VoidPart, voidInCloud } from "../../sync/cloudVoid";
import { listPartnerChanges } from "../../sync/salePartners";
import { listRestoredStock, returnDeviceStock, toInventoryPlan } from "../onDevice/deviceStock";
import { type Cancellation, describeCancellation, describeCancellationLog } from "./cancellationRecords";

/** Voids the sale in the cloud. Returns false if somebody else had voided it already, which the device then shows. */
export async function voidSaleInCloud(cancellation: Cancellation): Promise<boolean> {
  const cloud = new CloudCopies(cancellation.shell.settings.shippingOwnerUid);
  const before = await findEarlierVoid(cancellation, cloud);
  if (before) return before.isOwn;
  try {
    await sendVoid(cancellation, cloud);
    return true;
  } catch (error) {
    // Another till may have been a moment quicker.
    cloud.forget("sales");
    const meanwhile = isRefusal(error) ? await findEarlierVoid(cancellation, cloud) : undefined;
    if (!meanwhile) throw error;
    return meanwhile.isOwn;
  }
}

const isRefusal = (error: unknown) => toFields(error).code === "functions/failed-precondition";

async function findEarlierVoid(
  { shell, sale, reason }: Cancellation,
  cloud: CloudCopies,
): Promise<{ isOwn: boolean } | undefined> {
  const known = await awaitCloudWrite(() => cloud.get("sales", sale.id));
  if (!known || !isVoid(known)) return undefined;
  await showVoid(shell, [{ collection: "sales", record: sale }], cloud);
  void shell.actions.onRefreshRecords("orders");
  // The last attempt succeeded, and only its answer was lost.
  return {
    isOwn: known.cancelReason === reason && known.canceledByProfileId === (shell.settings.selectedProfile?.id ?? ""),
  };
}

async function sendVoid(cancellation: Cancellation, cloud: CloudCopies): Promise<void> {
  const { shell, sale } = cancellation;
  const { shippingOwnerUid: ownerUid, activeStoreId: storeId, selectedProfile } = shell.settings;
  const { activeInventory } = shell.data;
  const profileId = selectedProfile?.id ?? "";
  const known = await cloud.get("sales", sale.id);
  if (!known) throw new Error("sale-missing");
  const itemsToRestore = listItems(known);
  await Promise.all(listRestoredStock(itemsToRestore, activeInventory).map(shell.actions.onProductNeededInCloud));
  const inventoryPlan = buildInventoryPlan({ itemsToRestore, activeInventory });
  const patch = describeCancellation(cancellation, inventoryPlan);
  const parts: CloudVoid["parts"] = [
    { collection: "sales", record: sale, patch },
    ...(await listPartnerChanges({ ...known, id: sale.id }, shell.data.orders, patch, cloud)),
  ];
  const operation = createOutboxOperation({
    storeId,
    profileId,
    entityType: "sale",
    operationType: "cancel",
    entityId: sale.id,
    payload: { originalRecord: sale },
    // Two tills can try within the same millisecond: only one may be taken at its word.
    idempotencyKey: `pos-sale-cancel:${storeId}:${sale.id}:${Date.now()}-${generateShortId()}`,
  });
  const device = { ownerUid, profileId, listRecords: () => activeInventory as never };
  const cloudVoid = {
    parts,
    inventoryPlan,
    audit: describeCancellationLog(cancellation),
    source: "pos-sale-cancel",
  } as const;
  await awaitCloudWrite(() => voidInCloud(operation, device, cloudVoid, cloud));
  await showVoid(shell, parts, cloud, itemsToRestore);
}

/** Shows the void on this device, and a moment later on the others. */
async function showVoid(
  shell: PosShell,
  parts: readonly Pick<VoidPart, "collection" | "record">[],
  cloud: CloudCopies,
  returned: readonly StockLine[] = [],
): Promise<void> {
  const { actions, data, settings } = shell;
  for (const { collection, record } of parts) {
    actions.onCloudRecordsWritten(collection, [{ ...(await cloud.get(collection, record.id)), id: record.id }]);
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
  void actions.onRemoteOperationalModulesChanged(["inventory", "orders", "authorizations"], "pos-sale-canceled");
}
