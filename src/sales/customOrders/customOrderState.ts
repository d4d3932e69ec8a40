import { type Fields, toFields } from "../../core/rules/cloudValues";
import { readAskedCollection } from "../../core/rules/envios99Shipment";
import {
  finishedCustomOrderStatuses,
  foldStatusText,
  getMadeToOrderDownPayment,
  hasCustomOrderBalanceDue,
  isCashOnDeliveryMethod,
  isOrderPaid,
  isVoid,
  type PartlyPaidOrder,
} from "../../core/rules/orderState";
import { roundAmount, subtractAmount, toAmount } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, firstText, toText } from "../../core/rules/text";
import { type AwaitingOrder, isOrderReadyToDispatch } from "../records/awaitingOrders";
import { isCashOnDeliveryOrder } from "../records/orderLabels";
import { isCustomOrderFinished, orderHasShipping } from "../records/orderStatus";
import { findSaleForOrder, isSaleOfOrder } from "../records/saleOrderLinks";
import {
  type CustomOrderStatus,
  normalizeCustomOrderStatuses,
  paymentPendingStatus,
  reservedCustomOrderStatusIds,
} from "./customOrderStatuses";

/** What these rules read of an order for something that is made first. Its record comes from every device and version. */
export interface OrderWithWork extends PartlyPaidOrder {
  id?: string;
  storeId?: string;
  status?: unknown;
  orderNumber?: unknown;
  advanceShiftId?: unknown;
  shipping?: unknown;
}

export function getCustomOrderPaidAmount(order: OrderWithWork): number {
  const { amount, paidAmount, payments } = getMadeToOrderDownPayment(order);
  const later = asArray(payments).reduce<number>((sum, payment) => sum + roundAmount(toFields(payment).amount), 0);
  return Math.max(roundAmount(paidAmount ?? order.paidAmount), roundAmount(amount ?? order.downPayment) + later);
}

/**
 * Whether the buyer still has to pay the rest, and does so at the door. A carrier that was asked to collect nothing
 * brings no money: the buyer goes on owing it to the store.
 */
export function isBalancePaidAtDoor(order: OrderWithWork): boolean {
  const isCollected = readAskedCollection(order) ?? true;
  return isCollected && isCashOnDeliveryMethod(order.paymentMethod) && hasCustomOrderBalanceDue(order);
}

/** What changes with the total of an order that was paid in part: the rest, and never what was paid. */
export function describeNewBalance(order: OrderWithWork, total: number): Fields {
  const advance = getMadeToOrderDownPayment(order);
  if (advance.enabled !== true) return {};
  const remainingAmount = subtractAmount(total, getCustomOrderPaidAmount(order));
  const balance = { remainingAmount, pendingAccountingAmount: remainingAmount };
  const status = remainingAmount > 0 ? "pending_balance" : "paid";
  return { pendingAccountingAmount: remainingAmount, madeToOrderDownPayment: { ...advance, ...balance, status } };
}

/** Finished work once its price has changed: it waits for what is owed now, or for nothing but its owner. */
export function followBalance(work: Fields, isOwed: boolean, now: string): Fields {
  if (!isWorkDone({ customOrder: work })) return work;
  if (!isOwed) return { ...work, isCompleted: true, completedAt: work.completedAt || now };
  const { id: statusId, label: statusLabel, color: statusColor } = paymentPendingStatus;
  return { ...work, statusId, statusLabel, statusColor, isCompleted: false, completedAt: null };
}

const HANDED_OVER = "delivered";

/** Work that was ready when somebody bought it: nobody has to make it. */
export const describeHandedOverWork = ({ statusHistory }: Fields, now: string): Fields => {
  const step = { statusId: HANDED_OVER, statusLabel: "Entregado" };
  const history = [...asArray(statusHistory), { ...step, changedAt: now }];
  return { ...step, isCompleted: true, completedAt: now, lastStatusChangedAt: now, statusHistory: history };
};

export const isWorkHandedOver = ({ statusId }: Fields): boolean => statusId === HANDED_OVER;

export const readStatusId = ({ customOrder }: OrderWithWork) => toText(toFields(customOrder).statusId).trim();

/** Whether nothing is left to make, whatever is still to be paid. */
export const isWorkDone = (order: OrderWithWork): boolean =>
  readStatusId(order) === paymentPendingStatus.id || isCustomOrderFinished(order);

/** Whether each payment counts when it is taken, so that the order never becomes a sale. */
export function isCustomOrderPaidInParts(order: OrderWithWork): boolean {
  return getMadeToOrderDownPayment(order).enabled === true || hasCustomOrderBalanceDue(order);
}

/** The work is done, and somebody still has to pay the rest. */
export function isAwaitingCustomOrderFinalPayment(order: OrderWithWork): boolean {
  return readStatusId(order) === paymentPendingStatus.id && hasCustomOrderBalanceDue(order);
}

