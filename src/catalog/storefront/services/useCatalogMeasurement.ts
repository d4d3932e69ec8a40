/*
 * Creates a tracker for the catalog and feeds it the visit, the opened product and the cart steps
 * collected in buyerSteps. The tracker lives in state, so the effects that report events run again
 * whenever it is replaced. Consent is kept twice, as state for the banner and as a ref for the
 * tracker.
 */
import { useEffect, useRef, useState } from "react";
import { callPublicFunction } from "../../../core/backend/publicRequests";
import { getLineUnitPrice } from "../../../goods/menu/productPrices";
import { CATALOG_ANALYTICS_EVENTS } from "../../analytics/analyticsEvent";
import {
  CATALOG_MARKETING_CONSENT,
  type CatalogMarketingConsent,
  readCatalogMarketingConsent,
  writeCatalogMarketingConsent,
} from "../../analytics/marketingConsent";
import { normalizeCatalogMarketingIntegrations } from "../../analytics/marketingTags";
import { type CatalogAnalyticsTracker, createCatalogAnalyticsTracker } from "../../analytics/tracker";
import { detectCatalogTrafficSource } from "../../analytics/trafficSource";
import { getCatalogProductIdentity } from "../../catalogTokens";
import type { StorefrontCatalog } from "../../snapshot/storefrontCatalog";
import type { StorefrontProduct } from "../storefrontProps";
import { followBuyerSteps } from "./buyerSteps";

const { VISIT, PRODUCT_VIEW } = CATALOG_ANALYTICS_EVENTS;

const client = { recordCatalogAnalytics: (batch: object) => callPublicFunction("catalogAnalyticsRecordEvent", batch) };

/** Counts the visit and the opened products. The store's advertising tags only learn of them if the buyer agrees. */
export function useCatalogMeasurement(catalog: StorefrontCatalog, product: StorefrontProduct | null) {
  const { id: catalogId, currency } = catalog;
  // Read once, at mount. This relies on CatalogServices mounting anew for another catalog id.
  const [consent, setConsent] = useState(() => readCatalogMarketingConsent(catalogId));
  // The tracker reads consent through this ref, so an answer counts at once, without a new render
  // or a new tracker.
  const presentConsent = useRef(consent);
  const [tracker, setTracker] = useState<CatalogAnalyticsTracker>();
  // Compared as text, so that a new publication of the catalog only has an effect if the store's tags have changed.
  const tags = JSON.stringify(normalizeCatalogMarketingIntegrations(catalog));

  useEffect(() => {
    const next = createCatalogAnalyticsTracker({
      client,
      catalogId,
      analyticsEnabled: true,
      marketingIntegrations: JSON.parse(tags),
      currency: currency.code,
      getConsent: () => presentConsent.current,
      source: detectCatalogTrafficSource(),
    });
    setTracker(next);
    return next.dispose;
  }, [catalogId, tags, currency.code]);

  useEffect(() => tracker?.track(VISIT, {}, { dedupeKey: "visit" }), [tracker]);
  // Declared after the visit's effect, so the visit is tracked before the cart steps that were
  // waiting. The returned function ends the following when the tracker changes.
  useEffect(() => tracker && followBuyerSteps(tracker), [tracker]);
  useEffect(() => {
    if (!product) return;
    const viewed = describeProduct(product);
    // A new publication may bring a new object for the same product and run this again. The key
    // stays the same, for example "product:p1" for the identity p1.
    tracker?.track(PRODUCT_VIEW, viewed, { dedupeKey: `product:${viewed.productId}` });
  }, [tracker, product]);

  return {
    consent,
    answerConsent(answer: CatalogMarketingConsent): void {
      // Must come before the calls to track below, which would otherwise still find the earlier
      // consent.
      presentConsent.current = answer;
      setConsent(answer);
      writeCatalogMarketingConsent(catalogId, answer);
      // Any other answer is stored too, but nothing is repeated for it.
      if (answer !== CATALOG_MARKETING_CONSENT.ACCEPTED) return;
      // These events are already in the store's own statistics, so they are only sent to the advertising tags.
      tracker?.track(VISIT, {}, { internal: false, dedupeKey: "consented-visit" });
      // Only the product open at this moment is repeated, not those closed before the answer.
      if (!product) return;
      const viewed = describeProduct(product);
      tracker?.track(PRODUCT_VIEW, viewed, { internal: false, dedupeKey: `consented-product:${viewed.productId}` });
    },
  };
}

function describeProduct(product: StorefrontProduct) {
  return { productId: getCatalogProductIdentity(product), productName: product.name, value: getLineUnitPrice(product) };
}
