import { CASH_ON_DELIVERY_METHOD, MIXED_PAYMENT_METHOD } from "../../../core/rules/methodNames";
import { roundMoney, toPercent } from "../../../core/rules/money";
import type { TeamProfile } from "../../../core/rules/profiles";
import { roundAmount, sumPrices, toAmount, withoutDust } from "../../../core/rules/recordAmounts";
import { cutText, firstText, toText } from "../../../core/rules/text";
import { normalizePaymentBreakdown } from "../../../sales/records/mixedPayment";
import { getOrderCustomerName } from "../../../sales/records/orderCustomer";
import type { SaleItem } from "../../../sales/records/saleItems";
import type { OrderRecord } from "../../../sales/records/saleRecords";
import { distributeShippingProductDiscount } from "../../../shipping/productDiscount";
import { getEnvios99QuoteExpiresAt } from "../../../shipping/quoteExpiry";
import { type QuotedCharge, resolveShippingChargeAmounts } from "../../../shipping/shippingCharges";
import { LONGEST_ORDER_NOTE } from "../../cart/notes/orderNote";

/** The new values of an order. Missing ones stay as the order has them. */
export interface CashOnDeliveryEditDraft {
  items: readonly SaleItem[];
  /** The typed percentage. */
  discountPercent: string;
  /** True while the discount is the price of the shipping, which the store pays. It follows that price, not the goods. */
  isShippingFree?: boolean;
  extraProfitAmount: number;
  shippingAmount: string;
  /** The part of the shipping price that the carrier gets. */
  shippingProviderAmount?: number;
  shippingCity?: string;
  shippingEnvios99?: object | null;
  paymentMethod?: string;
  paymentBreakdown?: unknown;
  cardSurchargePercent?: number;
  cardSurchargeAmount?: number;
  /** Empty to remove the note. */
  orderNote?: string;
}

export function computeCashOnDeliveryEditTotals(draft: CashOnDeliveryEditDraft) {
  const items = draft.items.filter(({ quantity }) => quantity > 0);
  const subtotal = sumPrices(items.map(({ price, quantity }) => ({ price: Math.max(0, price), quantity })));
  const shippingAmount = toAmount(draft.shippingAmount);
  const discountPercent =
    draft.isShippingFree && subtotal > 0
      ? toPercent(Math.min(shippingAmount, subtotal), subtotal, 8)
      : Math.min(100, toAmount(draft.discountPercent));
  const discountAmount = roundMoney((discountPercent / 100) * subtotal);
  const extraProfitAmount = roundAmount(draft.extraProfitAmount);
  const cardSurchargeAmount = toAmount(draft.cardSurchargeAmount);
  const total = withoutDust(subtotal - discountAmount + extraProfitAmount + shippingAmount + cardSurchargeAmount);
  return {
    items,
    subtotal,
    discountPercent,
    discountAmount,
    extraProfitAmount,
    shippingAmount,
    cardSurchargeAmount,
    total: Math.max(0, total),
  };
}

interface OrderEdit {
  /** The stored order. Older ones lack some fields. */
  order: OrderRecord;
  draft: CashOnDeliveryEditDraft;
  selectedProfile: Pick<TeamProfile, "id" | "name"> | null;
  now: string;
}

/** The fields of the order as they are from now on. How far it is, whose it is and its number stay. */
export function buildCashOnDeliveryOrderEdit({ order, draft, selectedProfile, now }: OrderEdit) {
  const { items, shippingAmount, ...amounts } = computeCashOnDeliveryEditTotals({
    ...draft,
    cardSurchargeAmount: draft.cardSurchargeAmount ?? toAmount(order.cardSurchargeAmount),
  });
  const shipping = buildShipping(order.shipping ?? {}, draft, shippingAmount);
  const profileId = selectedProfile?.id ?? "";
  const profileName = selectedProfile?.name ?? "";
  const paymentMethod = firstText(draft.paymentMethod, order.paymentMethod) || CASH_ON_DELIVERY_METHOD;
  const isMixed = paymentMethod === MIXED_PAYMENT_METHOD;
  return {
    storeId: toText(order.storeId),
    orderNumber: toText(order.orderNumber),
    source: toText(order.source) || "pos",
    status: toText(order.status),
    paymentStatus: toText(order.paymentStatus) || "pending_delivery",
    saleId: "",
    customerId: toText(order.customerId) || "anonymous",
    customerName: getOrderCustomerName(order) || "Cliente Final",
    customerSnapshot: order.customerSnapshot ?? null,
    items: distributeShippingProductDiscount(items, shipping.productDiscountAmount),
    ...amounts,
    shipping,
    cardSurchargePercent: draft.cardSurchargePercent ?? toAmount(order.cardSurchargePercent),
    ...buildNote(order, draft),
    paymentMethod,
    paymentBreakdown: isMixed ? normalizePaymentBreakdown(draft.paymentBreakdown ?? order.paymentBreakdown) : [],
    profileId: firstText(order.profileId, order.sellerId, profileId),
    profileNameSnapshot: firstText(order.profileNameSnapshot, order.sellerName, profileName),
    sellerId: firstText(order.sellerId, profileId),
    sellerName: firstText(order.sellerName, profileName),
    createdAt: order.createdAt || order.date || now,
    updatedAt: now,
    editedAt: now,
    editedByProfileId: profileId,
    editedByProfileName: profileName,
    editCount: toAmount(order.editCount) + 1,
  };
}

function buildShipping(shipping: OrderRecord["shipping"], draft: CashOnDeliveryEditDraft, customerAmount: number) {
  const { shippingEnvios99 } = draft;
  const knownQuote: QuotedCharge | null = shipping.quoteSnapshot ?? shipping.envios99;
  const carrierAmount = draft.shippingProviderAmount ?? shipping.providerAmount;
  // The price that is typed is for whoever brings the parcel, if nobody was to until now.
  const isNewlyBrought = customerAmount > 0 && carrierAmount === 0;
  return {
    ...shipping,
    enabled: true,
    ...resolveShippingChargeAmounts({
      customerAmount,
      providerAmount: isNewlyBrought ? undefined : carrierAmount,
      quoteSnapshot: shippingEnvios99 === undefined ? knownQuote : shippingEnvios99,
    }),
    city: firstText(draft.shippingCity, shipping.city),
    ...(shippingEnvios99 !== undefined && { envios99: shippingEnvios99 }),
    // Orders that were sold with a quote also have it in this field, which the next change reads first.
    ...(shippingEnvios99 &&
      shipping.quoteSnapshot && {
        quoteSnapshot: shippingEnvios99,
        quoteExpiresAt: getEnvios99QuoteExpiresAt(shippingEnvios99),
      }),
  };
}

function buildNote({ orderNote, note }: OrderRecord, draft: CashOnDeliveryEditDraft) {
  const text = cutText((draft.orderNote ?? firstText(orderNote, note)).trim(), LONGEST_ORDER_NOTE);
  return text || draft.orderNote !== undefined ? { note: text, orderNote: text } : {};
}
