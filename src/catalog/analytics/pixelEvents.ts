import type { CatalogAnalyticsEvent, CatalogAnalyticsEventName } from "./analyticsEvent";
import { type CatalogMarketingIntegrations, normalizeCatalogMarketingIntegrations } from "./marketingTags";
import { loadGoogleAdsTag, loadMetaPixel, loadTikTokPixel } from "./pixelScripts";

/** The networks' names for the catalog's events. */
const CATALOG_PIXEL_EVENT_MAP: Readonly<
  Record<CatalogAnalyticsEventName, { google: string; meta: string; tiktok: string }>
> = {
  catalog_visit: { google: "page_view", meta: "PageView", tiktok: "PageView" },
  product_view: { google: "view_item", meta: "ViewContent", tiktok: "ViewContent" },
  add_to_cart: { google: "add_to_cart", meta: "AddToCart", tiktok: "AddToCart" },
  checkout_started: { google: "begin_checkout", meta: "InitiateCheckout", tiktok: "InitiateCheckout" },
  order_submitted: { google: "generate_lead", meta: "Lead", tiktok: "PlaceAnOrder" },
};

/**
 * Reports an event to the networks where the store advertises. Only call it for buyers who have agreed, because it
 * loads the networks' scripts.
 */
export function dispatchCatalogMarketingEvent(
  integrations: Partial<CatalogMarketingIntegrations>,
  event: CatalogAnalyticsEvent,
  currency = "COP",
): void {
  // Only valid ids may become part of a script or an address, whatever their source.
  const { googleAdsTagId, googleAdsConversionLabel, metaPixelId, tiktokPixelId } =
    normalizeCatalogMarketingIntegrations(integrations);
  const names = CATALOG_PIXEL_EVENT_MAP[event.name];
  const details = buildPixelEventPayload(event, currency);

  if (googleAdsTagId) {
    const tell = loadGoogleAdsTag(googleAdsTagId);
    tell("event", names.google, details);
    if (event.name === "order_submitted" && googleAdsConversionLabel) {
      const { value } = event;
      tell("event", "conversion", { send_to: `${googleAdsTagId}/${googleAdsConversionLabel}`, value, currency });
    }
  }
  if (metaPixelId) loadMetaPixel(metaPixelId)("trackSingle", metaPixelId, names.meta, details);
  if (tiktokPixelId) {
    const pixel = loadTikTokPixel(tiktokPixelId);
    if (event.name === "catalog_visit") pixel.page?.();
    else pixel.track?.(names.tiktok, details);
  }
}

/** Returns the details of an event in the forms that the different networks expect. */
function buildPixelEventPayload({ productId, productName, value, quantity }: CatalogAnalyticsEvent, currency: string) {
  if (!productId) return { currency, value };
  return {
    currency,
    value,
    content_ids: [productId],
    content_id: productId,
    ...(productName && { content_name: productName }),
    content_type: "product",
    quantity,
    items: [{ item_id: productId, item_name: productName, price: value, quantity }],
    contents: [{ content_id: productId, content_type: "product", quantity, price: value }],
  };
}