/** The total that the order names, else the sum of its lines. */
export function getCustomOrderTotal(order: Fields): number {
  const total = toAmount(order.total ?? order.totalAmount ?? order.amount);
  if (total > 0) return total;
  const extras = getCustomOrderShippingAmount(order) + toAmount(order.cardSurchargeAmount);
  return Math.max(0, getCustomOrderSubtotal(order) - toAmount(order.discountAmount) + extras);
}

export function getCustomOrderSubtotal(order: Fields): number {
  const subtotal = toAmount(order.subtotal ?? toFields(order.customOrder).subtotal);
  if (subtotal > 0) return subtotal;
  return asArray(order.items)
    .map(toFields)
    .reduce((sum, { price, salePrice, unitPrice, quantity }) => {
      return sum + toAmount(price ?? salePrice ?? unitPrice) * toAmount(quantity);
    }, 0);
}

export function getCustomOrderShippingAmount(order: Fields): number {
  const { shippingAmount, shippingValue } = toFields(order.customOrder);
  return toAmount(toFields(order.shipping).amount ?? shippingAmount ?? shippingValue ?? order.shippingAmount);
}

/** Whether the buyer pays when the order is handed over. Older orders say it only among the details of the work. */
export function isCustomOrderPaidAtDoor(order: Fields): boolean {
  const paymentMethod = order.paymentMethod || toFields(order.customOrder).paymentMethod;
  return isCashOnDeliveryOrder({ ...order, paymentMethod });
}

export function customOrderShips(order: Fields): boolean {
  const { guideNumber, providerRef, status } = toFields(toFields(order.customOrder).envios99);
  return (
    orderHasShipping(order) ||
    getCustomOrderShippingAmount(order) > 0 ||
    Boolean(guideNumber || providerRef || status === "guide_created") ||
    isCustomOrderPaidAtDoor(order)
  );
}

/**
 * The steps that an order can be in, of a store's list. What is sent is over only with a shipping step, where the store has
 * any; what is done and isn't paid yet ends with its payment.
 */
export function getCustomOrderStatusesForOrder(
  statuses: readonly CustomOrderStatus[],
  order: Fields,
  { includeDeliveryStatuses = true } = {},
): CustomOrderStatus[] {
  const ships = includeDeliveryStatuses && customOrderShips(order);
  const offered = statuses.filter(
    ({ id, hidden, requiresShipping }) =>
      !hidden && !reservedCustomOrderStatusIds.includes(id) && (ships || !requiresShipping),
  );
  const endsWithShipping = ships && offered.some(({ requiresShipping }) => requiresShipping);
  const steps = offered.map((status) =>
    endsWithShipping && status.id === "done" ? { ...status, final: false } : status,
  );
  // An order whose rest was paid at the last step stays there: any other step would say that it is still being made.
  const isDoneAndOwed = hasCustomOrderBalanceDue(order) && isWorkDone(order);
  const endsWithPayment = isDoneAndOwed || readStatusId(order) === paymentPendingStatus.id;
  const isPaymentOffered = steps.some(({ id }) => id === paymentPendingStatus.id);
  return endsWithPayment && !isPaymentOffered ? [...steps, paymentPendingStatus] : steps;
}

/** The step that an order is in, by the store's list from when it was made. Undefined where that offers none. */
export function getCurrentCustomOrderStatus(order: Fields): CustomOrderStatus | undefined {
  const { statuses, statusLabel, statusColor } = toFields(order.customOrder);
  const id = readStatusId(order);
  if (reservedCustomOrderStatusIds.includes(id)) {
    const label = firstText(statusLabel, id);
    return { ...paymentPendingStatus, id, label, color: firstText(statusColor), requiresShipping: true };
  }
  const offered = getCustomOrderStatusesForOrder(normalizeCustomOrderStatuses(statuses), order);
  return offered.find((status) => status.id === id) ?? offered.find(({ initial }) => initial) ?? offered[0];
}

/** Nothing is left to make, and nothing to pay of what was paid in parts. */
export function isCustomOrderCompleted(order: OrderWithWork, statuses: readonly CustomOrderStatus[]): boolean {
  const customOrder = toFields(order.customOrder);
  const { isCompleted, completedAt, statusId, statusLabel } = customOrder;
  if (isCompleted === true || completedAt) return true;
  const status = foldStatusText(statusId || statusLabel);
  if (reservedCustomOrderStatusIds.includes(status)) return true;
  if (hasCustomOrderBalanceDue(order)) return false;
  // The store may have removed the step since: then the order's own list still has it.
  const steps = [...statuses, ...asArray(customOrder.statuses), paymentPendingStatus].map(toFields);
  const known = steps.find(({ id, label }) => [id, label].some((name) => foldStatusText(name) === status));
  return known ? known.final === true : finishedCustomOrderStatuses.includes(status);
}

/** What the shop is making, or still has to begin. */
export function isOpenCustomOrder(order: OrderWithWork, statuses: readonly CustomOrderStatus[]): boolean {
  const isMade = toFields(order.customOrder).enabled === true;
  return isMade && !isVoid(order) && !isCustomOrderCompleted(order, statuses);
}

