/*
 * Writes the title, meta tags, canonical address and structured data of the shown place into the
 * document's head, and draws nothing itself. One effect writes all of them again when the catalog,
 * page or product changes; a second one clears the structured data when the component goes away.
 */
import { useEffect } from "react";
import { normalizeGoogleSiteVerificationToken } from "../../catalog/siteVerificationToken";
import type { StorefrontCatalog } from "../../catalog/snapshot/storefrontCatalog";
import { setCanonicalAddress, setMeta, setStructuredData } from "../../catalog/storefront/headTags";
import { setDocumentTitle } from "../../core/runtime/documentTitle";
import { buildPremiumStorePageMeta, buildPremiumStoreStructuredData, type ShownPlace } from "../searchEngineData";

export interface PremiumStoreHeadTagsProps extends ShownPlace {
  catalog: StorefrontCatalog;
}

/**
 * Writing and clearing must use the same id, or old data would stay behind.
 */
const SCHEMA_ID = "quorvi-premium-store-schema";

/**
 * Keeps the page's head up to date with what is shown, for search engines and for chats in which the address is shared.
 */
export default function PremiumStoreHeadTags({ catalog, page, product }: PremiumStoreHeadTagsProps) {
  // The place is put together inside the effect: as a dependency, a new object would run it on
  // every drawing.
  useEffect(() => writeHead(catalog, { page, product }), [catalog, page, product]);
  // Kept apart from the effect above, whose cleanup would run at each change and not just at the
  // end.
  useEffect(() => () => setStructuredData(SCHEMA_ID, null), []);
  return null;
}

function writeHead(catalog: StorefrontCatalog, place: ShownPlace): void {
  const meta = buildPremiumStorePageMeta(catalog, place);
  const { title, description, ogImage, ogImageAlt } = meta;
  setDocumentTitle(title);
  setMeta("name", {
    description,
    robots: meta.robots,
    "twitter:card": meta.twitterCard,
    "twitter:title": title,
    "twitter:description": description,
    "twitter:image": ogImage,
    "twitter:image:alt": ogImageAlt,
    "theme-color": meta.themeColor,
    "google-site-verification": normalizeGoogleSiteVerificationToken(
      catalog.settings.googleMerchantSiteVerificationToken,
    ),
  });
  // Open Graph tags are recognised by `property` instead of `name`. The image's sizes are empty
  // texts for a product.
  setMeta("property", {
    "og:title": meta.ogTitle,
    "og:description": meta.ogDescription,
    "og:image": ogImage,
    "og:image:secure_url": ogImage,
    "og:image:alt": ogImageAlt,
    "og:image:width": meta.ogImageWidth,
    "og:image:height": meta.ogImageHeight,
    "og:image:type": meta.ogImageType,
    "og:url": meta.ogUrl,
    "og:type": meta.ogType,
    "og:site_name": catalog.storeName || title,
  });
  setCanonicalAddress(meta.canonicalUrl);
  setStructuredData(SCHEMA_ID, buildPremiumStoreStructuredData(catalog, place));
}
