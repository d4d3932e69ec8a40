import { sanitizePlainText } from "../../core/rules/text";
import { parseAddress } from "../../core/settings/storeAddresses";
import type { CatalogTrafficSource } from "../metrics/catalogMetrics";

interface Arrival {
  href?: string;
  referrer?: string;
}

/** Advertisers mark their links: each network in its own way, or all of them with the name of the campaign's source. */
const ADVERTISERS: readonly { source: CatalogTrafficSource; mark: string; names: RegExp }[] = [
  { source: "google_ads", mark: "gclid", names: /google|adwords/ },
  { source: "meta_ads", mark: "fbclid", names: /facebook|instagram|meta/ },
  { source: "tiktok_ads", mark: "ttclid", names: /tiktok/ },
];

/** Where a buyer came from, and nothing of who they are. */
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

/** As the page was opened: while buyers look around, the address loses what an advertiser wrote into it. */
function getOpenedAddress(): string {
  return performance.getEntriesByType("navigation")[0]?.name ?? location.href;
}
