// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { CatalogAnalyticsEvent } from "./analyticsEvent";
import { createCatalogAnalyticsTracker } from "./tracker";
import { detectCatalogTrafficSource } from "./trafficSource";

/**
 * One entry for each batch, so the tests can tell what travelled together.
 */
const sent: CatalogAnalyticsEvent[][] = [];
const client = {
  recordCatalogAnalytics: vi.fn(async ({ events }: { events: CatalogAnalyticsEvent[] }) => {
    // This runs before the mock's promise is returned, so a batch is visible here as soon as
    // `flush` has been called, without awaiting anything.
    sent.push(events);
  }),
};

type Settings = Partial<Parameters<typeof createCatalogAnalyticsTracker>[0]>;
const open = (settings: Settings = {}) =>
  createCatalogAnalyticsTracker({ client, catalogId: "la-esquina", analyticsEnabled: true, ...settings });

// The marks of counted events are kept in `sessionStorage` and outlive a tracker, so a key used in
// one test would silence it in the next.
beforeEach(() => {
  vi.useFakeTimers();
  sessionStorage.clear();
  sent.length = 0;
});
afterEach(() => vi.useRealTimers());

test("a visit and what a buyer looks at travel together, each once a session", async () => {
  const tracker = open({ source: "search" });
  tracker.track("catalog_visit", {}, { dedupeKey: "visit" });
  // The second `product_view` is dropped for its repeated key, while `add_to_cart` opts out of
  // that check and counts twice. With the visit that makes four events.
  for (const value of [2_800, 2_800]) {
    tracker.track("product_view", { productId: "pan", productName: "Pan", value }, { dedupeKey: "product:pan" });
    tracker.track("add_to_cart", { productId: "pan", quantity: 150 }, { sessionDedupe: false });
  }
  expect(sent).toEqual([]);
  await vi.advanceTimersByTimeAsync(1_800);
  expect(sent).toHaveLength(1);
  expect(sent[0]?.map(({ name }) => name)).toEqual(["catalog_visit", "product_view", "add_to_cart", "add_to_cart"]);
  expect(sent[0]?.[1]).toEqual({
    name: "product_view",
    source: "search",
    productId: "pan",
    productName: "Pan",
    value: 2_800,
    quantity: 1,
  });
  // The 150 pieces from above are cut to 99 when the event is normalized.
  expect(sent[0]?.[2]).toMatchObject({ quantity: 99 });

  // A new tracker in the same session finds the mark of the first one, so no second batch is sent.
  open().track("catalog_visit", {}, { dedupeKey: "visit" });
  await vi.advanceTimersByTimeAsync(1_800);
  expect(sent).toHaveLength(1);
});

test.each<{ when: string; act: (tracker: ReturnType<typeof open>) => void }>([
  { when: "the page goes", act: () => window.dispatchEvent(new Event("pagehide")) },
  { when: "the catalog closes", act: (tracker) => tracker.dispose() },
  { when: "an order leaves for the payment", act: (tracker) => tracker.track("order_submitted") },
  {
    when: "a batch is full",
    // Nineteen events join the `checkout_started` that is already waiting. That makes twenty, and
    // the batch leaves without the timer.
    act: (tracker) => {
      for (let count = 1; count < 20; count += 1) tracker.track("add_to_cart");
    },
  },
])("nothing waits when $when", ({ act }) => {
  const tracker = open();
  tracker.track("checkout_started");
  act(tracker);
  // No timer is advanced and nothing is awaited, so this passes only if the batch was handed over
  // during `act`.
  expect(sent[0]?.[0]).toMatchObject({ name: "checkout_started" });
});

test("a payment never waits longer than a second for the figures", async () => {
  // This promise never settles, so only the time limit can end the wait. It applies to a single
  // call; later ones record again.
  client.recordCatalogAnalytics.mockReturnValueOnce(new Promise(() => {}));
  const tracker = open();
  tracker.track("checkout_started");
  const leaving = tracker.flush();
  await vi.advanceTimersByTimeAsync(1_000);
  await leaving;
});

test("what isn't counted the first time isn't counted later either", () => {
  // Statistics are off here, yet `track` still claims the key for the session. The second tracker,
  // which does count, therefore skips the visit.
  open({ analyticsEnabled: false }).track("catalog_visit", {}, { dedupeKey: "visit" });
  const tracker = open();
  tracker.track("catalog_visit", {}, { dedupeKey: "visit" });
  // Closing sends whatever is waiting, so an empty `sent` can't just mean that the timer hasn't
  // run yet.
  tracker.dispose();
  expect(sent).toEqual([]);
});

const SHOP = "https://quorvi.localhost/catalogo/la-esquina";

// The advertiser's marks are checked before the referrer, so `gclid` wins over a visit from
// Instagram. An empty referrer is passed as it is, because the default replaces only `undefined`.
test.each([
  { href: `${SHOP}?gclid=1`, referrer: "https://www.instagram.com/", source: "google_ads" },
  { href: `${SHOP}?utm_source=Instagram`, referrer: "", source: "meta_ads" },
  { href: `${SHOP}?ttclid=1`, referrer: "", source: "tiktok_ads" },
  { href: SHOP, referrer: "https://www.bing.com/search?q=pan", source: "search" },
  { href: SHOP, referrer: "https://l.facebook.com/", source: "social" },
  { href: SHOP, referrer: "https://noticias.co/barrio", source: "referral" },
  { href: SHOP, referrer: "", source: "direct" },
])('$href behind "$referrer" counts as $source', ({ source, ...arrival }) => {
  expect(detectCatalogTrafficSource(arrival)).toBe(source);
});
