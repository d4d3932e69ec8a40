import { type Fields, isRecord, sanitizeForCloudWrite, toFields } from "../../core/rules/cloudValues";
import { STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { getMoneyDecimals } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import { toLowerText, toText } from "../../core/rules/text";
import { getPersistedLayawayId } from "../../customers/credit/layawayIds";
import type { CustomerForm } from "../../customers/customerEdit/customerForm";
import { getCustomOrderPaidAmount } from "../../sales/customOrders/customOrderState";
import { isWorkWithOpenAdvance } from "../../sales/records/orderEditGuards";
import type { EditedTransaction } from "../sale/posSaleState";

/** The customer's fields that a draft or an order keeps. */
interface DraftCustomer extends CustomerForm {
  id: string;
  storeId: string;
  [field: string]: unknown;
}

export function buildPosDraftCustomer(customer: unknown): DraftCustomer | null {
  const fields = toFields(customer);
  if (!fields.id) return null;
  return {
    id: cutText(fields.id, 120),
    storeId: cutText(fields.storeId, 120),
    name: cutText(fields.name, 160),
    phone: cutText(fields.phone, 60),
    document: cutText(fields.document, 80),
    email: cutText(fields.email, 180),
    address: cutText(fields.address, 240),
    neighborhood: cutText(fields.neighborhood, 120),
    city: cutText(fields.city, 120),
    department: cutText(fields.department, 120),
  };
}

/** The transaction that the cart changes, with enough of it to continue after a reload. Null if it has no id. */
export function normalizeEditDraft(edited: unknown): EditedTransaction | null {
  const fields = toFields(edited);
  const { transactionKind, adminOrderEditSource, shipping } = fields;
  if (transactionKind === "layaway") return normalizeLayawayEditDraft(fields);
  if ((transactionKind !== "sale" && transactionKind !== "order") || !fields.id) return null;
  const texts = EDITED_TEXTS.filter((name) => fields[name]).map((name) => [name, cutText(fields[name], 160)]);
  return {
    ...Object.fromEntries(texts),
    transactionKind,
    ...(isRecord(shipping) && { shipping: normalizeEditedShipping(shipping) }),
    ...(isRecord(adminOrderEditSource) && { adminOrderEditSource: normalizeEditSource(adminOrderEditSource) }),
    ...(isWorkWithOpenAdvance(fields) && keepPaidWork(fields)),
  };
}

/** What was paid for the work: without it, the order would count as one that is paid at the door. */
const keepPaidWork = (order: Fields) => ({
  customOrder: { enabled: true },
  madeToOrderDownPayment: { enabled: true, paidAmount: getCustomOrderPaidAmount(order) },
});

/**
 * What was agreed on for the shipping. If it weren't known that the buyer has paid it, a store that by now sends
 * everything for nothing would give it back.
 */
const normalizeEditedShipping = ({ enabled, amount, providerAmount }: Fields) => ({
  enabled: Boolean(enabled),
  amount: toAmount(amount),
  ...(providerAmount !== undefined && { providerAmount: toAmount(providerAmount) }),
});

const EDITED_TEXTS = [
  ...["id", "persistedSaleId", "saleId", "orderId", "deliveredFromOrderId", "orderNumber", "layawayId", "status"],
  ...["paymentMethod", "financeWalletId", "paymentWalletId"],
];

const normalizeEditSource = (source: Fields) => ({
  id: cutText(source.id, 160),
  orderNumber: cutText(source.orderNumber, 120),
  createdAt: cutText(source.createdAt, 80),
  status: cutText(source.status, 60),
  paymentStatus: cutText(source.paymentStatus, 60),
});

function normalizeLayawayEditDraft(fields: Fields): EditedTransaction | null {
  const source = toFields(fields.adminOrderEditSource);
  const snapshot = toFields(fields.layawaySnapshot);
  const layawayId = cutText(getPersistedLayawayId(fields), 160);
  const orderId = cutText(fields.persistedOrderId || source.id || fields.orderId, 160);
  if (!layawayId || !orderId) return null;
  return {
    transactionKind: "layaway" as const,
    sourceType: "layaway",
    paymentMethod: STORE_CREDIT_METHOD,
    persistedLayawayId: layawayId,
    layawayId,
    persistedOrderId: orderId,
    orderId,
    orderNumber: cutText(fields.orderNumber || snapshot.orderNumber, 120),
    adminOrderEditSource: { ...normalizeEditSource(source), id: orderId, layawayId },
    ...(isRecord(fields.shipping) && { shipping: normalizeEditedShipping(fields.shipping) }),
    layawaySnapshot: normalizeLayawaySnapshot(snapshot),
  };
}

function normalizeLayawaySnapshot(snapshot: Fields) {
  return {
    id: toText(snapshot.id),
    orderId: toText(snapshot.orderId),
    orderNumber: cutText(snapshot.orderNumber, 120),
    total: toAmount(snapshot.total),
    paidAmount: toAmount(snapshot.paidAmount),
    remainingBalance: toAmount(snapshot.remainingBalance),
    downPayment: toAmount(snapshot.downPayment),
    installmentValue: toAmount(snapshot.installmentValue),
    installments: Math.max(1, toAmount(snapshot.installments)),
    status: cutText(snapshot.status, 60),
    paymentStatus: cutText(snapshot.paymentStatus, 60),
    settledByOrderEdit: snapshot.settledByOrderEdit === true,
    dueDate: cutText(snapshot.dueDate || snapshot.nextDueDate, 80),
    paymentFrequency: cutText(snapshot.paymentFrequency, 60),
  };
}

/** Answers of a carrier can be long; a draft has to fit beside everything else that a device remembers. */
const LONGEST_QUOTE = 48_000;

export function normalizeDraftShippingQuote(quote: unknown): Fields | null {
  if (!isRecord(quote)) return null;
  const isFromCarrier = [quote.provider, quote.providerLabel].some((name) => toLowerText(name).includes("99envios"));
  if (!isFromCarrier && !quote.quoteId && !quote.providerQuoteId) return null;
  try {
    const text = JSON.stringify(sanitizeForCloudWrite(quote));
    return text.length <= LONGEST_QUOTE ? toFields(JSON.parse(text)) : null;
  } catch {
    return null;
  }
}

export function cutText(value: unknown, length: number): string {
  return toText(value).slice(0, length);
}

/**
 * A typed amount. "50.000" was typed before the store's money had cents, where points group thousands: read as an amount with cents it
 * would be fifty.
 */
export function readTypedAmount(typed: unknown): string {
  const text = cutText(typed, 32);
  const decimals = getMoneyDecimals();
  const isGrouped = decimals > 0 && decimals < 3 && /^[1-9]\d{0,2}\.\d{3}$/.test(text);
  return isGrouped ? text.replace(".", "") : text;
}
