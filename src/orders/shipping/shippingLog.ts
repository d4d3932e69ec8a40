import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import type { ShippingDesk } from "./shippingDesk";

/** An entry for the administrators: who did what about an order's parcel. */
export function buildShippingLog(
  { shell }: ShippingDesk,
  order: StoreRow,
  change: { id: string; type: string; date: string },
) {
  const { activeStoreId, selectedProfile } = shell.getState().settings;
  const profileName = selectedProfile?.name ?? "";
  return {
    ...change,
    storeId: activeStoreId,
    status: "completed",
    provider: "99envios",
    orderId: order.id,
    orderNumber: toText(order.orderNumber),
    profileId: selectedProfile?.id ?? "",
    profileName,
    profileNameSnapshot: profileName,
  };
}
