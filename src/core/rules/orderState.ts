import { type Fields, toFields } from "./cloudValues";
import { readAskedCollection, type ShippedOrder } from "./envios99Shipment";
import type { SplitPaymentMethod } from "./methodNames";
import { isNothingShown } from "./money";
import { readAmount, roundAmount, toAmount } from "./recordAmounts";
import { normalizeSearchText } from "./search";
import { asArray, firstText, removeAccents, toLowerText, toText } from "./text";

/** What an order says of its payments, where what was paid in advance is a part of it. */
export interface PartlyPaidOrder {
  /** All that TypeScript knows of a row of the device's lists. */
  id?: unknown;
  total?: unknown;
  totalAmount?: unknown;
  amount?: unknown;
  paymentMethod?: unknown;
  paymentStatus?: unknown;
  paidAmount?: unknown;
  downPayment?: unknown;
  pendingAccountingAmount?: unknown;
  madeToOrderDownPayment?: unknown;
  customOrder?: unknown;
}

/** Where a sale or an order says how far it has come. Shops, carriers and marketplaces write it, in two languages. */
export interface TransactionState extends PartlyPaidOrder, ShippedOrder {
  status?: unknown;
  orderStatus?: unknown;
  deliveryStatus?: unknown;
  shippingStatus?: unknown;
  deliveredAt?: unknown;
  deliveredFromOrderId?: unknown;
  delivery?: unknown;
  paymentType?: unknown;
  /** What is still owed of an order on store credit. */
  layawayRemainingBalance?: unknown;
  /** All that was paid of it until now. */
  layawayPaidAmount?: unknown;
  /** Each payment of it: see `CreditPayment`. */
  layawayTransfers?: unknown;
  /** The account of a restaurant's table: what its guests pay, with all else that they order. */
  restaurantAccountId?: unknown;
}

type StatedOutcome = Pick<TransactionState, "status" | "orderStatus" | "paymentStatus"> & {
  /** All that TypeScript knows of a row of the device's lists. */
  id?: unknown;
};

/**
 * How a record says that it is void. Devices write "canceled"; older versions, marketplaces and people who repair a record
 * have the other words.
 */
const VOID_WORDS = [
  ...["canceled", "cancelled", "cancelado", "cancelada", "anulado", "anulada", "annulled", "void", "voided"],
  ...["deleted", "eliminado", "eliminada", "reversed", "revertido", "revertida"],
];
/** Money that went back. The sale itself stands: the books hold it, and the refund beside it. */
const REFUND_WORDS = ["refunded", "reembolsado", "reembolsada"];

export const shippedOrderStatuses = ["shipped", "sent", "enviado", "enviada", "pending_delivery"];
export const deliveredOrderStatuses = ["delivered", "entregado", "entregada"];
export const dispatchedLogisticsStatuses = [
  "shipped",
  "sent",
  "dispatched",
  "in_transit",
  "pending_delivery",
  "delivered",
];
export const finishedCustomOrderStatuses = [
  "done",
  "completed",
  "complete",
  "finished",
  "terminado",
  "terminada",
  "pending_shipping",
  "pending_delivery",
  "sent",
  "shipped",
  "delivered",
];

export function foldStatusText(status: unknown): string {
  return removeAccents(toLowerText(status));
}

const isVoidWord = createWordCheck(VOID_WORDS);
const isVoidOrRefundWord = createWordCheck([...VOID_WORDS, ...REFUND_WORDS]);

function createWordCheck(words: readonly string[]): WordTest {
  const known = new Set(words);
  return (text) => known.has(toLowerText(text).replace(/[\s_-]/g, ""));
}

/**
 * Whether a sale, an order or store credit is void: what it took has come back, and nobody may change it, pay it or send it.
 * Most sales have no status until then.
 */
export function isVoid({ status, orderStatus, paymentStatus }: StatedOutcome): boolean {
  return isVoidWord(firstText(status, orderStatus, paymentStatus));
}

/** Whether a sale tells nothing of what buyers like: they gave its goods back, or never got them. */
export function isUndoneSale({ status, saleStatus, paymentStatus }: StatedOutcome & { saleStatus?: unknown }): boolean {
  return [status, saleStatus, paymentStatus].some(isVoidOrRefundWord);
}

