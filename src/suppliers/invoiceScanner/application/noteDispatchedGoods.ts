import type { TeamProfile } from "../../../core/rules/profiles";
import { appendInventoryMovementLog } from "../../../inventory/movements/movementLog";
import type { DispatchedGoods } from "../scannerPanel";
import { getDispatchId } from "../scanRequests";

/** For this device's report, as what comes in by hand: it can do without a network. */
export function noteDispatchedGoods(
  storeId: string,
  scanId: string,
  dispatched: readonly DispatchedGoods[],
  profile: Pick<TeamProfile, "id" | "name"> | null,
): void {
  for (const { productId, componentId, name, quantity, documentNumber } of dispatched) {
    appendInventoryMovementLog(storeId, {
      type: "invoice_dispatch",
      changeId: getDispatchId(scanId),
      productId,
      productNameSnapshot: name,
      difference: -quantity,
      ...(componentId && { itemType: "component", componentId }),
      reference: documentNumber || "Factura",
      profileId: profile?.id ?? "",
      profileName: profile?.name ?? "",
      createdAt: new Date().toISOString(),
    });
  }
}
