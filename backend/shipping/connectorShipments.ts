/*
 * Looks up a connector's parcel by its order, then tracks it, cancels it or describes it for a
 * label. `openConnectorShipment` comes first, since it checks that the parcel belongs to the
 * store. Tracking and cancelling choose a status and leave it to `writeStatus` to store it and
 * tell the devices, while describing only reads.
 */
import { toFields } from "../../src/core/rules/cloudValues";
import { firstText } from "../../src/core/rules/text";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { OpenedStore } from "../openStore";
import { readNumber, readText } from "../plainData";
import { tellDevices } from "../storeChanges";
import type { Shipment } from "./shipments";

/** A parcel that a connector delivers. What is known of it is stored only in its order. */
export interface ConnectorShipment {
  orderId: string;
  order: PlainRecord;
  /**
   * The order's shipping as it was on opening. `writeStatus` doesn't refresh it.
   */
  shipping: PlainRecord;
}

/**
 * The order matters, since tracking moves to the next entry.
 */
const WAY = ["purchased", "label_ready", "in_transit", "out_for_delivery", "delivered"];
const CANCELED = "canceled";
/**
 * "purchase_pending" isn't part of the way, but can be canceled. From "in_transit" on, canceling
 * is refused.
 */
const CANCELLABLE = ["purchase_pending", "purchased", "label_ready"];

export function openConnectorShipment(request: PlainRecord, { account, place }: OpenedStore): ConnectorShipment {
  const [orderId, shipmentId] = [readText(request, "orderId"), readText(request, "shipmentId")];
  const order = orderId ? account.get("orders", orderId) : undefined;
  const shipping = toFields(order?.shipping);
  const isThis = shipping.shipmentId === shipmentId && shipping.providerId === readText(request, "providerId");
  if (!order || order.storeId !== place.storeId || !shipmentId || !isThis) {
    throw new ServiceError("NOT_FOUND", "El proveedor no tiene ese envío.");
  }
  return { orderId, order, shipping };
}

/** Moves the parcel a step further each time that somebody asks where it is, as with the guides of 99Envios. */
export function trackConnectorShipment(shipment: ConnectorShipment, store: OpenedStore): PlainRecord {
  const status = readText(shipment.shipping, "status");
  // "in_transit" becomes "out_for_delivery". After "delivered" there is no next entry, so the
  // status stays. A status that isn't on the way has index -1 and so becomes "purchased", which is
  // why a canceled parcel is excepted first.
  const next = status === CANCELED ? undefined : WAY[WAY.indexOf(status) + 1];
  return writeStatus(shipment, store, next ?? status);
}

export function cancelConnectorShipment(shipment: ConnectorShipment, store: OpenedStore): PlainRecord {
  if (!CANCELLABLE.includes(readText(shipment.shipping, "status"))) {
    throw new ServiceError("FAILED_PRECONDITION", "El paquete ya está en camino y no se puede cancelar.");
  }
  return writeStatus(shipment, store, CANCELED);
}

function writeStatus({ orderId }: ConnectorShipment, { account, place }: OpenedStore, status: string): PlainRecord {
  const now = account.now;
  account.update("orders", orderId, { "shipping.status": status, updatedAt: now });
  tellDevices(account, place.storeId, ["orders"], { now, reason: "shipping-status" });
  // Read again after the update, so that the answer has the new status.
  return { ok: true, shipping: toFields(account.get("orders", orderId)?.shipping) };
}

/** Returns what the parcel's label shows. */
export function describeConnectorShipment({ orderId, order, shipping }: ConnectorShipment): Shipment {
  const customer = toFields(order.customerSnapshot);
  const read = (name: string) => readText(customer, name);
  // The guide number keeps only digits: "AB-20-7" becomes "207", and a text without digits becomes
  // "0". Weight, contents and state are fixed here, not read from the order.
  return {
    guideNumber: firstText(shipping.guideNumber, shipping.shipmentId).replace(/\D/g, "") || "0",
    carrierKey: "envia",
    carrierName: firstText(shipping.carrierName, shipping.providerId),
    accountEmail: "",
    recipient: {
      name: firstText(order.customerName, customer.name),
      document: read("document"),
      phone: read("phone"),
      address: read("address"),
      cityCode: read("cityCode"),
      city: read("city"),
    },
    orderNumber: firstText(order.orderNumber, orderId),
    origin: { city: "" },
    contents: "Productos",
    observation: "NA",
    kg: 1,
    declaredValue: readNumber(order, "total"),
    isCollected: false,
    price: readNumber(shipping, "estimatedPrice"),
    state: "guide_created",
    createdAt: "",
  };
}
