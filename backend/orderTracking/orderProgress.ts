import type { TrackedOrder } from "../../src/catalog/storefront/tracking/trackedOrder";
import { deliveredOrderStatuses, foldStatusText, isVoid } from "../../src/core/rules/orderState";
import { toTimestampMs } from "../../src/core/rules/timestamps";
import { isOrderDispatched, orderHasShipping } from "../../src/sales/records/orderStatus";
import type { CheckoutSession } from "../catalogCheckout/checkoutSessions";
import type { PlainRecord } from "../firestore/values";

/** All that is written about one order of a buyer. Each may be missing; see `catalogCheckout/catalogOrders`. */
export interface OrderRecords {
  session?: CheckoutSession;
  buyerOrder?: PlainRecord;
  storeOrder?: PlainRecord;
}

/** How far the order is, in the order in which a buyer meets them. The first that is true counts. */
const STATES = {
  stock_unavailable: { label: "Sin existencias", color: "#b91c1c", isOver: false },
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

const REFUNDED = ["refunded", "chargeback"];
const UNPAID = ["declined", "failed", "expired"];
const ENDED = ["stock_unavailable", "refunded", "unpaid", "canceled"];

type Progress = Pick<TrackedOrder, "statusId" | "statusLabel" | "statusColor" | "terminal" | "timeline">;

export function describeProgress(records: OrderRecords): Progress {
  const state = findState(records);
  const { label, color, isOver } = STATES[state];
  const timeline = ENDED.includes(state) ? endEarly(records, label) : listSteps(records);
  return { statusId: state, statusLabel: label, statusColor: color, terminal: isOver, timeline };
}

function findState(records: OrderRecords): OrderState {
  const { session, buyerOrder = {}, storeOrder } = records;
  if (storeOrder && foldStatusText(storeOrder.status) === "stock_unavailable") return "stock_unavailable";
  const payment = session?.status ?? "";
  if (REFUNDED.includes(payment)) return "refunded";
  if (UNPAID.includes(payment)) return "unpaid";
  // The store's word counts more: an order that a till has taken on may be cancelled there alone.
  if (isVoid(storeOrder ?? buyerOrder) || ["cancelled", "rejected"].includes(payment)) return "canceled";
  if (isDelivered(records)) return "delivered";
  if (storeOrder && isOrderDispatched(storeOrder)) return "shipped";
  if (isConfirmed(records)) return "confirmed";
  if (payment === "pending_gateway") return "pending_payment";
  return payment === "awaiting_transfer" ? "pending_transfer" : "pending_confirmation";
}

/** What a till sells at once, without an order, the buyer has in their hands. */
function isDelivered({ buyerOrder, storeOrder }: OrderRecords): boolean {
  if (storeOrder) return deliveredOrderStatuses.includes(foldStatusText(storeOrder.status));
  return buyerOrder?.status === "processed" && Boolean(buyerOrder.quorviSaleId);
}

function isConfirmed({ buyerOrder, storeOrder }: OrderRecords): boolean {
  if (buyerOrder?.status === "processed") return true;
  return storeOrder !== undefined && foldStatusText(storeOrder.status) !== "pending_confirmation";
}

interface Step {
  id: string;
  label: string;
  isDone: boolean;
  at?: unknown;
}

function listSteps(records: OrderRecords): TrackedOrder["timeline"] {
  const { session, buyerOrder = {}, storeOrder = {} } = records;
  const isSent = isOrderDispatched(storeOrder) || isDelivered(records);
  const isPaidHere = session !== undefined && session.provider !== "cashondelivery";
  const steps: (Step | false)[] = [
    describeReceipt(records),
    isPaidHere && { id: "paid", label: "Pago recibido", isDone: session.status === "approved" },
    { id: "confirmed", label: "Confirmado", isDone: isConfirmed(records), at: buyerOrder.processedAt },
    isForDelivery(records) && { id: "shipped", label: "Enviado", isDone: isSent, at: storeOrder.shippedAt },
    { id: "delivered", label: "Entregado", isDone: isDelivered(records), at: storeOrder.deliveredAt },
  ];
  const wanted = steps.filter((step) => step !== false);
  const next = wanted.findIndex(({ isDone }) => !isDone);
  const current = next < 0 ? wanted.length - 1 : next;
  return wanted.map((step, place) => toTimelineStep(step, place === current));
}

/** Nothing more will come of it. */
function endEarly(records: OrderRecords, label: string): TrackedOrder["timeline"] {
  const { session, buyerOrder = {}, storeOrder = {} } = records;
  const at = storeOrder.canceledAt || buyerOrder.cancelledAt || session?.updatedAt;
  const end = { id: "ended", label, isDone: true, at };
  return [toTimelineStep(describeReceipt(records), false), toTimelineStep(end, true)];
}

const describeReceipt = ({ session, buyerOrder, storeOrder }: OrderRecords): Step => ({
  id: "received",
  label: "Pedido recibido",
  isDone: true,
  at: session?.createdAt ?? (buyerOrder ?? storeOrder)?.createdAt,
});

const toTimelineStep = ({ id, label, isDone, at }: Step, current: boolean) => ({
  id,
  label,
  complete: isDone,
  current,
  changedAt: isDone ? toIsoTime(at) : "",
});

/** An order that a till has made of the buyer's says it by its shipping alone. */
export function isForDelivery({ buyerOrder, storeOrder }: OrderRecords): boolean {
  const { deliveryMode } = storeOrder ?? buyerOrder ?? {};
  return deliveryMode ? deliveryMode === "shipping" : storeOrder !== undefined && orderHasShipping(storeOrder);
}

/** Devices and functions write times in different forms. */
export function toIsoTime(value: unknown): string {
  const time = toTimestampMs(value);
  return time === undefined ? "" : new Date(time).toISOString();
}
