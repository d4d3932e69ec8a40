import type { CatalogAnalyticsEvent, CatalogAnalyticsEventName } from "../../src/catalog/analytics/analyticsEvent";
import type { CatalogTotals } from "../../src/catalog/metrics/catalogMetrics";
import { getColombianDay } from "../colombianDay";
import type { Draft } from "../draft";
import { type StorePlace, toStoreKey } from "../storePlace";

/** What happened in a store's catalog on one day. It consists of numbers alone, so that nobody can be found in it. */
interface DailyCounts {
  totals: CatalogTotals;
  /** The number of visits from each source. */
  sources: Record<string, number>;
  products: Record<string, ProductCounts>;
}

interface ProductCounts {
  views: number;
  addToCart: number;
}

/** Holds the daily counts. The keys consist of the store and the day. */
export const COUNT_TABLE = "catalog-analytics";
const DAY_MS = 24 * 60 * 60_000;

const totalNames: Record<CatalogAnalyticsEventName, keyof CatalogTotals> = {
  catalog_visit: "visits",
  product_view: "productViews",
  add_to_cart: "addToCart",
  checkout_started: "checkoutStarts",
  order_submitted: "orders",
};

const noCounts = (): DailyCounts => ({
  totals: { visits: 0, productViews: 0, addToCart: 0, checkoutStarts: 0, orders: 0 },
  sources: {},
  products: {},
});

/** Lists the last days, from the oldest to today, such as "2026-03-05". */
export function listLastDays(count: number, now = Date.now()): string[] {
  return Array.from({ length: count }, (_, ago) => getColombianDay(now - ago * DAY_MS)).reverse();
}

export function readDailyCounts(draft: Draft, place: StorePlace, day: string): DailyCounts {
  return draft.get<DailyCounts>(COUNT_TABLE, toKey(place, day)) ?? noCounts();
}

/**
 * Adds events to today's counts. The caller has made sure that their sources and products exist, so that strangers
 * can't fill the table with invented ones.
 */
export function countEvents(draft: Draft, place: StorePlace, events: readonly CatalogAnalyticsEvent[]): void {
  const [today = ""] = listLastDays(1);
  const counts = structuredClone(readDailyCounts(draft, place, today));
  for (const { name, source, productId } of events) {
    counts.totals[totalNames[name]] += 1;
    if (name === "catalog_visit") counts.sources[source] = (counts.sources[source] ?? 0) + 1;
    if (!productId) continue;
    const { views, addToCart } = counts.products[productId] ?? { views: 0, addToCart: 0 };
    counts.products[productId] = {
      views: views + (name === "product_view" ? 1 : 0),
      addToCart: addToCart + (name === "add_to_cart" ? 1 : 0),
    };
  }
  draft.set(COUNT_TABLE, toKey(place, today), counts);
}

const toKey = (place: StorePlace, day: string) => `${toStoreKey(place)}/${day}`;
