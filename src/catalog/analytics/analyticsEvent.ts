import { toFields } from "../../core/rules/cloudValues";
import { clampNumberOr, roundTo } from "../../core/rules/rounding";
import { firstText, sanitizePlainText, toLowerText } from "../../core/rules/text";

/** The actions of buyers in a catalog that are counted. */
export const CATALOG_ANALYTICS_EVENTS = {
  VISIT: "catalog_visit",
  PRODUCT_VIEW: "product_view",
  ADD_TO_CART: "add_to_cart",
  CHECKOUT_STARTED: "checkout_started",
  ORDER_SUBMITTED: "order_submitted",
} as const;

export type CatalogAnalyticsEventName = (typeof CATALOG_ANALYTICS_EVENTS)[keyof typeof CATALOG_ANALYTICS_EVENTS];

/** A counted action. It contains nothing about the buyer's identity. */
export interface CatalogAnalyticsEvent {
  name: CatalogAnalyticsEventName;
  /** Where the buyer came from, such as "search". */
  source: string;
  /** The id of the product. Empty if no product is concerned. */
  productId: string;
  productName: string;
  value: number;
  quantity: number;
}

/** The most events in one request. */
export const MOST_ANALYTICS_EVENTS = 20;

const MOST_VALUE = 999_999_999;
const names = Object.values(CATALOG_ANALYTICS_EVENTS);

/** Reads an event. Returns null for one that isn't counted. */
export function normalizeCatalogAnalyticsEvent(given: unknown): CatalogAnalyticsEvent | null {
  const event = toFields(given);
  const product = toFields(event.product);
  const writtenName = toLowerText(sanitizePlainText(firstText(event.name, event.event), 40));
  const name = names.find((known) => known === writtenName);
  if (!name) return null;
  return {
    name,
    source: toLowerText(sanitizePlainText(event.source, 30)),
    productId: sanitizePlainText(firstText(event.productId, product.id), 160),
    productName: sanitizePlainText(firstText(event.productName, product.name), 120),
    value: clampNumberOr(0, roundTo(Number(event.value), 2), 0, MOST_VALUE),
    quantity: clampNumberOr(1, Math.round(Number(event.quantity || 1)), 1, 99),
  };
}
