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

/** Under which the carriers' prices are kept: the same for a cart in another order. Empty without a catalog. */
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
