import { toFields } from "../../core/rules/cloudValues";
import {
  foldStatusText,
  hasCustomOrderBalanceDue,
  isCashOnDeliveryMethod,
  isOnStoreCredit,
  isOrderPaid,
  isVoid,
  shippedOrderStatuses,
} from "../../core/rules/orderState";
import { toTimestampMs } from "../../core/rules/timestamps";
import {
  isBroughtByCarrier,
  isCustomOrderFinished,
  isFinishedForDoor,
  isNotedAsSent,
  isOrderDispatched,
  type OrderWithStatus,
  orderHasShipping,
} from "./orderStatus";

export interface AwaitingOrder extends OrderWithStatus {
  paymentStatus?: unknown;
  sourceType?: unknown;
  saleId?: unknown;
  deliveryMode?: unknown;
  paidAt?: unknown;
  storeConfirmationState?: unknown;
  catalogPayment?: unknown;
}

const paidOrderStatuses = [
  "paid",
  "pagado",
  "pagada",
  "completed",
  "complete",
  "accounted",
  "contabilizado",
  "contabilizada",
  "approved",
  "aprobado",
  "aprobada",
];

export const isPaidStatus = (status: unknown): boolean => paidOrderStatuses.includes(foldStatusText(status));

/** Whether the order stays where it is until somebody in the store does something. */
export function isOrderAwaitingStoreAction(order: AwaitingOrder): boolean {
  return (
    isOrderReadyToDispatch(order) || isPickupExpected(order) || isEndedByRefund(order) || isCashOnDeliveryPending(order)
  );
}

export function isOrderReadyToDispatch(order: AwaitingOrder): boolean {
  const { status, paymentStatus } = order;
  return (
    orderHasShipping(order) &&
    isCustomOrderFinished(order) &&
    !isVoid(order) &&
    !hasLeftForGood(order) &&
    (["pending_shipping", ...shippedOrderStatuses].includes(foldStatusText(status)) ||
      [status, paymentStatus].some(isPaidStatus) ||
      isFinishedForDoor(order) ||
      Boolean(order.saleId) ||
      order.sourceType === "sale")
  );
}

/**
 * Whether nobody has to send the order any more. What is paid at the door takes its stock along when the store sends it, and can
 * be handed over after that: it still has to be sent if only the carrier says that it travels.
 */
function hasLeftForGood(order: AwaitingOrder): boolean {
  const { paymentMethod, saleId, status } = order;
  const isPaidAtDoor = isCashOnDeliveryMethod(paymentMethod) && !saleId;
  return isPaidAtDoor && foldStatusText(status) !== "pending_delivery"
    ? isNotedAsSent(order)
    : isOrderDispatched(order);
}

/** Until it is paid at the door, a parcel has the status "pending_delivery". */
const paidParcelStatuses = shippedOrderStatuses.filter((status) => status !== "pending_delivery");

/**
 * Whether a parcel that was paid before is on its way. Its carrier says when it arrives, or somebody who has heard of that.
 */
export function isPaidParcelUnderway(order: AwaitingOrder): boolean {
  const isSent = paidParcelStatuses.includes(foldStatusText(order.status)) && isOrderDispatched(order);
  return isSent && !isBroughtByCarrier(order) && wasPaidBefore(order);
}

/** Whether the buyer has a parcel that was paid before, by the word of its carrier. What is paid at the door isn't sold yet. */
export function hasPaidParcelArrived(order: AwaitingOrder): boolean {
  const isOpen = ["pending_shipping", ...paidParcelStatuses].includes(foldStatusText(order.status));
  return isOpen && isBroughtByCarrier(order) && wasPaidBefore(order);
}

const wasPaidBefore = (order: AwaitingOrder) => isOrderPaid(order) && !isUnpaidUntilDelivery(order);

/** Whether the buyer has paid for what is ready for them, and nobody has noted that they fetched it. */
export const isPaidPickupAwaitingDelivery = (order: AwaitingOrder): boolean =>
  isCatalogPickup(order) || isPaidWorkAwaitingPickup(order);

const WEEK_MS = 604_800_000;

/** Whether the store still expects that buyer. Work that was finished a week ago is taken for fetched. */
export function isPickupExpected(order: AwaitingOrder, now = Date.now()): boolean {
  return isCatalogPickup(order) || (now - readFinishTime(order) < WEEK_MS && isPaidWorkAwaitingPickup(order));
}

