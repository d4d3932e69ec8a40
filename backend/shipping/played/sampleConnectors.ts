/*
 * Simulates the connectors from the order that each call brings along. The parcel's state is the
 * status in the order's shipping data, and neither tracking nor cancellation writes anything: a
 * later call sees a new state only if the order then carries it. Labels do need the store, so
 * getLabel turns the order into a Shipment and adds a link for it within a change.
 */
import { toFields } from "../../../src/core/rules/cloudValues";
import { firstText } from "../../../src/core/rules/text";
import type { ConnectorParcelState } from "../../../src/shipping/center/shippingTexts";
import type { RunChange } from "../../draft";
import { refuse } from "../../errors";
import { readNumber, readText } from "../../plainData";
import type { ConnectorParcel, Connectors } from "../../services/carriers";
import { addLabelLink } from "./labelLinks";
import { sampleApiKey } from "./sampleAccounts";
import type { Shipment } from "./shipments";

/**
 * The order is the route, as findParcelState goes from one entry to the next.
 */
const WAY: readonly ConnectorParcelState[] = [
  ...(["purchased", "label_ready", "in_transit", "out_for_delivery", "delivered"] as const),
];
/**
 * Includes purchase_pending, which isn't part of the way above. From in_transit on, cancelParcel
 * refuses.
 */
const CANCELLABLE: readonly ConnectorParcelState[] = ["purchase_pending", "purchased", "label_ready"];

interface Surroundings {
  change: RunChange;
  backendUrl: string;
}

/**
 * Creates the connectors as the local backend simulates them. They know one key, and no parcels of their own: they go by
 * what the order says.
 */
export const createSampleConnectors = ({ change, backendUrl }: Surroundings): Connectors => ({
  async openAccount(_providerId, apiKey) {
    if (apiKey === sampleApiKey) return apiKey;
    throw refuse("El proveedor no reconoce esa API key.");
  },
  // As with the guides of 99Envios, a parcel has come a step further each time that somebody asks where it is.
  async findParcelState(parcel) {
    const state = readState(parcel);
    // Canceled must be handled first: it isn't on the way, so indexOf gives -1 and the parcel
    // would come back as purchased. That same -1 rightly takes purchase_pending to purchased, the
    // first entry. After delivered there is no entry, so the state stays.
    return state === "canceled" ? state : (WAY[WAY.indexOf(state) + 1] ?? state);
  },
  async cancelParcel(parcel) {
    // Passing this check is the whole cancellation here; the order's status is left to the caller.
    if (!CANCELLABLE.includes(readState(parcel))) {
      throw refuse("El paquete ya está en camino y no se puede cancelar.");
    }
  },
  getLabel: (parcel) => change((draft) => backendUrl + addLabelLink(draft, describeShipment(parcel))),
});

/**
 * The cast checks nothing. A status outside the known ones can't be canceled, and tracking answers
 * it with purchased.
 */
const readState = ({ order }: ConnectorParcel) => readText(toFields(order.shipping), "status") as ConnectorParcelState;

/** Returns what the parcel's label shows. */
function describeShipment({ providerId, shipmentId, order }: ConnectorParcel): Shipment {
  // The label needs a complete Shipment, but an order doesn't have all of it. What is missing gets
  // fixed values, such as 1 kg and the key envia, while the carrier's name still comes from the
  // order or, failing that, the provider's id.
  const shipping = toFields(order.shipping);
  const customer = toFields(order.customerSnapshot);
  const read = (name: string) => readText(customer, name);
  // The guide number keeps only digits: AB-1203 becomes 1203, and an id without digits becomes 0,
  // so it is never empty.
  return {
    guideNumber: firstText(shipping.guideNumber, shipmentId).replace(/\D/g, "") || "0",
    carrierKey: "envia",
    carrierName: firstText(shipping.carrierName, providerId),
    accountEmail: "",
    recipient: {
      name: firstText(order.customerName, customer.name),
      document: read("document"),
      phone: read("phone"),
      address: read("address"),
      cityCode: read("cityCode"),
      city: read("city"),
    },
    orderNumber: firstText(order.orderNumber, order.id),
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
