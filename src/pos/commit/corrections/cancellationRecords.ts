import type { InventoryPlanEntry } from "../../../goods/stock/inventoryPlan";
import { describeMovedStock } from "../../../goods/stock/movedStock";
import { dropRecordStamps } from "../../../local-first/recordStamps";
import type { SaleRecord } from "../../../sales/records/saleRecords";
import type { PosShell } from "../../sale/posShell";

/** A sale on its way to be void. */
export interface Cancellation {
  shell: PosShell;
  sale: SaleRecord;
  reason: string;
  canceledAt: string;
  /** The turn whose drawer the money comes out of; empty where none is open. */
  giverId: string;
}

/** The changed fields of the sale. */
export function describeCancellation(
  { shell, reason, canceledAt, giverId }: Cancellation,
  inventoryPlan: readonly InventoryPlanEntry[],
) {
  const { selectedProfile } = shell.settings;
  return {
    status: "canceled",
    canceledAt,
    cancelReason: reason,
    canceledByProfileId: selectedProfile?.id ?? "",
    canceledByProfileName: selectedProfile?.name || "Perfil",
    canceledByRole: selectedProfile?.role || "admin",
    ...(giverId && { canceledShiftId: giverId }),
    inventoryRollbackPlan: describeMovedStock(inventoryPlan),
    updatedAt: canceledAt,
  };
}

/** An entry for the store's log of corrections. */
export function describeCancellationLog({ shell, sale, reason, canceledAt }: Cancellation) {
  const { selectedProfile } = shell.settings;
  return {
    type: "sale_cancellation",
    saleId: sale.id,
    orderNumber: sale.orderNumber ?? "",
    reason,
    profileId: selectedProfile?.id ?? "",
    profileName: selectedProfile?.name || "Perfil",
    originalSale: dropRecordStamps(sale),
    date: canceledAt,
  };
}
