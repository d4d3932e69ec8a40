import type { TeamProfile } from "../../../core/rules/profiles";
import { appendInventoryMovementLog } from "../../../inventory/movements/movementLog";
import type { DispatchedGoods } from "../scannerPanel";

/** For this device's report of movements, as what comes in by hand. A purchase or a sale is there by itself. */
export function noteDispatchedGoods(
  storeId: string,
  dispatched: readonly DispatchedGoods[],
  profile: Pick<TeamProfile, "id" | "name"> | null,
): void {
  for (const { productId, componentId, name, quantity, documentNumber } of dispatched) {
    appendInventoryMovementLog(storeId, {
      type: "invoice_dispatch",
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
