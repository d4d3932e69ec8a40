/*
 * Turns the events that catalog pages send into daily counts per store, and adds those counts up
 * into a summary for a chosen period. Unknown sources and products are removed before counting, so
 * the stored figures hold only known keys. Products are looked up again when the summary is read,
 * which gives them their present names.
 */
import {
  type CatalogAnalyticsEvent,
  MOST_ANALYTICS_EVENTS,
  normalizeCatalogAnalyticsEvent,
} from "../../src/catalog/analytics/analyticsEvent";
import {
  type CatalogAnalyticsSummary,
  type CatalogProductInterest,
  type CatalogTotals,
  catalogMetricsPeriods,
  isKnownTrafficSource,
} from "../../src/catalog/metrics/catalogMetrics";
import { isValidDocumentId } from "../../src/core/rules/cloudValues";
import { roundTo } from "../../src/core/rules/rounding";
import { countEvents, listLastDays, readDailyCounts } from "../catalogAnalytics/dailyCounts";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readNumber, readText, requireRecords } from "../plainData";
import { storeAccessRefused } from "../plainDocuments";
import { findCatalogStore } from "../publishedStores";
import { catalogVisitor } from "../rights/profileRights";
import type { StorePlace } from "../storePlace";

/**
 * Applied after sorting, so the least viewed products drop out and no more than this many names
 * are looked up.
 */
const MOST_PRODUCTS = 20;

/** Counts how buyers use the stores' catalogs. Anybody may add to the figures, but only the store can read them. */
export const catalogAnalyticsFunctions: FunctionGroup = {
  catalogAnalyticsRecordEvent(request, call) {
    const given = requireRecords(request, "events");
    // Measured on what was sent, before unusable events are dropped, so these count towards the
    // limit too.
    if (given.length > MOST_ANALYTICS_EVENTS) {
      throw new ServiceError("INVALID_ARGUMENT", `Un envío trae como máximo ${MOST_ANALYTICS_EVENTS} eventos.`);
    }
    // The store follows from the catalog. A buyer names no owner or store, so events reach only a
    // store whose catalog is found.
    const place = findCatalogStore(call, readText(request, "catalogId"));
    // An event that can't be normalized becomes an empty list and vanishes, without failing the
    // rest of the batch. The number returned as recorded can therefore be smaller than the number
    // sent.
    const events = given.flatMap((event) => normalizeCatalogAnalyticsEvent(event) ?? []);
    if (events.length > 0) {
      countEvents(
        call.draft,
        place,
        events.map((event) => keepKnown(event, place, call)),
      );
    }
    return { recorded: events.length };
  },

  catalogAnalyticsGetSummary(request, call) {
    const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
    // Checked before the period, so a caller without access learns nothing else.
    if (!call.actsForStore(place, [catalogVisitor])) throw storeAccessRefused();
    const asked = readNumber(request, "periodDays");
    // Only the listed periods are accepted, which also bounds how many days one summary reads.
    const period = catalogMetricsPeriods.find(({ value }) => value === asked);
    if (!period) throw new ServiceError("INVALID_ARGUMENT", "Este periodo de métricas no existe.");
    return { ...summarize(call, place, listLastDays(period.value)) };
  },
};

/**
 * Source and product id become keys in the counts, and anybody can send them. An event with an
 * unknown product still counts in the totals, but for no product.
 */
function keepKnown(event: CatalogAnalyticsEvent, place: StorePlace, call: FunctionCall): CatalogAnalyticsEvent {
  const { source, productId } = event;
  return {
    ...event,
    source: isKnownTrafficSource(source) ? source : "other",
    productId: findProduct(call, place, productId) ? productId : "",
  };
}

function findProduct(call: FunctionCall, place: StorePlace, id: string): PlainRecord | undefined {
  // An id such as "a/b" must not become part of a document's path.
  if (!isValidDocumentId(id)) return undefined;
  const product = call.accountDocuments(place.ownerUid).get("inventory", id);
  // The inventory belongs to the whole account, so a product of the owner's other store is treated
  // as not found.
  return product?.storeId === place.storeId ? product : undefined;
}

function summarize(call: FunctionCall, place: StorePlace, dates: string[]): CatalogAnalyticsSummary {
  // One entry per date in the given order, which the list of days in the result keeps.
  const days = dates.map((date) => ({ date, ...readDailyCounts(call.draft, place, date) }));
  const total = (name: keyof CatalogTotals) => days.reduce((sum, { totals }) => sum + totals[name], 0);
  const sources = new Map<string, number>();
  const products = new Map<string, Pick<CatalogProductInterest, "views" | "addToCart">>();
  for (const day of days) {
    for (const [source, visits] of Object.entries(day.sources)) {
      sources.set(source, (sources.get(source) ?? 0) + visits);
    }
    for (const [id, { views, addToCart }] of Object.entries(day.products)) {
      // Adds up a product over the days: 2 views on one day and 3 on the next become 5.
      const before = products.get(id) ?? { views: 0, addToCart: 0 };
      products.set(id, { views: before.views + views, addToCart: before.addToCart + addToCart });
    }
  }
  // Both are also needed for the conversion rate, which is 0 without visits instead of a division
  // by zero.
  const [visits, orders] = [total("visits"), total("orders")];
  return {
    totals: {
      visits,
      productViews: total("productViews"),
      addToCart: total("addToCart"),
      checkoutStarts: total("checkoutStarts"),
      orders,
    },
    conversionRate: visits > 0 ? roundTo((orders / visits) * 100, 2) : 0,
    days: days.map(({ date, totals }) => ({ date, visits: totals.visits })),
    sources: [...sources].map(([source, visits]) => ({ source, visits })).sort((one, two) => two.visits - one.visits),
    products: [...products]
      .sort(([, one], [, two]) => two.views - one.views || two.addToCart - one.addToCart)
      .slice(0, MOST_PRODUCTS)
      .map(([productId, counts]) => {
        // A product deleted since it was counted keeps its figures; the empty record stands in for
        // it when the name is read.
        const productName = readText(findProduct(call, place, productId) ?? {}, "name");
        return { productId, productName, ...counts };
      }),
  };
}
