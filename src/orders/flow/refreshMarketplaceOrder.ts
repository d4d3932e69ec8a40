import { mercadoLibreClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { OrderFlowShell } from "./orderFlowShell";

/** Asks the marketplace again for what it charges and pays out, which is known only days after the sale. */
export async function refreshMarketplaceOrder(
  { id: orderId }: OrderListEntry,
  { settings, actions }: Pick<OrderFlowShell, "settings" | "actions">,
): Promise<void> {
  const { showNotification, onCloudRecordsWritten } = actions;
  try {
    const { ok, order, sale } = await mercadoLibreClient.refreshOrder<StoreRow>({
      ownerUid: settings.shippingOwnerUid.trim(),
      storeId: settings.activeStoreId,
      orderId,
    });
    if (!ok || !order) throw new Error("No se pudo actualizar el pedido.");
    onCloudRecordsWritten("orders", [order]);
    if (sale) onCloudRecordsWritten("sales", [sale]);
    const isPaidOut = toFields(order.marketplace).netReceivableSource === "payment-net-received";
    showNotification(
      isPaidOut
        ? "Pedido conciliado con Mercado Pago."
        : "Pedido actualizado; el neto sigue estimado porque falta el detalle completo del pago.",
    );
  } catch (error) {
    showNotification(describeFailure(error, "No se pudo actualizar el pedido de Mercado Libre."), "error");
  }
}
