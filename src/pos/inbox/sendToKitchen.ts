import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { describeFailure } from "../../core/backend/refusals";
import type { StoreRow } from "../../core/rules/storeRow";
import { repeatUnanswered } from "../commit/inCloud/repeatUnanswered";
import type { PosStores } from "../sale/posSaleState";
import { takeFromTill } from "./takeFromTill";

/** What the restaurant has agreed on with a guest whose order it brings. */
export interface AgreedDelivery {
  address: string;
  deliveryFee: number;
}

const FAILURE = "No fue posible enviar el pedido a cocina.";

/** Sends a guest's order from the inbox to the kitchen, once however often it is asked. False if it is still in the inbox. */
export async function sendToKitchen(stores: PosStores, order: StoreRow, agreed?: AgreedDelivery): Promise<boolean> {
  const { settings, actions } = stores.shell.getState();
  const { shippingOwnerUid: ownerUid, activeStoreId: storeId, selectedProfile } = settings;
  const request = { ownerUid, storeId, profileId: selectedProfile?.id ?? "", orderId: order.id, ...agreed };
  const send = async () => {
    const { restaurantClient } = await import("../../core/backend/backendClients");
    return restaurantClient.restaurantOrderSendFromInbox(request);
  };
  try {
    await repeatUnanswered(() => awaitCloudWrite(send));
    takeFromTill(stores, order);
    actions.showNotification("Pedido enviado a cocina. Cóbralo en Operación.", "success");
    return true;
  } catch (error) {
    actions.showNotification(describeFailure(error, FAILURE), "error");
    return false;
  } finally {
    await actions.onRefreshCatalogOrders().catch(() => 0);
  }
}