/** Whether nobody has ended the order: it is being made, or is finished and still has to travel. */
export function isCustomOrderUnderway(order: AwaitingOrder): boolean {
  const { customOrder, status } = order;
  const { enabled, isCompleted } = toFields(customOrder);
  const isOver = isVoid({ status }) || ["delivered", "completed"].includes(foldStatusText(status).trim());
  return Boolean(enabled) && !isOver && (isCompleted !== true || isOrderReadyToDispatch(order));
}

/** The sale that the order's money is counted in. */
export function findCustomOrderSale<Sale extends StoreRow>(order: StoreRow, sales: readonly Sale[]): Sale | null {
  const sale = findSaleForOrder(order, sales, order.storeId ?? "");
  return sale && isSaleOfOrder(sale, order) ? sale : null;
}

/**
 * Whether an order that has reached this step is to be counted as a sale: once its work is done and it is paid, or once it
 * is brought to whom pays at the door.
 */
export function shouldCreateCustomOrderSale(order: StoreRow, status?: Partial<CustomOrderStatus>): boolean {
  const { enabled, isCompleted, completedAt, paymentMethod } = toFields(order.customOrder);
  if (!order.id || enabled !== true || isCustomOrderPaidInParts(order) || isVoid(order)) return false;
  if (findCustomOrderSale(order, asArray(order.sales) as StoreRow[])) return false;
  if (isCustomOrderPaidAtDoor(order)) {
    const isBrought = status?.final === true && status.requiresShipping === true;
    return isBrought || (status?.id ?? readStatusId(order)) === "delivered";
  }
  const isDone = status?.final === true || isCompleted === true || Boolean(completedAt);
  return isDone && isOrderPaid({ ...order, paymentMethod: order.paymentMethod || paymentMethod });
}

interface CustomOrderPaymentEntry extends Fields {
  id: string;
  amount: number;
  date: string;
  label: string;
  profileName: string;
  /** The shift at the till that took it; empty where none was open. */
  shiftId: string;
  /** With its account, as store credit has them. Missing for a payment that is in the account of the advance. */
  paymentMethod?: unknown;
}

/** The end of that payment's id. */
const LAST_PAYMENT = "balance-payment";

/** All that was paid for the order so far, the oldest first. */
export function getCustomOrderPaymentHistory(order: Fields): CustomOrderPaymentEntry[] {
  const advance = getMadeToOrderDownPayment(order);
  const orderId = firstText(order.id, order.orderNumber) || "custom-order";
  const profileName = firstText(order.profileNameSnapshot, order.profileName, order.sellerName);
  const describe = (name: string, label: string, amount: number, date: string, shiftId: unknown) => ({
    id: `${orderId}-${name}`,
    label,
    amount,
    date,
    createdAt: date,
    profileName,
    shiftId: firstText(shiftId),
  });
  const startedAt = firstText(advance.createdAt, order.createdAt, order.date);
  const initial = describe(
    "initial-payment",
    "Abono inicial",
    roundAmount(advance.amount ?? order.downPayment),
    startedAt,
    order.advanceShiftId,
  );
  const later = asArray(advance.payments)
    .map(toFields)
    .map((payment, position) => ({
      ...payment,
      id:
        firstText(payment.id, payment.clientMutationId) ||
        `${firstText(order.id) || "custom-order"}-payment-${position + 1}`,
      amount: roundAmount(payment.amount),
      date: firstText(payment.date, payment.createdAt, payment.updatedAt),
      label: firstText(payment.label, payment.note) || "Abono adicional",
      profileName: firstText(payment.profileName, payment.receivedBy),
      shiftId: firstText(payment.shiftId),
    }));
  const listed = [initial, ...later].filter(({ amount }) => amount > 0);
  const rest = getCustomOrderPaidAmount(order) - listed.reduce((sum, { amount }) => sum + amount, 0);
  const paidAt = firstText(advance.balancePaidAt);
  if (rest > 0 && paidAt) {
    const final = describe(LAST_PAYMENT, "Pago final", rest, paidAt, advance.balanceShiftId);
    listed.push({ ...toFields(advance.balancePayment), ...final });
  }
  const atDoor = paidAt && isCashOnDeliveryMethod(order.paymentMethod) ? getUnreceivedAmount(order) : 0;
  if (atDoor > 0)
    listed.push({ ...describe("door-payment", "Pagado al recibir", atDoor, paidAt, ""), profileName: "" });
  const getTime = ({ date }: CustomOrderPaymentEntry) => Date.parse(date) || 0;
  return listed.sort((one, other) => getTime(one) - getTime(other));
}

/** The payment that ended the order, where one did: what the store itself was paid then. */
export const findLastPayment = (order: OrderWithWork): CustomOrderPaymentEntry | undefined =>
  getCustomOrderPaymentHistory({ ...order }).find(({ id }) => id.endsWith(LAST_PAYMENT));

/** What of the price never came to the store itself. */
const getUnreceivedAmount = (order: Fields) => subtractAmount(toAmount(order.total), getCustomOrderPaidAmount(order));
