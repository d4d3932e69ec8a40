import { toFields } from "../../core/rules/cloudValues";
import { MIXED_PAYMENT_METHOD } from "../../core/rules/methodNames";
import {
  formatMoney,
  matchShownAmount,
  parseAmount,
  parseMoneyInput,
  roundMoney,
  toPercent,
} from "../../core/rules/money";
import { subtractAmount, sumPrices, toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { clamp } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";
import { getCustomOrderPaidAmount } from "../../sales/customOrders/customOrderState";
import { computeMixedPaymentAllocation, getPaymentMethodAmount } from "../../sales/records/mixedPayment";
import { isWorkWithOpenAdvance } from "../../sales/records/orderEditGuards";
import { type QuotedCharge, resolveShippingChargeAmounts } from "../../shipping/shippingCharges";
import { findApprovedDiscount } from "../cart/discounts/discountAgreement";
import { getEditedCarrierAmount } from "./editedTransaction";
import { mayApproveDiscounts } from "./posDerived";
import type { PosSaleState } from "./posSaleState";
import type { PosData, PosSettings } from "./posShell";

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
> &
  EditedSale;

/** The sale that is being changed, or the buyer's order that is being charged, if any. */
type EditedSale = Partial<Pick<PosSaleState, "editingLayaway" | "loadedCatalogOrder">>;

type PriceSettings = Pick<
  PosSettings,
  | "freeShippingEnabled"
  | "cardSurchargeEnabled"
  | "cardSurchargePercent"
  | "cashierMaxDiscount"
  | "sellerMode"
  | "selectedProfile"
>;

/** Values from other records that concern this sale. */
interface PriceSources {
  /** The approved percentage of the loaded discount request. */
  approvedDiscount?: number;
  /** What the carrier gets for the order that is being changed. */
  providerAmount?: number;
}

export type PosTotals = ReturnType<typeof computePosTotals>;

/** The total that the customer pays, and its parts. */
export function computePosTotals(sale: PricedSale, settings: PriceSettings, sources: PriceSources = {}) {
  const cartSubtotal = sumPrices(sale.cart);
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
  const edited = toFields(sale.editingLayaway);
  const paidBefore = isWorkWithOpenAdvance(edited) ? getCustomOrderPaidAmount(edited) : undefined;
  const isAdvanceOrder = toText(sale.downPaymentOrderDraft) !== "";

  const allowedPercent = Math.max(
    settings.cashierMaxDiscount,
    sources.approvedDiscount ?? 0,
    freeShipping.freeShippingPercent,
  );

  return {
    cartSubtotal,
    discountPercent,
    discountAmount,
    /** The reduction of the goods. With free shipping, its price is taken off them too, and paid all the same. */
    goodsDiscountPercent: Math.max(0, discountPercent - freeShipping.freeShippingPercent),
    extraProfitAmount,
    productsNet,
    shippingTotal,
    ...shipping,
    ...freeShipping,
    /** True if somebody else has to approve the sale. An approval covers no more than was agreed on. */
    discountNeedsApproval: discountPercent > allowedPercent && !mayApproveDiscounts(settings),
    baseTotal,
    ...payment,
    cashDue: paidBefore !== undefined ? 0 : isAdvanceOrder && payment.cashDue > 0 ? downPayment : payment.cashDue,
    /** What was paid so far for the work that is being changed; undefined in any other sale. */
    paidBefore,
    /** Whether work is ordered with an advance. It can be 0: all of it is paid once the work is fetched. */
    isAdvanceOrder,
    downPayment,
    balanceAfterDownPayment: subtractAmount(payment.cartTotal, paidBefore ?? downPayment),
  };
}

/** The store pays the shipping: in every sale from now on, or in this one. Who paid for it before has agreed to that. */
export function isShippingFree(
  { cartFreeShippingEnabled, ...sale }: Pick<PricedSale, "cartFreeShippingEnabled"> & EditedSale,
  { freeShippingEnabled }: Pick<PriceSettings, "freeShippingEnabled">,
): boolean {
  const agreed = sale.editingLayaway ?? sale.loadedCatalogOrder;
  const isAgreed = toAmount(toFields(agreed?.shipping).amount) > 0;
  return cartFreeShippingEnabled || (freeShippingEnabled && !isAgreed);
}

interface PriceShell {
  data: Pick<PosData, "discountRequests">;
  settings: PriceSettings;
}

/** The totals, for code outside a component. */
export function getPosTotals(sale: PosSaleState, { data, settings }: PriceShell): PosTotals {
  return computePosTotals(sale, settings, {
    approvedDiscount: findApprovedDiscount(sale, data.discountRequests),
    providerAmount: getEditedCarrierAmount(sale),
  });
}

/** With free shipping, the products become cheaper by what the customer pays for it. */
function computeFreeShipping(sale: PricedSale, settings: PriceSettings, cartSubtotal: number, shippingTotal: number) {
  const freeShippingApplies = isShippingFree(sale, settings) && shippingTotal > 0 && cartSubtotal > 0;
  const freeShippingAmount = freeShippingApplies ? Math.min(shippingTotal, cartSubtotal) : 0;
  // With fewer decimals, the customer of a large sale would still pay a part of the shipping.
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
