import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText } from "../../core/rules/text";
import { deductFromCodChargeMode, includedInCodChargeMode } from "../../shipping/quotes/cashOnDelivery";
import { getGoodsCollection, getStatedValue } from "../../shipping/quotes/declaredValue";
import { noOffices } from "../../shipping/quotes/officePickup";
import { isIncludedShippingQuote } from "../../shipping/quotes/quoteOptions";
import { buildEnvios99QuoteRequest } from "../../shipping/quotes/quoteRequest";
import { buildEnvios99QuoteSnapshot } from "../../shipping/quotes/quoteSnapshot";
import type { ShippingOrder } from "../../shipping/quotes/shippingOrder";
import { firstPositive } from "../../shipping/quotes/values";
import type { CartShippingQuoteState } from "./cartQuoteState";

type QuotedCart = Pick<CartShippingQuoteState, "order" | "form" | "result" | "quoteSnapshot">;

/** Prices that no longer hold are gone, and with them what was chosen. */
export const noPrices = { result: null, quoteSnapshot: null, officePickupState: noOffices };

/** The buyer pays the carrier at the door, on top of the goods. */
export function isShippingIncluded({ form, quoteSnapshot }: Pick<QuotedCart, "form" | "quoteSnapshot">): boolean {
  const { shippingChargeMode, quoteRequest } = toFields(quoteSnapshot);
  const modes = [form.shippingChargeMode, shippingChargeMode, toFields(quoteRequest).shippingChargeMode];
  return modes.includes(includedInCodChargeMode);
}

/** The declared value of the goods alone, as far as it is still owed. */
export function getBaseDeclaredValue({ order, form, result, quoteSnapshot }: QuotedCart): number {
  const snapshot = toFields(quoteSnapshot);
  const bases = [form, snapshot, toFields(snapshot.quoteRequest), toFields(result?.request)];
  return Math.round(firstPositive(...bases.map((base) => base.baseDeclaredValue), getGoodsCollection(order)));
}

/** What is declared as long as nobody types another value. */
export const declareGoods = (order: ShippingOrder, isCollected: boolean): string =>
  String(getStatedValue(order, undefined, isCollected));

/** The carrier takes its price out of what it collects again, and prices for the other way are gone. */
export function leaveShippingOut({ order, form, result }: QuotedCart): Pick<QuotedCart, "form" | "result"> {
  const valorDeclarado = declareGoods(order, form.aplicaContrapago);
  return {
    form: { ...form, shippingChargeMode: deductFromCodChargeMode, valorDeclarado },
    result: result && { ...result, quotes: asArray(result.quotes).filter((offer) => !isIncludedShippingQuote(offer)) },
  };
}

/** The offer as the cart would keep it. Chosen a day later, its price is still a day old. */
export function describeOffer({ order, form, result }: QuotedCart, selectedQuoteId: string): Fields {
  const quoteInput = buildEnvios99QuoteRequest(order, form);
  const now = firstText(result?.quotedAt) || undefined;
  return buildEnvios99QuoteSnapshot({ order, quoteInput, quoteResult: result ?? {}, selectedQuoteId, now });
}
