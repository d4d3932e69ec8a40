import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { isRecord, toFields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText } from "../../core/rules/text";
import type { OrderRecord } from "../../sales/records/saleRecords";
import { repeatUnanswered } from "../commit/repeatUnanswered";
import { leaveToOperation } from "../commit/restaurantBills";
import type { PosStores } from "../sale/posSaleState";
import { describeWaitingGuide, offerPostSaleGuide } from "../shipping/postSaleGuide";
import { getPendingTransferId } from "./manualTransfer";
import { takeFromTill } from "./takeFromTill";

const FAILURE = "No se pudo confirmar el pago. Revisa el inventario e intenta nuevamente.";

/** The store has seen the buyer's money in its account: the cloud makes the sale and the order, once however often it is asked. */
export async function confirmCatalogTransfer(stores: PosStores, order: StoreRow): Promise<void> {
  const { sale, shell } = stores;
  const { settings, actions } = shell.getState();
  const sessionId = getPendingTransferId(order);
  if (leaveToOperation(stores, order, "Confirma el pago de este pedido desde Operación.") || !sessionId) return;
  try {
    const { shippingOwnerUid: ownerUid, activeStoreId: storeId } = settings;
    const confirm = async () => {
      const { catalogClient } = await import("../../core/backend/backendClients");
      return catalogClient.confirmTransfer({ ownerUid, storeId, sessionId });
    };
    const answer = toFields(await repeatUnanswered(() => awaitCloudWrite(confirm)));
    const sold = isRecord(answer.order) && answer.order.id ? (answer.order as OrderRecord & StoreRow) : undefined;
    takeFromTill(stores, order);
    sale.setState({ dialog: null });
    const guide = describeWaitingGuide(stores, sold);
    actions.showNotification(`Pago confirmado. Venta y pedido creados correctamente.${guide}`, "success");
    if (sold) {
      actions.onCloudRecordsWritten("orders", [sold]);
      offerPostSaleGuide(stores, sold);
    }
  } catch (error) {
    actions.showNotification(firstText(toFields(error).message) || FAILURE, "error");
  }
  await actions.onRefreshCatalogOrders().catch(() => 0);
}
