import { sanitizePlainText } from "../../core/rules/text";
import { parseAddress } from "../../core/settings/storeAddresses";
import type { CatalogTrafficSource } from "../metrics/catalogMetrics";

interface Arrival {
  href?: string;
  referrer?: string;
}

/**
 * The marks in the links of advertisements: a parameter that each network adds, or the name of the source in
 * `utm_source`.
 */
const ADVERTISERS: readonly { source: CatalogTrafficSource; mark: string; names: RegExp }[] = [
  { source: "google_ads", mark: "gclid", names: /google|adwords/ },
  { source: "meta_ads", mark: "fbclid", names: /facebook|instagram|meta/ },
  { source: "tiktok_ads", mark: "ttclid", names: /tiktok/ },
];

/** Finds out where a buyer came from. The result contains nothing about their identity. */
export function detectCatalogTrafficSource({
  href = getOpenedAddress(),
  referrer = document.referrer,
}: Arrival = {}): CatalogTrafficSource {
  const query = parseAddress(href)?.searchParams;
  const campaign = sanitizePlainText(query?.get("utm_source"), 40).toLowerCase();
  const advertiser = ADVERTISERS.find(({ mark, names }) => query?.has(mark) || names.test(campaign));
  if (advertiser) return advertiser.source;
  const host = parseAddress(referrer)?.hostname.toLowerCase();
  if (!host) return "direct";
  if (/(google|bing|yahoo|duckduckgo)\./.test(host)) return "search";
  return /(facebook|instagram|tiktok)\./.test(host) ? "social" : "referral";
}

/**
 * Returns the address with which the page was opened. The present one loses the advertiser's marks while buyers look
 * around.
 */
function getOpenedAddress(): string {
  return performance.getEntriesByType("navigation")[0]?.name ?? location.href;
}
