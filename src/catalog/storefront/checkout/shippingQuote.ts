import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { fingerprintPayload } from "../../../core/rules/fingerprint";
import { compareTexts, firstText, toLowerText, toText } from "../../../core/rules/text";
import { withTimeout } from "../../../core/runtime/timeLimits";
import type { CatalogCartLine } from "../cart/catalogCartLine";
import type { CheckoutPromotion } from "../orderingProps";
import type { BuyerSnapshot, CheckoutLine, CheckoutShippingOption, ShippingOptionsAnswer } from "./checkoutRecords";

type CatalogMode = CheckoutLine["catalogMode"];

/** What the cloud is told of the cart: never a price. */
export function buildCheckoutLines(items: readonly CatalogCartLine[], catalogMode: CatalogMode): CheckoutLine[] {
  return items
    .map((item) => ({
      productId: readProductId(item),
      variantId: toText(item.variantId).trim(),
      addonIds: [...item.addonIds],
      quantity: Math.max(1, Math.trunc(item.quantity || 1)),
      catalogMode,
    }))
    .filter(({ productId }) => productId);
}

const readProductId = (item: CatalogCartLine) => firstText(toFields(item).productId, item.id);

interface QuotedCart extends Pick<CheckoutPromotion, "promotionCode" | "promotionSignature"> {
  catalogId: string;
  items: readonly CatalogCartLine[];
  catalogMode: CatalogMode;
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

/** A carrier's offer that the buyer's order takes. */
export interface ShippingSelection {
  quoteId: string;
  optionId: string;
  expiresAt: string;
}

export const NO_SHIPPING: ShippingSelection = { quoteId: "", optionId: "", expiresAt: "" };

export const isSelected = ({ quoteId, optionId }: ShippingSelection) => quoteId !== "" && optionId !== "";

/**
 * The first offer is the one that is used: buyers choose no carrier. On a device whose clock is ahead, a new quote seems to be
 * over: there the cloud alone tells when it is.
 */
export function selectFirst({ quoteId, expiresAt, options }: ShippingOptionsAnswer): ShippingSelection {
  return {
    quoteId: quoteId || "",
    optionId: options[0]?.id ?? "",
    expiresAt: isQuoteExpiring(expiresAt) ? "" : expiresAt,
  };
}

export const hasRunOut = ({ expiresAt }: ShippingSelection) => expiresAt !== "" && isQuoteExpiring(expiresAt);

/** As the cloud or this device gives them. One without a price is none. */
export function normalizeShippingOptions(options: unknown): CheckoutShippingOption[] {
  if (!Array.isArray(options)) return [];
  return options
    .map(toFields)
    .map(({ id, carrierName, estimatedPrice, estimatedDelivery }) => ({
      ...{ id: toText(id).trim(), carrierName: toText(carrierName) },
      ...{ estimatedPrice: Math.max(0, Number(estimatedPrice) || 0), estimatedDelivery: toText(estimatedDelivery) },
    }))
    .filter(({ id, estimatedPrice }) => id && estimatedPrice > 0);
}

/** One that ends while the buyer presses the button has ended. */
const EXPIRY_MARGIN_MS = 15_000;

export function isQuoteExpiring(expiresAt: string, now = Date.now()): boolean {
  const end = Date.parse(expiresAt);
  return Number.isNaN(end) || end <= now + EXPIRY_MARGIN_MS;
}

interface NetworkInformation {
  saveData?: boolean;
  effectiveType?: string;
  rtt?: number;
  downlink?: number;
}

function isSlowNetworkConnection(
  connection = (globalThis.navigator as { connection?: NetworkInformation } | undefined)?.connection,
): boolean {
  if (!connection) return false;
  const { saveData, effectiveType = "", rtt = 0, downlink = 0 } = connection;
  const isThin = downlink > 0 && downlink <= 1.5;
  return Boolean(saveData) || ["slow-2g", "2g", "3g"].includes(effectiveType) || rtt >= 600 || isThin;
}

const SHIPPING_LIMIT_MS = 40_000;
const PICKUP_LIMIT_MS = 12_000;

/** None for carriers on a slow line: they answer late, and the buyer would begin again and again. */
export function getShippingQuoteTimeLimit(connection?: NetworkInformation): number {
  return isSlowNetworkConnection(connection) ? 0 : SHIPPING_LIMIT_MS;
}

export const QUOTE_TIMEOUT = "catalog_shipping_quote_timeout";

/** One limit for all steps of a quote: each gets what the others have left. */
export function startQuoteDeadline(deliveryMode: "pickup" | "shipping") {
  const limitMs = deliveryMode === "shipping" ? getShippingQuoteTimeLimit() : PICKUP_LIMIT_MS;
  const end = Date.now() + limitMs;
  return <Answer>(step: Promise<Answer>): Promise<Answer> =>
    withQuoteDeadline(step, limitMs && Math.max(1, end - Date.now()));
}

/** Without milliseconds it may take as long as it wants. */
function withQuoteDeadline<Answer>(step: Promise<Answer>, limitMs = 0, code = QUOTE_TIMEOUT): Promise<Answer> {
  if (limitMs <= 0) return step;
  return withTimeout(step, limitMs, Object.assign(new Error(code), { details: { code } }));
}
