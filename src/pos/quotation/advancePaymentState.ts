import { toFields } from "../../core/rules/cloudValues";
import { stableStringify } from "../../core/rules/fingerprint";
import { CASH_ON_DELIVERY_METHOD } from "../../core/rules/methodNames";
import { firstText, toLowerText } from "../../core/rules/text";
import { getQuoteCarrierName } from "../../sales/parcel/carrierNames";
import { keepsPaymentMethod } from "../sale/editedTransaction";
import type { AdvancePaymentQuoteState, PosSaleState } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import { settleSale } from "../sale/saleRules";
import { getCartLinesSignature } from "../shipping/cartSignature";

export function createAdvancePaymentQuoteState(cartSignature: string): AdvancePaymentQuoteState {
  return { cartSignature, loading: false, errorMessage: "", snapshot: null };
}

/** Carriers ask more for collecting money: where this one would, the customer can save it. */
export function isAdvancePaymentOffered(sale: PosSaleState): boolean {
  const { paymentMethod, shippingQuoteSnapshot } = sale;
  const { provider, quoteRequest, estimatedPrice } = toFields(shippingQuoteSnapshot);
  return (
    !keepsPaymentMethod(sale) &&
    paymentMethod === CASH_ON_DELIVERY_METHOD &&
    toLowerText(provider) === "99envios" &&
    Boolean(toFields(quoteRequest).AplicaContrapago) &&
    Number(estimatedPrice) > 0
  );
}

export function getAdvanceQuoteSignature({ cart, shippingQuoteSnapshot }: PosSaleState): string {
  const quote = toFields(shippingQuoteSnapshot);
  return stableStringify({
    items: getCartLinesSignature(cart),
    provider: quote.provider,
    quoteId: firstText(quote.quoteId, quote.providerQuoteId),
    carrierName: getQuoteCarrierName(quote),
    serviceName: quote.serviceName,
    estimatedPrice: quote.estimatedPrice,
    declaredValue: quote.declaredValue,
    baseDeclaredValue: quote.baseDeclaredValue,
    shippingChargeMode: quote.shippingChargeMode,
    collectsOnDelivery: toFields(quote.quoteRequest).AplicaContrapago,
  });
}

/** The comparison for the cart as it is now; null without one. A changed cart has to be asked for again. */
export function getAdvancePaymentQuote(sale: PosSaleState): AdvancePaymentQuoteState | null {
  const { advancePayment } = sale;
  const isCurrent = isAdvancePaymentOffered(sale) && advancePayment?.cartSignature === getAdvanceQuoteSignature(sale);
  return isCurrent ? advancePayment : null;
}

/** The sale as it would be if the customer chose to pay in advance; undefined while there is no price for that. */
export function getSalePaidInAdvance(sale: PosSaleState, shell: PosShell): PosSaleState | undefined {
  const quote = getAdvancePaymentQuote(sale)?.snapshot;
  if (!quote) return undefined;
  const changed: PosSaleState = {
    ...sale,
    advancePayment: null,
    paymentMethod: "Transferencia",
    hasShipping: true,
    shippingAmount: String(Math.round(quote.estimatedPrice)),
    shippingQuoteSnapshot: quote,
  };
  return settleSale(changed, sale, shell);
}
