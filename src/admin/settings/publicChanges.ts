import { normalizeCatalogMarketingIntegrations } from "../../catalog/analytics/marketingTags";
import { normalizeCatalogPolicies } from "../../catalog/catalogPolicies";
import { findOrderingGap } from "../../catalog/panel/orderingGap";
import type { PublishProgressEvent } from "../../catalog/publish/publication";
import { normalizeGoogleSiteVerificationToken } from "../../catalog/siteVerificationToken";
import { getStoreCatalogContacts } from "../../catalog/storeContacts";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { hasSameContent } from "../../core/rules/fingerprint";
import { hasPublicCatalog } from "../../core/rules/storeStatus";
import { normalizeStoreSlug } from "../../core/settings/storeAddresses";
import { normalizeCatalogWatermark } from "../../inventory/media/watermark/watermarkSettings";

/**
 * Publishes a store's catalog as it is with the patch, and saves the patch with it. Rejects with words for people when it
 * couldn't be published: then buyers see what they saw, and nothing is saved. `reason` says why there was nothing to publish.
 */
export type RepublishCatalog = (
  storeId: string,
  patch: Partial<StoreRecord>,
  onProgress?: (event: PublishProgressEvent) => void,
) => Promise<{ published?: boolean; reason?: string }>;

/** By what buyers come to the store's catalog. Older records don't say it: then it is in the name. */
export const getPublicAddress = ({ publicSlug, name }: StoreRecord) => normalizeStoreSlug(publicSlug || name);

/** What a name makes of that address; empty where it stays. */
export function findNewAddress(store: StoreRecord, name: unknown): string {
  const address = normalizeStoreSlug(name);
  return address === getPublicAddress(store) ? "" : address;
}

/** What the next publication has to change besides, where saved settings call for one at once. */
export function findPublicChange(before: StoreRecord, saved: StoreRecord): Partial<StoreRecord> | undefined {
  if (!hasPublicCatalog(saved)) return undefined;
  const publicSlug = findNewAddress(before, saved.name);
  if (publicSlug) return { publicSlug };
  return hasSameContent(readPublicSurface(before), readPublicSurface(saved)) ? undefined : {};
}

/**
 * What the store owes to search engines, networks and buyers, whose messages mustn't go to a number that it has left. Everything else can
 * wait for the next publication.
 */
const readPublicSurface = (store: StoreRecord) => [
  findOrderingGap(store) ?? "",
  getStoreCatalogContacts(store).map(({ phone }) => phone),
  normalizeGoogleSiteVerificationToken(store.googleMerchantSiteVerificationToken),
  normalizeCatalogMarketingIntegrations(store),
  normalizeCatalogWatermark(store),
  normalizeCatalogPolicies(store),
];

/** A catalog that the store switches off closes for its buyers, who have its address, and opens for them with the switch. */
export function findSwitchedCatalog(before: StoreRecord, saved: StoreRecord): Partial<StoreRecord> | undefined {
  const [wasOn, catalogEnabled] = [before, saved].map((store) => store.catalogEnabled === true);
  if (!before.catalogPublishedAt || wasOn === catalogEnabled) return undefined;
  return { ...findPublicChange(before, saved), catalogEnabled };
}
