import { type Fields, isRecord } from "../../core/rules/cloudValues";
import { readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { isEnvios99QuoteExpired } from "../../shipping/quoteExpiry";
import type { CartShippingQuoteState } from "./cartQuoteState";

type QuoteWork = Pick<CartShippingQuoteState, "cartSignature" | "form" | "result" | "quoteSnapshot">;

export interface StoredCartQuote {
  form: Fields;
  result: Fields | null;
  quoteSnapshot: Fields | null;
  /** Its prices were too old to be kept. */
  hasExpired: boolean;
}

const getKey = (storeId: string) => `quorvi-99envios-cart-draft-${storeId || "store"}`;

/** Outlasts a reload: typing a parcel's measures and destination again takes as long as the sale itself. */
export function storeCartQuote(storeId: string, { cartSignature, form, result, quoteSnapshot }: QuoteWork): void {
  const record = { storeId, cartSignature, form, result, quoteSnapshot, updatedAt: new Date().toISOString() };
  writeStored(getKey(storeId), JSON.stringify(record));
}

export const removeStoredCartQuote = (storeId: string): void => removeStored(getKey(storeId));

/** What was done for the same cart. Undefined where it has changed since. */
export function readStoredCartShippingQuote(storeId: string, cartSignature: string): StoredCartQuote | undefined {
  const record = readStoredJson(getKey(storeId));
  if (!isRecord(record) || record.storeId !== storeId || record.cartSignature !== cartSignature) return undefined;
  const { form } = record;
  if (!isRecord(form)) return undefined;
  const result = isRecord(record.result) ? record.result : null;
  const quoteSnapshot = isRecord(record.quoteSnapshot) ? record.quoteSnapshot : null;
  if (!isEnvios99QuoteExpired(quoteSnapshot ?? result)) return { form, result, quoteSnapshot, hasExpired: false };
  const kept = { ...record, result: null, quoteSnapshot: null, updatedAt: new Date().toISOString() };
  writeStored(getKey(storeId), JSON.stringify(kept));
  return { form, result: null, quoteSnapshot: null, hasExpired: true };
}