type WordTest = (text: unknown) => boolean;

/**
 * A word counts wherever it stands in the text, also within another ("voided"), unless what is right before it turns it
 * around: "no entregado", "not_delivered", "undelivered", "incomplete".
 */
export function findsAnyOf(...words: string[]): WordTest {
  const found = new RegExp(words.join("|"));
  const turnedAround = new RegExp(`\\b(?:not? |un ?|in)(?:${words.join("|")})`, "g");
  return (text) => found.test(normalizeSearchText(text).replace(turnedAround, "-"));
}

const saysVoid = findsAnyOf(...VOID_WORDS);
const saysDelivered = findsAnyOf("delivered", "entregad[oa]", "complete", "completad[oa]", "finalizad[oa]");
const saysPaid = findsAnyOf("paid", "pagado", "complete", "delivered");
const saysUnpaid = findsAnyOf(
  "pending payment",
  "payment pending",
  "pendiente (?:de )?pago",
  "por cobrar",
  "unpaid",
  "not paid",
  "no pagad[oa]",
  "sin pagar",
  // The buyer says to have sent it, and the store hasn't looked yet.
  "awaiting manual transfer",
  "partial",
  "parcial",
);

const isCashOnDelivery = findsAnyOf("contra", "cash on delivery");
const namesStoreCredit = findsAnyOf("fiado");
/** How records of all versions, marketplaces and carriers name each method. */
const METHOD_WORDS: Readonly<Record<SplitPaymentMethod, readonly string[]>> = {
  Efectivo: ["efectivo", "cash"],
  Transferencia: ["transfer", "nequi", "daviplata"],
  Tarjeta: ["tarjeta", "card", "debito", "credito"],
};
const isPaidAtOnce = findsAnyOf(...Object.values(METHOD_WORDS).flat(), "mixto");

/**
 * The books are stricter than `isVoid`: money counts only while nothing speaks against it, neither a word within a longer text
 * nor the payment of an order that goes on.
 */
function isMoneyVoid({ status, orderStatus, paymentStatus }: StatedOutcome): boolean {
  return [status, orderStatus, paymentStatus].some(saysVoid);
}

export function isOrderDelivered(record: TransactionState): boolean {
  const { deliveredAt, deliveredFromOrderId, delivery, shipping } = record;
  if (deliveredAt || deliveredFromOrderId || toFields(delivery).deliveredAt || toFields(shipping).deliveredAt) {
    return true;
  }
  const { status, orderStatus, paymentStatus, deliveryStatus, shippingStatus } = record;
  const customOrder = toFields(record.customOrder);
  return [
    status,
    orderStatus,
    paymentStatus,
    deliveryStatus,
    shippingStatus,
    customOrder.status,
    customOrder.statusId,
  ].some(saysDelivered);
}

export function isCashOnDeliveryMethod(paymentMethod: unknown): boolean {
  return isCashOnDelivery(paymentMethod);
}

/** Money that is still to be collected at a buyer's door hasn't been earned. */
export function isFinanceEligibleSale(sale: TransactionState): boolean {
  return (
    !isMoneyVoid(sale) && (!isCashOnDeliveryMethod(sale.paymentMethod || sale.paymentType) || isOrderDelivered(sale))
  );
}

export function isOrderPaid(order: TransactionState): boolean {
  // A restaurant's guests pay their account: each of its payments is a sale.
  if (order.restaurantAccountId) return false;
  const method = order.paymentMethod || order.paymentType;
  if (isMoneyVoid(order)) return false;
  if (isCashOnDeliveryMethod(method)) return isOrderDelivered(order) && !isRestLeftOwed(order);
  if (isOnStoreCredit(order)) return isCreditPaidOff(order);
  if (saysUnpaid(order.paymentStatus)) return false;
  return isPaidAtOnce(method) || saysPaid(order.paymentStatus);
}

/**
 * Whether the goods are taken along and paid later. The customer's page of store credit says how much has been paid.
 */
export function isOnStoreCredit({ paymentMethod, paymentType }: TransactionState): boolean {
  return namesStoreCredit(paymentMethod || paymentType);
}

