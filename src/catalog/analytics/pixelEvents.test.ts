// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { readCatalogMarketingConsent, writeCatalogMarketingConsent } from "./marketingConsent";
import { hasCatalogMarketingIntegrations } from "./marketingTags";
import { createCatalogAnalyticsTracker } from "./tracker";

const tags = {
  googleAdsTagId: "AW-123456789",
  googleAdsConversionLabel: "AbC-D_",
  metaPixelId: "1234567890",
  tiktokPixelId: "C0FFEE12345",
};

/**
 * No test here passes `analyticsEnabled`, which is false by default, so nothing is queued for
 * statistics and this mock is never called.
 */
const client = { recordCatalogAnalytics: vi.fn() };

function open(marketingIntegrations: Partial<typeof tags>) {
  // The stored answer is read again for each event, so a test can change it while its tracker
  // stays open.
  const getConsent = () => readCatalogMarketingConsent("la-esquina");
  return createCatalogAnalyticsTracker({ client, catalogId: "la-esquina", marketingIntegrations, getConsent });
}

const listScripts = () => [...document.querySelectorAll("script")].map(({ src }) => src);

// The scripts have to go because a tag that is still in the document isn't added again. The queues
// on `window` and the set of started ids outlast this reset, so a second test with the same valid
// ids would see no new "init" or "config" call.
beforeEach(() => {
  localStorage.clear();
  document.head.replaceChildren();
});

test("the networks learn nothing before the buyer allowed it, and then each in its own words", () => {
  const tracker = open(tags);
  const bread = { productId: "pan", productName: "Pan", value: 2_800 };
  // A refused event must not use up its key. The tracker remembers a key for the networks only
  // after it has seen consent, so the same `product:pan` can still be reported below.
  for (const answer of ["unset", "declined"] as const) {
    writeCatalogMarketingConsent("la-esquina", answer);
    tracker.track("product_view", bread, { dedupeKey: "product:pan" });
  }
  expect(listScripts()).toEqual([]);

  writeCatalogMarketingConsent("la-esquina", "accepted");
  // The second round is dropped, because `product_view:product:pan` is remembered by then. The
  // order has no key and is never held back as a repeat.
  for (const _ of ["first", "again"]) tracker.track("product_view", bread, { dedupeKey: "product:pan" });
  tracker.track("order_submitted", { value: 5_600 });
  expect(listScripts()).toEqual([
    "https://www.googletagmanager.com/gtag/js?id=AW-123456789",
    "https://connect.facebook.net/en_US/fbevents.js",
    "https://analytics.tiktok.com/i18n/pixel/events.js?sdkid=C0FFEE12345&lib=ttq",
  ]);
  // Google's entries are `arguments` objects, so they are spread into real arrays before they are
  // compared. The first three are "js", "consent" and "config", which `slice(3)` skips.
  const toldGoogle = (window.dataLayer ?? []).map((call) => [...(call as unknown[])]);
  expect(toldGoogle.slice(3)).toMatchObject([
    ["event", "view_item", { currency: "COP", value: 2_800, items: [{ item_id: "pan", quantity: 1 }] }],
    ["event", "generate_lead", { value: 5_600 }],
    ["event", "conversion", { send_to: "AW-123456789/AbC-D_", value: 5_600, currency: "COP" }],
  ]);
  expect(window.fbq?.queue).toMatchObject([
    ["init", "1234567890"],
    ["trackSingle", "1234567890", "ViewContent", { content_ids: ["pan"] }],
    ["trackSingle", "1234567890", "Lead", {}],
  ]);
  // Spreading keeps only the collected calls and leaves out the methods that are attached to the
  // same array.
  expect([...(window.ttq?.instance("C0FFEE12345") ?? [])]).toMatchObject([
    ["track", "ViewContent", {}],
    ["track", "PlaceAnOrder", {}],
  ]);
});

test.each([
  { field: "googleAdsTagId", pasted: 'AW-1"></script><script>alert(1)</script>' },
  { field: "metaPixelId", pasted: "1');alert(1);('" },
  { field: "tiktokPixelId", pasted: "../../evil.js?x=" },
  { field: "tiktokPixelId", pasted: "https://evil.test/a.js" },
  // The label alone doesn't identify an advertiser.
  { field: "googleAdsConversionLabel", pasted: "AbC-D_" },
])("$pasted as $field reaches no script and no address", ({ field, pasted }) => {
  // Consent is given here, so that only the rejected id can be what keeps the head empty.
  writeCatalogMarketingConsent("la-esquina", "accepted");
  expect(hasCatalogMarketingIntegrations({ [field]: pasted })).toBe(false);
  open({ [field]: pasted }).track("catalog_visit");
  expect(document.head.innerHTML).toBe("");
});
