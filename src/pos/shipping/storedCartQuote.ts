/*
 * Keeps a store's shipping quote on the device, so that the cart's form and prices can be taken up
 * again. Writing stamps the quote with the store, the cart's signature and the destination, and
 * reading returns it only while all three still match. Prices that have expired are dropped during
 * that read, but the form survives them.
 */
import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { isEnvios99QuoteExpired } from "../../shipping/quoteExpiry";
import { getDestination } from "../../shipping/quotes/quotedDestination";
import { getShippingKey } from "../../shipping/shippingKey";
import type { CartShippingQuoteState } from "./cartQuoteState";

type QuotedCart = Pick<CartShippingQuoteState, "cartSignature" | "order">;
type QuoteWork = QuotedCart & Pick<CartShippingQuoteState, "form" | "result" | "quoteSnapshot">;

export interface StoredCartQuote {
  form: Fields;
  result: Fields | null;
  quoteSnapshot: Fields | null;
  /** True if its prices were too old to be kept. */
  hasExpired: boolean;
}

const getKey = (storeId: string) => getShippingKey("cart-draft", storeId);

/** Outlasts a reload: typing a parcel's measures and destination again takes as long as the sale itself. */
export function storeCartQuote(storeId: string, { cartSignature, order, ...work }: QuoteWork): void {
  const { form, result, quoteSnapshot } = work;
  const destination = getDestination(order.customerSnapshot);
  const updatedAt = new Date().toISOString();
  const record = { storeId, cartSignature, destination, form, result, quoteSnapshot, updatedAt };
  writeStored(getKey(storeId), JSON.stringify(record));
}

export const removeStoredCartQuote = (storeId: string): void => removeStored(getKey(storeId));

/** The stored quote for the same cart and destination. Undefined if either has changed since. */
export function readStoredCartShippingQuote(
  storeId: string,
  { cartSignature, order }: QuotedCart,
): StoredCartQuote | undefined {
  const record = toFields(readStoredJson(getKey(storeId)));
  // All three must agree, because a price holds for one parcel to one place. The destination is
  // computed anew from the order's customer, so a changed address is noticed even if the signature
  // is the same.
  const isSame =
    record.storeId === storeId &&
    record.cartSignature === cartSignature &&
    record.destination === getDestination(order.customerSnapshot);
  const { form } = record;
  if (!isSame || !isRecord(form)) return undefined;
  const result = isRecord(record.result) ? record.result : null;
  const quoteSnapshot = isRecord(record.quoteSnapshot) ? record.quoteSnapshot : null;
  // The snapshot decides on the age if there is one, otherwise the result does.
  if (!isEnvios99QuoteExpired(quoteSnapshot ?? result)) return { form, result, quoteSnapshot, hasExpired: false };
  // The form is stored again without its prices, under the same signature and destination, so a
  // later read can still find it.
  const kept = { ...record, result: null, quoteSnapshot: null, updatedAt: new Date().toISOString() };
  writeStored(getKey(storeId), JSON.stringify(kept));
  return { form, result: null, quoteSnapshot: null, hasExpired: true };
}
