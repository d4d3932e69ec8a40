import type { TrackedOrder } from "../../src/catalog/storefront/tracking/trackedOrder";
import { deliveredOrderStatuses, foldStatusText, isVoid } from "../../src/core/rules/orderState";
import { isTakenForFetched } from "../../src/sales/records/awaitingOrders";
import { isBroughtByCarrier, isOrderDispatched, orderHasShipping } from "../../src/sales/records/orderStatus";
import { isRestaurantOrder } from "../../src/sales/records/restaurantOrder";
import { describeKitchenProgress } from "./kitchenProgress";
import { isReturned, type OrderRecords } from "./orderRecords";
import { describeReceipt, endEarly, PAID_STEP, type Progress, toTimeline } from "./orderSteps";

/** The states of an order as its buyer sees them. The first one that applies counts. */
const STATES = {
  stock_unavailable: { label: "Sin existencias", color: "#b91c1c", isOver: false },
  repeated: { label: "Pedido repetido", color: "#b91c1c", isOver: false },
  refunded: { label: "Dinero devuelto", color: "#b91c1c", isOver: true },
  unpaid: { label: "Pago no realizado", color: "#b91c1c", isOver: true },
  canceled: { label: "Cancelado", color: "#b91c1c", isOver: true },
  delivered: { label: "Entregado", color: "#047857", isOver: true },
  shipped: { label: "Enviado", color: "#1d4ed8", isOver: false },
  confirmed: { label: "En preparación", color: "#1d4ed8", isOver: false },
  pending_payment: { label: "Pendiente de pago", color: "#b45309", isOver: false },
  pending_transfer: { label: "Esperando transferencia", color: "#b45309", isOver: false },
  pending_confirmation: { label: "Por confirmar", color: "#b45309", isOver: false },
} as const;

type OrderState = keyof typeof STATES;

const UNPAID = ["declined", "failed", "expired"];
/** The states of orders that won't be fulfilled. */
export const endedOrderStates: readonly string[] = ["stock_unavailable", "repeated", "refunded", "unpaid", "canceled"];

export function describeProgress(records: OrderRecords): Progress {
  if (records.storeOrder && isRestaurantOrder(records.storeOrder)) return describeKitchenProgress(records);
  const state = findState(records);
  const { label, color, isOver } = STATES[state];
  const timeline = endedOrderStates.includes(state)
    ? endEarly(records, label, findEndTime(records))
    : listSteps(records);
  return { statusId: state, statusLabel: label, statusColor: color, terminal: isOver, timeline };
}

function findState(records: OrderRecords): OrderState {
  const { session, buyerOrder = {}, storeOrder } = records;
  const storeStatus = foldStatusText(storeOrder?.status);
  if (storeStatus === "stock_unavailable" || storeStatus === "repeated") return storeStatus;
  const payment = session?.status ?? "";
  if (isReturned(records)) return "refunded";
  if (UNPAID.includes(payment)) return "unpaid";
  // The store's order counts more than the buyer's: an order that a till has taken over may be canceled only there.
  if (isVoid(storeOrder ?? buyerOrder) || ["cancelled", "rejected"].includes(payment)) return "canceled";
  if (isDelivered(records)) return "delivered";
  if (storeOrder && isOrderDispatched(storeOrder)) return "shipped";
  if (isConfirmed(records)) return "confirmed";
  if (payment === "pending_gateway") return "pending_payment";
  return payment === "awaiting_transfer" ? "pending_transfer" : "pending_confirmation";
}

/**
 * Returns true once the buyer has the goods. The store itself seldom ends a parcel that was paid before: its carrier says that it
 * has arrived. Nor does everybody note who has fetched their cake. What a till sells at once, without an order, is in the buyer's
 * hands already.
 */
function isDelivered({ buyerOrder, storeOrder }: OrderRecords): boolean {
  if (storeOrder) {
    const isNoted = deliveredOrderStatuses.includes(foldStatusText(storeOrder.status));
    return isNoted || isBroughtByCarrier(storeOrder) || isTakenForFetched(storeOrder);
  }
  return buyerOrder?.status === "processed" && Boolean(buyerOrder.quorviSaleId);
}

function isConfirmed({ buyerOrder, storeOrder }: OrderRecords): boolean {
  if (buyerOrder?.status === "processed") return true;
  return storeOrder !== undefined && foldStatusText(storeOrder.status) !== "pending_confirmation";
}

function listSteps(records: OrderRecords): TrackedOrder["timeline"] {
  const { session, buyerOrder = {}, storeOrder = {} } = records;
  const isSent = isOrderDispatched(storeOrder) || isDelivered(records);
  const isPaidHere = session !== undefined && session.provider !== "cashondelivery";
  return toTimeline([
    describeReceipt(records),
    isPaidHere && { ...PAID_STEP, isDone: session.status === "approved" },
    { id: "confirmed", label: "Confirmado", isDone: isConfirmed(records), at: buyerOrder.processedAt },
    isForDelivery(records) && { id: "shipped", label: "Enviado", isDone: isSent, at: storeOrder.shippedAt },
    { id: "delivered", label: "Entregado", isDone: isDelivered(records), at: storeOrder.deliveredAt },
  ]);
}

const findEndTime = ({ session, buyerOrder, storeOrder }: OrderRecords): unknown =>
  storeOrder?.canceledAt || buyerOrder?.cancelledAt || session?.updatedAt;

/**
 * Returns true if the order is delivered. Tills write only the parcel, which may have changed since the buyer chose. A
 * restaurant's order has no parcel while the delivery's price is open.
 */
export function isForDelivery({ buyerOrder, storeOrder }: OrderRecords): boolean {
  const order = storeOrder ?? buyerOrder ?? {};
  const hasParcel = Boolean(order.shipping) && !isRestaurantOrder(order);
  return hasParcel ? orderHasShipping(order) : order.deliveryMode === "shipping";
}
