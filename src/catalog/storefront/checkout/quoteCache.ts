import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import { readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import type { CheckoutShippingOption, ShippingOptionsAnswer } from "./checkoutRecords";
import {
  isQuoteExpiring,
  isSelected,
  normalizeShippingOptions,
  type ShippingSelection,
  selectFirst,
} from "./shippingQuote";

/** The carriers' prices for a cart, on the buyer's device: who opens the payment again needn't wait for them again. */
interface CachedShippingQuote extends ShippingSelection {
  /** DANE's code of the place that they hold for. */
  localityCode: string;
  options: CheckoutShippingOption[];
}

/** However long the cloud would keep them. */
const KEPT_MS = 12 * 60 * 60_000;

/** Null without one that can still be used, which is then forgotten. */
export function readCachedCatalogShippingQuote(key: string): CachedShippingQuote | null {
  const entry = key ? readStoredJson(key) : undefined;
  if (entry === undefined) return null;
  const { storedAt, ...stored } = toFields(entry);
  const [quoteId, optionId, localityCode] = [stored.quoteId, stored.optionId, stored.localityCode].map(toText);
  const end = Math.min(Date.parse(toText(stored.expiresAt)), Number(storedAt) + KEPT_MS);
  const options = normalizeShippingOptions(stored.options);
  const isWhole = quoteId && localityCode && options.some(({ id }) => id === optionId);
  if (isWhole && optionId && !Number.isNaN(end) && !isQuoteExpiring(new Date(end).toISOString())) {
    return { quoteId, optionId, localityCode, expiresAt: toText(stored.expiresAt), options };
  }
  clearCachedCatalogShippingQuote(key);
  return null;
}

/** Whether it was kept. */
export function cacheCatalogShippingQuote(key: string, answer: ShippingOptionsAnswer, localityCode: string): boolean {
  const options = normalizeShippingOptions(answer.options);
  const selection = selectFirst({ ...answer, options });
  if (!key || !localityCode || !isSelected(selection) || isQuoteExpiring(selection.expiresAt)) return false;
  return writeStored(key, JSON.stringify({ storedAt: Date.now(), ...selection, localityCode, options }));
}

export function clearCachedCatalogShippingQuote(key: string): void {
  if (key) removeStored(key);
}
