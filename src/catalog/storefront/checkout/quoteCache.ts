import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { fingerprintPayload } from "../../../core/rules/fingerprint";
import { compareTexts, firstText, toLowerText, toText } from "../../../core/rules/text";
import { readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import type { CatalogCartLine } from "../cart/catalogCartLine";
import { buildCheckoutLines } from "./checkoutLines";
import type { BuyerSnapshot, CheckoutLine, CheckoutShippingOption, ShippingOptionsAnswer } from "./checkoutRecords";
import type { CheckoutPromotion } from "./checkoutSheetProps";
import {
  isQuoteExpiring,
  isSelected,
  normalizeShippingOptions,
  type ShippingSelection,
  selectFirst,
} from "./shippingQuote";

interface QuotedCart extends Pick<CheckoutPromotion, "promotionCode" | "promotionSignature"> {
  catalogId: string;
  items: readonly CatalogCartLine[];
  catalogMode: CheckoutLine["catalogMode"];
}

const CATALOG_SHIPPING_QUOTE_CACHE_PREFIX = "quorvi:catalog-shipping-quote:v1";

/**
 * Returns the key under which the carriers' prices are stored. The order of the cart's lines doesn't change it. Empty
 * without a catalog.
 */
export function buildCatalogShippingQuoteKey(cart: QuotedCart, customer: BuyerSnapshot | null): string {
  const catalogId = cart.catalogId.trim();
  if (!catalogId) return "";
  const content = {
    destination: { city: toLowerText(customer?.city), department: toLowerText(customer?.department) },
    items: normalizeQuoteKeyLines(cart),
    promotionCode: cart.promotionCode.trim().toUpperCase(),
    promotionSignature: cart.promotionSignature.trim().slice(0, 180),
  };
  return `${CATALOG_SHIPPING_QUOTE_CACHE_PREFIX}:${catalogId}:${fingerprintPayload(content, "catalog-shipping-quote-v1")}`;
}

function normalizeQuoteKeyLines({ items, catalogMode }: QuotedCart): Fields[] {
  return items
    .map((item) => {
      const [line] = buildCheckoutLines([item], item.wholesaleCatalogItem ? "wholesale" : catalogMode);
      const { updatedAt, publishedAt } = toFields(item);
      return (
        line && { ...line, addonIds: line.addonIds.sort(compareTexts), version: firstText(updatedAt, publishedAt) }
      );
    })
    .filter((line) => line !== undefined)
    .sort((one, other) => compareTexts(JSON.stringify(one), JSON.stringify(other)));
}

/** The carriers' prices for a cart, kept on the device so that a buyer who opens the payment again needn't wait. */
interface CachedShippingQuote extends ShippingSelection {
  /** The official code by DANE of the place that the prices are valid for. */
  localityCode: string;
  options: CheckoutShippingOption[];
}

/** The longest time that prices are kept, even if the cloud would accept them for longer. */
const KEPT_MS = 12 * 60 * 60_000;

/** Returns the stored prices. Null if there are none or they can no longer be used; those are deleted. */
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

/** Stores the prices. Returns whether that was possible. */
export function cacheCatalogShippingQuote(key: string, answer: ShippingOptionsAnswer, localityCode: string): boolean {
  const options = normalizeShippingOptions(answer.options);
  const selection = selectFirst({ ...answer, options });
  if (!key || !localityCode || !isSelected(selection) || isQuoteExpiring(selection.expiresAt)) return false;
  return writeStored(key, JSON.stringify({ storedAt: Date.now(), ...selection, localityCode, options }));
}

export function clearCachedCatalogShippingQuote(key: string): void {
  if (key) removeStored(key);
}
