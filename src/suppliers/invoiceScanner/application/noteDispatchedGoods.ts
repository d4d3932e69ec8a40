import type { TeamProfile } from "../../../core/rules/profiles";
import { appendInventoryMovementLog } from "../../../inventory/movements/movementLog";
import type { DispatchedGoods } from "../scannerPanel";
import { getDispatchId } from "../scanRequests";

/**
 * Notes the goods on this device for its stock report, like goods that are moved by hand. The report then works without
 * a network.
 */
export function noteDispatchedGoods(
  storeId: string,
  scanId: string,
  dispatched: readonly DispatchedGoods[],
  profile: Pick<TeamProfile, "id" | "name"> | null,
): void {
  const said = {
    type: "invoice_dispatch",
    changeId: getDispatchId(scanId),
    profileId: profile?.id ?? "",
    profileName: profile?.name ?? "",
    createdAt: new Date().toISOString(),
  };
  const entries = dispatched.map(({ productId, componentId, name, quantity, documentNumber }) => ({
    ...said,
    productId,
    productNameSnapshot: name,
    difference: -quantity,
    ...(componentId && { itemType: "component", componentId }),
    reference: documentNumber || "Factura",
  }));
  appendInventoryMovementLog(storeId, ...entries);
}
