import { sanitizePlainText } from "../../core/rules/text";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { onPageHide } from "../../core/runtime/pageHide";
import { withTimeout } from "../../core/runtime/timeLimits";
import type { CatalogTrafficSource } from "../metrics/catalogMetrics";
import {
  CATALOG_ANALYTICS_EVENTS,
  type CatalogAnalyticsEvent,
  type CatalogAnalyticsEventName,
  MOST_ANALYTICS_EVENTS,
  normalizeCatalogAnalyticsEvent,
} from "./analyticsEvent";
import { CATALOG_MARKETING_CONSENT, type CatalogMarketingConsent } from "./marketingConsent";
import type { CatalogMarketingIntegrations } from "./marketingTags";
import { dispatchCatalogMarketingEvent } from "./pixelEvents";

const WAIT_FOR_MORE_MS = 1_800;
/** Whoever waits for the figures is on the way to the payment. */
const SENDING_LIMIT_MS = 1_000;

interface TrackerSettings {
  client: { recordCatalogAnalytics(batch: { catalogId: string; events: CatalogAnalyticsEvent[] }): Promise<unknown> };
  catalogId: string;
  /** The store's own figures. */
  analyticsEnabled?: boolean;
  /** The store's tags at the networks where it advertises. */
  marketingIntegrations?: Partial<CatalogMarketingIntegrations>;
  /** Of the catalog, for those tags. */
  currency?: string;
  /** Asked at each event: a buyer's choice counts at once. */
  getConsent?: () => CatalogMarketingConsent;
  source?: CatalogTrafficSource;
}

interface TrackedMatter {
  productId?: string;
  productName?: string;
  value?: number;
  quantity?: number;
}

interface TrackOptions {
  /** What has the same key is one event. */
  dedupeKey?: string;
  /** False for what counts each time. */
  sessionDedupe?: boolean;
  /** False keeps it out of the store's figures. */
  internal?: boolean;
  /** False keeps it from the networks. */
  marketing?: boolean;
}

export type CatalogAnalyticsTracker = ReturnType<typeof createCatalogAnalyticsTracker>;

/**
 * Counts what buyers do in a catalog: for the store's figures, in batches, and for its advertising tags, where the buyer
 * allowed them. Figures are no records: what doesn't arrive isn't sent again.
 */
export function createCatalogAnalyticsTracker({
  client,
  catalogId,
  analyticsEnabled = false,
  marketingIntegrations = {},
  currency,
  getConsent = () => CATALOG_MARKETING_CONSENT.UNSET,
  source = "direct",
}: TrackerSettings) {
  const waiting: CatalogAnalyticsEvent[] = [];
  const toldToNetworks = new Set<string>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;

  /** Settles when they have arrived, or after a second. */
  async function flush(): Promise<void> {
    clearTimeout(timer);
    timer = undefined;
    const events = waiting.splice(0);
    if (events.length === 0) return;
    await withTimeout(client.recordCatalogAnalytics({ catalogId, events }), SENDING_LIMIT_MS).catch(() => {});
  }

  function queue(event: CatalogAnalyticsEvent): void {
    waiting.push(event);
    // After an order the page may leave for the payment.
    const isUrgent = event.name === CATALOG_ANALYTICS_EVENTS.ORDER_SUBMITTED;
    if (isUrgent || waiting.length >= MOST_ANALYTICS_EVENTS) void flush();
    else timer ??= setTimeout(flush, WAIT_FOR_MORE_MS);
  }

  const stopListening = onPageHide(flush);
  return {
    track(name: CatalogAnalyticsEventName, matter: TrackedMatter = {}, options: TrackOptions = {}): void {
      const { sessionDedupe = true, internal = true, marketing = true } = options;
      const event = normalizeCatalogAnalyticsEvent({ ...matter, name, source });
      if (!event || isOver) return;
      const key = sanitizePlainText(options.dedupeKey, 220);
      // The mark is set in any case: what the store chose not to count isn't counted later either.
      const isFirst = !sessionDedupe || claimSessionAnalyticsKey(catalogId, key);
      if (analyticsEnabled && internal && isFirst) queue(event);

      const marker = key && `${name}:${key}`;
      if (!marketing || toldToNetworks.has(marker) || getConsent() !== CATALOG_MARKETING_CONSENT.ACCEPTED) return;
      if (marker) toldToNetworks.add(marker);
      dispatchCatalogMarketingEvent(marketingIntegrations, event, currency);
    },
    flush,
    dispose(): void {
      stopListening();
      void flush();
      isOver = true;
    },
  };
}

/** Whether it is the first such event since the buyer opened the browser. Where nothing can be remembered, each is. */
function claimSessionAnalyticsKey(catalogId: string, key: string): boolean {
  if (!key) return true;
  const mark = `quorvi:catalog-analytics:v1:${catalogId}:${key}`;
  if (readStored(mark, "sessionStorage") !== null) return false;
  writeStored(mark, "1", "sessionStorage");
  return true;
}
