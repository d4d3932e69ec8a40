/*
 * Finds a connector's parcel through its order and records a new state for it there. The parcel
 * that the first function returns is what the second one needs, and both work on the account and
 * place of the same opened store.
 */
import { toFields } from "../../src/core/rules/cloudValues";
import type { ConnectorParcelState } from "../../src/shipping/center/shippingTexts";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { OpenedStore } from "../openStore";
import { readText } from "../plainData";
import type { ConnectorParcel } from "../services/carriers";
import { tellDevices } from "../storeChanges";

/** Opens a parcel that a connector delivers. What Quorvi knows of it is stored only in its order. */
export function openConnectorParcel(request: PlainRecord, { account, place }: OpenedStore): ConnectorParcel {
  const [orderId, shipmentId] = [readText(request, "orderId"), readText(request, "shipmentId")];
  const order = orderId ? account.get("orders", orderId) : undefined;
  const shipping = toFields(order?.shipping);
  const providerId = readText(request, "providerId");
  const isThis = shipping.shipmentId === shipmentId && shipping.providerId === providerId;
  // An empty shipment id is refused even if the order's own is empty too. Another store's order
  // gets the same answer as one that doesn't exist.
  if (!order || order.storeId !== place.storeId || !shipmentId || !isThis) {
    throw new ServiceError("NOT_FOUND", "El proveedor no tiene ese envío.");
  }
  // The id is added because `noteParcelState` reads it from the order.
  return { providerId, shipmentId, order: { ...order, id: orderId } };
}

export function noteParcelState(
  { order }: ConnectorParcel,
  { account, place }: OpenedStore,
  state: ConnectorParcelState,
): PlainRecord {
  const now = account.now;
  const orderId = readText(order, "id");
  account.update("orders", orderId, { "shipping.status": state, updatedAt: now });
  tellDevices(account, place.storeId, ["orders"], { now, reason: "shipping-status" });
  // Reads the order again, since the parcel still holds the copy from before the update.
  return { ok: true, shipping: toFields(account.get("orders", orderId)?.shipping) };
}
