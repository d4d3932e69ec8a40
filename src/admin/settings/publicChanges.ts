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
 * Publishes a store's catalog with the changes in `patch`, and saves them with it. Rejects with a text for the person
 * when that failed. Then nothing is saved and buyers still see the old catalog. `reason` tells why there was nothing to
 * publish.
 */
export type RepublishCatalog = (
  storeId: string,
  patch: Partial<StoreRecord>,
  onProgress?: (event: PublishProgressEvent) => void,
) => Promise<{ published?: boolean; reason?: string }>;

/**
 * Returns the name in the address of the store's catalog. Older records don't have it, so it is derived from the
 * store's name.
 */
export const getPublicAddress = ({ publicSlug, name }: StoreRecord) => normalizeStoreSlug(publicSlug || name);

/** Returns the new address that results from a name, or an empty text when the address stays the same. */
export function findNewAddress(store: StoreRecord, name: unknown): string {
  const address = normalizeStoreSlug(name);
  return address === getPublicAddress(store) ? "" : address;
}

/**
 * Returns what the next publication has to change, if saved settings have to be published at once. Returns undefined
 * when they don't.
 */
export function findPublicChange(before: StoreRecord, saved: StoreRecord): Partial<StoreRecord> | undefined {
  if (!hasPublicCatalog(saved)) return undefined;
  const publicSlug = findNewAddress(before, saved.name);
  if (publicSlug) return { publicSlug };
  return hasSameContent(readPublicSurface(before), readPublicSurface(saved)) ? undefined : {};
}

/**
 * Returns the settings that have to be published at once when they change. They concern search engines, advertising
 * networks and buyers, whose messages mustn't go to a number that the store no longer uses. All other settings can wait
 * for the next publication.
 */
const readPublicSurface = (store: StoreRecord) => [
  findOrderingGap(store) ?? "",
  getStoreCatalogContacts(store).map(({ phone }) => phone),
  normalizeGoogleSiteVerificationToken(store.googleMerchantSiteVerificationToken),
  normalizeCatalogMarketingIntegrations(store),
  normalizeCatalogWatermark(store),
  normalizeCatalogPolicies(store),
];

/**
 * Returns the changes for a catalog that was switched on or off. Buyers who have its address must find it open or
 * closed at once.
 */
export function findSwitchedCatalog(before: StoreRecord, saved: StoreRecord): Partial<StoreRecord> | undefined {
  const [wasOn, catalogEnabled] = [before, saved].map((store) => store.catalogEnabled === true);
  if (!before.catalogPublishedAt || wasOn === catalogEnabled) return undefined;
  return { ...findPublicChange(before, saved), catalogEnabled };
}
