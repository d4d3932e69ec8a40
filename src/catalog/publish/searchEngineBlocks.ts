/*
 * Builds the records that tell search engines whether and under which address they may show a
 * store's catalog or its designed online store. Both builders take the same page data and prefer
 * what the published snapshot says, with the payload as a fallback. Neither page is indexable
 * unless this publication succeeded and the index document is published too.
 */
import { toSafeHttpUrl } from "../../core/rules/safeAddresses";
import { firstText } from "../../core/rules/text";
import { buildPublicCatalogUrl } from "../../core/settings/storeAddresses";
import { isPremiumStorePilotStore } from "../../store-design/pilotStores";
import { getPremiumStoreCanonicalUrl } from "../../store-design/storeLinks";
import { readPremiumStoreProfile } from "../../store-design/storeProfile";
import { getPremiumStoreSummary } from "../../store-design/storeSummary";
import { getStoreCatalogUrl } from "../buyerLinks";
import type { IndexDocStatus } from "./publication";
import type { CatalogPublishPayload } from "./publishPayload";
import type { PublicCatalogPublishResult } from "./publishResult";

/** What decides how search engines may show a catalog, or a designed online store. */
interface IndexedPage {
  payload: CatalogPublishPayload;
  /**
   * Any field may be missing, so the builders read the snapshot optionally and fall back to an
   * empty version.
   */
  publishResult: Partial<PublicCatalogPublishResult>;
  status: IndexDocStatus;
  now: string;
  publicSlug: string;
  /**
   * When this is left out, the short name counts as the store's own.
   */
  isSlugTaken?: boolean;
}

const isNewlyPublished = ({ publishResult, status }: IndexedPage) =>
  publishResult.mode === "published" && status === "published";

const getRobots = (indexable: boolean) => (indexable ? "index,follow" : "noindex,nofollow");

export function buildCatalogSeoIndex(page: IndexedPage) {
  const { payload, publishResult, publicSlug, now, isSlugTaken } = page;
  const { snapshot } = publishResult;
  // A pause counts from either side, so a store that was paused after its snapshot was built isn't
  // indexed.
  const isPaused = payload.catalogPaused || snapshot?.settings.catalogPaused === true;
  const indexable = isNewlyPublished(page) && !isPaused && snapshot?.status !== "blocked";
  // The settings are chosen as a whole: if there is a snapshot, a token that it lacks isn't taken
  // from the payload.
  const { googleMerchantSiteVerificationToken } = snapshot?.settings ?? payload.settings;
  // The short address belongs to another shop, so the full one is used.
  const ownUrl = getStoreCatalogUrl(
    { id: payload.storeId, name: payload.storeName, catalogSlugTaken: true },
    payload.ownerUid,
  );
  // The name is cut to 120 characters before the 11 of " | Catalogo" are added. That makes at most
  // 131, so the final cut at 140 never removes the ending.
  return {
    indexable,
    slug: publicSlug,
    canonicalUrl: isSlugTaken ? ownUrl : buildPublicCatalogUrl("", publicSlug, { preferStoreSubdomain: true }),
    title: firstText(snapshot?.seo.title, `${payload.storeName.slice(0, 120)} | Catalogo`).slice(0, 140),
    description: "Catálogo",
    googleMerchantSiteVerificationToken,
    ogImage: toSafeHttpUrl(firstText(snapshot?.store.logoUrl, payload.storeLogo)).slice(0, 1_500),
    robots: getRobots(indexable),
    snapshotVersion: publishResult.snapshotVersion ?? "",
    updatedAt: now,
  };
}

export function buildPremiumSeoIndex(page: IndexedPage) {
  const { payload, publishResult, publicSlug, now, isSlugTaken } = page;
  const { storeName, storeLogo } = payload;
  const published = publishResult.snapshot?.settings.premiumStoreConfig;
  const premiumStoreConfig = readPremiumStoreProfile(published ?? payload.premiumStoreConfig, { storeName });
  const { enabled, published: isOpen, noindex, mode, slug } = premiumStoreConfig;
  const store = { publicSlug, name: storeName, storeName, storeLogo, premiumStoreConfig };
  // The mode alone isn't enough, because the store must also belong to the pilot.
  const isOffered = ["premium_store_active", "active"].includes(mode) && isPremiumStorePilotStore(store);
  const indexable = isNewlyPublished(page) && enabled && isOpen && !noindex && isOffered;
  // If the short name is taken, the payload's id replaces it in the canonical address. Otherwise
  // that address could lead to the other store.
  return {
    indexable,
    slug: slug || publicSlug,
    canonicalUrl: getPremiumStoreCanonicalUrl(isSlugTaken ? { ...store, publicSlug: payload.id } : store),
    ...getPremiumStoreSummary(store),
    robots: getRobots(indexable),
    mode,
    snapshotVersion: publishResult.snapshotVersion ?? "",
    updatedAt: now,
  };
}