/** Whether nobody has noted that paid work was fetched, and a week has passed since it was finished. */
export const isTakenForFetched = (order: AwaitingOrder): boolean =>
  isPaidWorkAwaitingPickup(order) && !isPickupExpected(order);

const readFinishTime = ({ customOrder }: AwaitingOrder) => toTimestampMs(toFields(customOrder).completedAt) ?? 0;

/** Whether the work is finished and paid, at once or in parts, and nobody sends it. */
export function isPaidWorkAwaitingPickup(order: AwaitingOrder): boolean {
  const { enabled, isCompleted } = toFields(order.customOrder);
  return (
    enabled === true &&
    isCompleted === true &&
    isPaidStatus(order.paymentStatus) &&
    !hasCustomOrderBalanceDue(order) &&
    !isTakenOnCredit(order) &&
    !isVoid(order) &&
    !orderHasShipping(order) &&
    !isNotedAsSent(order)
  );
}

/**
 * Whether finished work on store credit was taken along, as whoever pays later does. What was paid off before it was finished
 * still waits for its owner.
 */
export function isTakenOnCredit(order: AwaitingOrder): boolean {
  const paidAt = toTimestampMs(order.paidAt);
  return isOnStoreCredit(order) && !(paidAt && paidAt <= readFinishTime(order));
}

/** Whether the buyer has paid in the catalog, or by a transfer that the store has confirmed. */
function isCatalogPickup(order: AwaitingOrder): boolean {
  return (
    (isApprovedCatalogPayment(order) || isConfirmedTransfer(order)) &&
    foldStatusText(order.deliveryMode) === "pickup" &&
    foldStatusText(order.status) === "pending_delivery"
  );
}

export function isPaymentAwaitingStoreConfirmation(order: AwaitingOrder): boolean {
  return (
    Boolean(toFields(order.catalogPayment).sessionId) &&
    isPaidOnline(order) &&
    foldStatusText(order.storeConfirmationState) === "pending" &&
    foldStatusText(order.paymentStatus) === "paid_pending_confirmation" &&
    foldStatusText(order.status) === "pending_confirmation"
  );
}

/** Whether the gateway has the buyer's money: then the store can end the order only by giving it back. */
export function isEndedByRefund(order: AwaitingOrder): boolean {
  return isPaymentAwaitingStoreConfirmation(order) || isPaidInVain(order);
}

/** Whether the money came too late: others had bought the goods, or the buyer had ordered the same in another way. */
export function isPaidInVain({ storeConfirmationState, status, catalogPayment }: AwaitingOrder): boolean {
  const isRefused = [storeConfirmationState, status].every((text) =>
    ["stock_unavailable", "repeated"].includes(foldStatusText(text)),
  );
  return isRefused && Boolean(toFields(catalogPayment).sessionId);
}

export function isCashOnDeliveryPending(order: AwaitingOrder): boolean {
  const method = foldStatusText(order.paymentMethod);
  const isStoreCredit = order.sourceType === "layaway" || method.includes("fiado");
  return (
    foldStatusText(order.status) === "pending_delivery" &&
    !isApprovedCatalogPayment(order) &&
    !isStoreCredit &&
    (method === "" || isCashOnDeliveryMethod(method) || isUnpaidUntilDelivery(order))
  );
}

/**
 * Whether the buyer pays at the door. That holds even if an older version let somebody choose another way to pay since.
 */
export function isUnpaidUntilDelivery({ paymentStatus, saleId }: AwaitingOrder): boolean {
  return foldStatusText(paymentStatus) === "pending_delivery" && !saleId;
}

/** Whether the payment provider has the money. */
export function isApprovedCatalogPayment(order: AwaitingOrder): boolean {
  return (
    foldStatusText(order.source) === "catalog_payment" &&
    foldStatusText(order.paymentStatus) === "paid" &&
    foldStatusText(toFields(order.catalogPayment).status) === "approved" &&
    isPaidOnline(order)
  );
}

function isConfirmedTransfer({ catalogPayment, paymentStatus }: AwaitingOrder): boolean {
  const { provider, status } = toFields(catalogPayment);
  return provider === "transfer" && status === "approved" && foldStatusText(paymentStatus) === "paid";
}

function isPaidOnline({ catalogPayment, paymentMethod }: AwaitingOrder): boolean {
  return !["transfer", "cash_on_delivery"].includes(foldStatusText(toFields(catalogPayment).provider || paymentMethod));
}
