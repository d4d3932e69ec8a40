import { toFields } from "../../core/rules/cloudValues";
import { firstText, toLowerText, toText } from "../../core/rules/text";
import type { StoreRow } from "../../pos/sale/posShell";

/** An order whose parcel a carrier knows. */
export interface RecentShipment {
  order: StoreRow;
  shipping: { shipmentId: string; providerId: string; guideNumber: string; status: string; statusLabel: string };
}

const MOST_SHIPMENTS = 100;

/** The newest first. */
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
  const { shipmentId, providerId, guideNumber, status, statusLabel } = toFields(shipping);
  return {
    shipmentId: firstText(shipmentId),
    providerId: firstText(providerId),
    guideNumber: firstText(guideNumber),
    status: firstText(status),
    statusLabel: firstText(statusLabel),
  };
}

export function findShipments(shipments: readonly RecentShipment[], search: string): readonly RecentShipment[] {
  const wanted = toLowerText(search).trim();
  if (!wanted) return shipments;
  return shipments.filter(({ order, shipping: { guideNumber, providerId, status } }) =>
    [order.orderNumber, order.id, guideNumber, providerId, status].some((text) => toLowerText(text).includes(wanted)),
  );
}
