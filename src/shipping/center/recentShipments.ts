import { toFields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText, toLowerText, toText } from "../../core/rules/text";
import { shipmentStatusLabels } from "./shippingTexts";

/** An order whose parcel is known to a carrier. */
export interface RecentShipment {
  order: StoreRow;
  shipping: {
    shipmentId: string;
    /** The id of the connector. Empty for parcels that were sent with 99Envios. */
    providerId: string;
    providerName: string;
    guideNumber: string;
    status: string;
    statusText: string;
  };
}

const MOST_SHIPMENTS = 100;

/** Lists the latest shipments, newest first. */
export function listRecentShipments(orders: readonly StoreRow[]): RecentShipment[] {
  const getMoment = ({ createdAt, date }: StoreRow) => toText(createdAt || date);
  return orders
    .filter(({ shipping }) => toFields(shipping).shipmentId)
    .map((order) => ({ order, moment: getMoment(order) }))
    .sort((a, b) => (a.moment === b.moment ? 0 : a.moment < b.moment ? 1 : -1))
    .slice(0, MOST_SHIPMENTS)
    .map(({ order }) => ({ order, shipping: readShipping(order.shipping) }));
}

function readShipping(shipping: unknown): RecentShipment["shipping"] {
  const { shipmentId, providerId, providerLabel, provider, guideNumber, status, statusLabel } = toFields(shipping);
  return {
    shipmentId: firstText(shipmentId),
    providerId: firstText(providerId),
    providerName: firstText(providerId, providerLabel, provider),
    guideNumber: firstText(guideNumber),
    status: firstText(status),
    // 99Envios has states of its own and gives a text for each.
    statusText: firstText(shipmentStatusLabels[firstText(status)], statusLabel, status),
  };
}

export function findShipments(shipments: readonly RecentShipment[], search: string): readonly RecentShipment[] {
  const wanted = toLowerText(search).trim();
  if (!wanted) return shipments;
  return shipments.filter(({ order, shipping: { guideNumber, providerName, status } }) =>
    [order.orderNumber, order.id, guideNumber, providerName, status].some((text) => toLowerText(text).includes(wanted)),
  );
}