/** What is owed decides. Older orders say only in words whether they are paid. */
function isCreditPaidOff({ layawayRemainingBalance, paymentStatus }: TransactionState): boolean {
  const owed = firstText(layawayRemainingBalance) ? readAmount(layawayRemainingBalance) : undefined;
  return owed === undefined ? !saysUnpaid(paymentStatus) && saysPaid(paymentStatus) : isNothingShown(owed);
}

/** Whether something is still owed, also after a payment was taken back. */
export function isOpenCredit(order: TransactionState): boolean {
  return isOnStoreCredit(order) && !isMoneyVoid(order) && !isCreditPaidOff(order);
}

/** What a customer has paid so far of an order on store credit. 0 once all of it is paid, or once it is void. */
export function getCreditAdvance(order: TransactionState): number {
  return isOpenCredit(order) ? toAmount(order.layawayPaidAmount ?? order.downPayment) : 0;
}

/** The account of all that is paid in cash. */
export const CASH_ACCOUNT_ID = "cash";
/** The account of all that is paid by card. */
export const CARD_ACCOUNT_ID = "card";

/**
 * What a customer has paid of an order on store credit, and into which account. Older orders only have the sum of each
 * account's transfers, without a date: the rest was paid in cash.
 */
export interface CreditPayment {
  financeWalletId: string;
  amount: number;
  date?: string;
}

/** Whoever sells can write anything there, and the store's accounts have to open all the same. */
export const listCreditIncome = ({ layawayTransfers }: TransactionState): CreditPayment[] =>
  asArray(layawayTransfers)
    .map(toFields)
    .map(({ financeWalletId, amount, date }) => ({
      financeWalletId: toText(financeWalletId) || CASH_ACCOUNT_ID,
      amount: toAmount(amount),
      date: toText(date),
    }));

export const OPEN_BUYER_ORDER_STATUSES: readonly unknown[] = ["pending", "loaded", "form_pending"];

/** Whether a buyer sent the order and nobody has sold it or turned it down yet. */
export const isOpenBuyerOrder = ({ status }: Fields): boolean =>
  OPEN_BUYER_ORDER_STATUSES.includes(status || "pending");

/** What was paid in advance and since. Older orders keep it among the details of the work. */
export function getMadeToOrderDownPayment({ madeToOrderDownPayment, customOrder }: PartlyPaidOrder): Fields {
  return toFields(madeToOrderDownPayment || toFields(customOrder).madeToOrderDownPayment);
}

/**
 * What is still to be paid. Nothing for an order that is paid as a whole, before or at the door, or that is settled on
 * the page of store credit.
 */
export function getCustomOrderBalanceDue(order: PartlyPaidOrder): number {
  const advance = getMadeToOrderDownPayment(order);
  const isPartlyPaid =
    advance.enabled === true ||
    (!isOnStoreCredit(order) &&
      (foldStatusText(order.paymentStatus).includes("partial") || toAmount(order.paidAmount) > 0));
  if (toFields(order.customOrder).enabled !== true || !isPartlyPaid) return 0;
  const balances = [advance.remainingAmount, advance.remaining, order.pendingAccountingAmount];
  const balance = balances.find((value) => toText(value) !== "");
  if (balance !== undefined) return roundAmount(balance);
  const total = order.total ?? order.totalAmount ?? order.amount;
  const paid = advance.paidAmount ?? order.paidAmount ?? advance.amount ?? order.downPayment;
  return roundAmount(toAmount(total) - toAmount(paid));
}

export function hasCustomOrderBalanceDue(order: PartlyPaidOrder): boolean {
  return (
    foldStatusText(getMadeToOrderDownPayment(order).status).trim() !== "paid" && getCustomOrderBalanceDue(order) > 0
  );
}

/**
 * Whether the carrier was asked to collect nothing, although a rest of made-to-order work is to be paid. Whoever has the
 * work then still owes it: the money is in no account, and isn't earned yet.
 */
export const isRestLeftOwed = (order: PartlyPaidOrder & ShippedOrder): boolean =>
  hasCustomOrderBalanceDue(order) && readAskedCollection(order) === false;
