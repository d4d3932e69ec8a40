import { MIXED_PAYMENT_METHOD } from "../../core/rules/methodNames";
import {
  formatMoney,
  getMoneyDecimals,
  matchShownAmount,
  parseAmount,
  parseMoneyInput,
  roundMoney,
  toPercent,
} from "../../core/rules/money";
import { subtractAmount, toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { clamp } from "../../core/rules/rounding";
import { computeMixedPaymentAllocation, getPaymentMethodAmount } from "../../sales/records/mixedPayment";
import { type QuotedCharge, resolveShippingChargeAmounts } from "../../shipping/shippingCharges";
import { findApprovedDiscount } from "../cart/discounts/discountAgreement";
import { getEditedCarrierAmount } from "./editedTransaction";
import { mayApproveDiscounts } from "./posDerived";
import type { PosSaleState } from "./posSaleState";
import type { PosSettings, PosShell } from "./posShell";

export type PricedSale = Pick<
  PosSaleState,
  | "cart"
  | "paymentMethod"
  | "paymentBreakdown"
  | "discountPercent"
  | "extraProfitAmount"
  | "hasShipping"
  | "shippingAmount"
  | "shippingQuoteSnapshot"
  | "cartFreeShippingEnabled"
  | "downPaymentOrderDraft"
>;

type PriceSettings = Pick<
  PosSettings,
  | "freeShippingEnabled"
  | "cardSurchargeEnabled"
  | "cardSurchargePercent"
  | "cashierMaxDiscount"
  | "sellerMode"
  | "selectedProfile"
>;

/** What other records say about this sale. */
interface PriceSources {
  /** Of the loaded request for a discount, in percent. */
  approvedDiscount?: number;
  /** What the carrier gets for the order that is being changed. */
  providerAmount?: number;
}

export type PosTotals = ReturnType<typeof computePosTotals>;

/** What the customer pays, and what it is made of. */
export function computePosTotals(sale: PricedSale, settings: PriceSettings, sources: PriceSources = {}) {
  const sum = withoutDust(sale.cart.reduce((total, { price, quantity }) => total + price * quantity, 0));
  // Goods for 0,0125 a gram come to parts of a cent, which nobody can pay. Prices in pesos may have them: they stay as they are.
  const cartSubtotal = getMoneyDecimals() > 0 ? roundMoney(sum) : sum;
  const shippingTotal = sale.hasShipping ? Math.max(0, parseMoneyInput(sale.shippingAmount)) : 0;
  const freeShipping = computeFreeShipping(sale, settings, cartSubtotal, shippingTotal);
  const { discountPercent } = sale;
  const discountAmount = clamp(roundMoney((cartSubtotal * discountPercent) / 100), 0, cartSubtotal);
  const shipping = computeShipping(sale, shippingTotal, cartSubtotal - discountAmount, sources.providerAmount);
  const extraProfitAmount = Math.max(0, roundMoney(sale.extraProfitAmount));
  const productsNet = Math.max(0, withoutDust(cartSubtotal - discountAmount + extraProfitAmount));
  const baseTotal = withoutDust(productsNet + shippingTotal);
  const payment = computePayment(sale, settings, baseTotal);
  const advance = parseAmount(sale.downPaymentOrderDraft);
  const downPayment = advance && matchShownAmount(advance, payment.cartTotal);

  const allowedPercent = Math.max(
    settings.cashierMaxDiscount,
    sources.approvedDiscount ?? 0,
    freeShipping.freeShippingPercent,
  );

  return {
    cartSubtotal,
    discountPercent,
    discountAmount,
    /** What the goods are cheaper by: the price of free shipping comes off them too, and is paid all the same. */
    goodsDiscountPercent: Math.max(0, discountPercent - freeShipping.freeShippingPercent),
    extraProfitAmount,
    productsNet,
    shippingTotal,
    ...shipping,
    ...freeShipping,
    /** Somebody else has to agree before the sale. An agreement covers no more than what was agreed on. */
    discountNeedsApproval: discountPercent > allowedPercent && !mayApproveDiscounts(settings),
    baseTotal,
    ...payment,
    cashDue: downPayment > 0 && payment.cashDue > 0 ? downPayment : payment.cashDue,
    downPayment,
    balanceAfterDownPayment: subtractAmount(payment.cartTotal, downPayment),
  };
}

/** The store pays the shipping: in every sale, or in this one. */
export function isShippingFree(
  { cartFreeShippingEnabled }: Pick<PricedSale, "cartFreeShippingEnabled">,
  { freeShippingEnabled }: Pick<PriceSettings, "freeShippingEnabled">,
): boolean {
  return freeShippingEnabled || cartFreeShippingEnabled;
}

/** For what runs outside of a component's drawing. */
export function getPosTotals(sale: PosSaleState, { data, settings }: PosShell): PosTotals {
  return computePosTotals(sale, settings, {
    approvedDiscount: findApprovedDiscount(sale, data.discountRequests),
    providerAmount: getEditedCarrierAmount(sale),
  });
}

/** What the customer pays for the shipping comes off the products again. */
function computeFreeShipping(sale: PricedSale, settings: PriceSettings, cartSubtotal: number, shippingTotal: number) {
  const freeShippingApplies = isShippingFree(sale, settings) && shippingTotal > 0 && cartSubtotal > 0;
  const freeShippingAmount = freeShippingApplies ? Math.min(shippingTotal, cartSubtotal) : 0;
  // With fewer decimals, the customer of a large sale would pay a part of the shipping.
  const freeShippingPercent = freeShippingApplies ? toPercent(freeShippingAmount, cartSubtotal, 8) : 0;
  return { freeShippingApplies, freeShippingPercent };
}

function computeShipping(
  { hasShipping, shippingQuoteSnapshot }: PricedSale,
  shippingTotal: number,
  productsTotal: number,
  providerAmount: number | undefined,
) {
  // A quote can outlast the wish to ship: no carrier is paid then, out of the products least of all.
  const shippingCharge = resolveShippingChargeAmounts({
    customerAmount: shippingTotal,
    quoteSnapshot: hasShipping ? (shippingQuoteSnapshot as QuotedCharge | null) : null,
    providerAmount: shippingQuoteSnapshot || !hasShipping ? undefined : providerAmount,
  });
  const mostToAbsorb = Math.max(0, productsTotal);
  const absorbsTooMuch = hasShipping && shippingCharge.productDiscountAmount > mostToAbsorb;
  return {
    shippingCharge,
    /** Why the sale can't be made; empty where it can. */
    shippingError: absorbsTooMuch
      ? `El subsidio logístico no puede superar el valor de los productos después de descuentos (${formatMoney(mostToAbsorb)}).`
      : "",
  };
}

function computePayment({ paymentMethod, paymentBreakdown }: PricedSale, settings: PriceSettings, baseTotal: number) {
  const { cardSurchargeEnabled, cardSurchargePercent: storePercent } = settings;
  const isMixed = paymentMethod === MIXED_PAYMENT_METHOD;
  const mixedPayment = computeMixedPaymentAllocation({
    allocations: paymentBreakdown,
    baseTotal,
    cardSurchargeEnabled,
    cardSurchargePercent: storePercent,
  });
  const breakdown = isMixed ? mixedPayment.breakdown : [];
  const isByCard = paymentMethod === "Tarjeta" || breakdown.some(({ method }) => method === "Tarjeta");
  const cardSurchargePercent = cardSurchargeEnabled && isByCard ? toAmount(storePercent) : 0;
  const cardSurchargeAmount = isMixed
    ? mixedPayment.cardSurchargeAmount
    : roundMoney((cardSurchargePercent / 100) * baseTotal);
  const cartTotal = withoutDust(baseTotal + cardSurchargeAmount);
  return {
    mixedPayment,
    paymentBreakdown: breakdown,
    cardSurchargePercent,
    cardSurchargeAmount,
    cartTotal,
    cashDue: isMixed ? getPaymentMethodAmount(breakdown, "Efectivo") : paymentMethod === "Efectivo" ? cartTotal : 0,
  };
}
