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
/** The limit is short, because buyers may be waiting for this on their way to the payment. */
const SENDING_LIMIT_MS = 1_000;

interface TrackerSettings {
  client: { recordCatalogAnalytics(batch: { catalogId: string; events: CatalogAnalyticsEvent[] }): Promise<unknown> };
  catalogId: string;
  /** True when events are counted for the store's own statistics. */
  analyticsEnabled?: boolean;
  /** The store's tags at the networks where it advertises. */
  marketingIntegrations?: Partial<CatalogMarketingIntegrations>;
  /** The catalog's currency, for those tags. */
  currency?: string;
  /** Returns the buyer's answer. It is called for each event, so that a change takes effect at once. */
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
  /** Events with the same key are counted once. */
  dedupeKey?: string;
  /** False for events that are counted each time. */
  sessionDedupe?: boolean;
  /** False if the event shouldn't be part of the store's statistics. */
  internal?: boolean;
  /** False if the event shouldn't be reported to the networks. */
  marketing?: boolean;
}

export type CatalogAnalyticsTracker = ReturnType<typeof createCatalogAnalyticsTracker>;

/**
 * Counts what buyers do in a catalog. Events are sent in batches for the store's statistics, and to its advertising
 * tags if the buyer has agreed. An event that doesn't arrive isn't sent again, because statistics needn't be complete.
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

  /** Sends the waiting events. Resolves when they have arrived, or after a second. */
  async function flush(): Promise<void> {
    clearTimeout(timer);
    timer = undefined;
    const events = waiting.splice(0);
    if (events.length === 0) return;
    await withTimeout(client.recordCatalogAnalytics({ catalogId, events }), SENDING_LIMIT_MS).catch(() => {});
  }

  function queue(event: CatalogAnalyticsEvent): void {
    waiting.push(event);
    // After an order, the page may be left for the payment, so the events are sent at once.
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
      // The event is marked in any case, so that one that wasn't counted isn't counted later either.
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

/**
 * Returns true for the first event with this key since the tab was opened. If the browser can't store the mark, every
 * event counts as the first.
 */
function claimSessionAnalyticsKey(catalogId: string, key: string): boolean {
  if (!key) return true;
  const mark = `quorvi:catalog-analytics:v1:${catalogId}:${key}`;
  if (readStored(mark, "sessionStorage") !== null) return false;
  writeStored(mark, "1", "sessionStorage");
  return true;
}
