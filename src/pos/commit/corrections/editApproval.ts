import { getCloudTime } from "../../../core/backend/cloudTime";
import type { AuthorizationLog } from "../../../customers/authorizations/authorizationLog";
import type { InventoryTransactionClient } from "../../../inventory/stock/inventoryTransactionClient";
import { CloudCopies } from "../../../local-first/sync/cloudCopies";
import { isCorrectedInTime, isEditApproval } from "../../../sales/records/saleCorrections";
import type { SaleRecord } from "../../../sales/records/saleRecords";
import { mayApproveDiscounts } from "../../sale/posDerived";
import type { PosShell } from "../../sale/posShell";
import { type CloudChange, getCloudPlace } from "../inCloud/cloudTransaction";
import { EditRefusal, expectUnchanged } from "./transactionEditKind";

/**
 * The administrators' yes that this profile changes a sale by; undefined for whoever needs none and has none. One that
 * isn't needed is used up as well: it would otherwise let them change the sale again days later.
 */
export async function findEditApproval(
  { data, settings }: PosShell,
  sale: SaleRecord,
): Promise<AuthorizationLog | undefined> {
  const profileId = settings.selectedProfile?.id ?? "";
  const cloud = new CloudCopies(settings.shippingOwnerUid);
  for (const { id } of data.authorizationLogs.filter((log) => isEditApproval(log, sale.id, profileId))) {
    // Another device of the same person may have used the approval.
    const stored = await cloud.get("authorization_logs", id);
    if (isEditApproval(stored, sale.id, profileId)) return { ...stored, id } as AuthorizationLog;
  }
  if (mayApproveDiscounts(settings)) return undefined;
  const isInTime = [new Date().toISOString(), getCloudTime()].some((now) =>
    isCorrectedInTime(sale.createdAt || sale.date, now),
  );
  if (isInTime) return undefined;
  const elsewhere = settings.restaurantMode ? "" : ", o en Pedidos si es de otro día";
  throw new EditRefusal(
    `Ya no puedes cambiar esta venta sin autorización. Toca «Pedir edición» en la lista del día${elsewhere}.`,
  );
}

/** Marks the approval as used. It counts once, and only with the change that it was given for. */
export function spendEditApproval(
  client: InventoryTransactionClient,
  commit: CloudChange,
  approval: AuthorizationLog,
): AuthorizationLog {
  const { selectedProfile } = commit.shell.settings;
  const now = getCloudTime();
  const use = {
    consumedAt: now,
    consumedByProfileId: selectedProfile?.id ?? "",
    consumedByProfileName: selectedProfile?.name ?? "",
    updatedAt: now,
  };
  const unchanged = expectUnchanged(approval, ["status", "updatedAt"]);
  client.update(getCloudPlace(commit, "authorization_logs", approval.id), use, unchanged);
  return { ...approval, ...use };
}
