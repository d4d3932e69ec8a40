/*
 * Turns a catalog and the place shown in it into the texts, image, address and robots rule for the
 * page's head, and into a schema.org graph of the store and its goods. Both results come from the
 * same helpers: `describePlace` picks the words and `getPlaceUrl` the address, and the graph
 * reuses the page's meta. In each of them a product comes before a page, and a page before the
 * store itself. Nothing is written to the document here, but addresses also depend on the location
 * that is open.
 */
import { getCatalogIdFromLocation } from "../catalog/catalogIdFromLocation";
import { indexCatalogProducts } from "../catalog/catalogTokens";
import type { StorefrontCatalog, StorefrontItem } from "../catalog/snapshot/storefrontCatalog";
import { buildProductSchema } from "../catalog/storefront/structuredData";
import { toFields } from "../core/rules/cloudValues";
import { toPlainTextExcerpt } from "../core/rules/richText/plainTextExcerpt";
import { getStoreThumbnailUrl } from "../core/rules/storeLogo";
import { firstText, sanitizePlainText } from "../core/rules/text";
import { rememberPerRecord } from "../core/runtime/rememberPerRecord";
import { isCompositeCatalogId } from "../core/settings/storeAddresses";
import { getProductThumbnailUrl } from "../goods/model/productImages";
import { isPublicProduct } from "../goods/model/publicProduct";
import type { PremiumBuilderPage } from "../store-design/builderPage";
import {
  buildPremiumStoreProductUrl,
  getPremiumStoreCanonicalUrl,
  getPremiumStoreProfile,
  isPremiumStoreLive,
  listPremiumStoreSocialLinks,
} from "../store-design/storeLinks";
import { getPremiumPageSegment } from "../store-design/storeRoute";
import { getPremiumStoreSummary } from "../store-design/storeSummary";

/** What is described to search engines, chats and social networks: the store, or one of its pages or products. */
export interface ShownPlace {
  /**
   * Has no effect when a product is given too.
   */
  page?: PremiumBuilderPage | null;
  product?: StorefrontItem | null;
}

export type PremiumStorePageMeta = ReturnType<typeof buildPremiumStorePageMeta>;

/**
 * Without a place the store itself is described. The canonical address is also the one given to
 * social networks, so shared links and search results lead to the same page.
 */
export function buildPremiumStorePageMeta(catalog: StorefrontCatalog, { page, product }: ShownPlace = {}) {
  const record = toFields(catalog);
  const { seo, brand, domain } = getPremiumStoreProfile(record);
  const storeName = getStoreName(catalog, "Tienda", 80);
  // Used only for the image's alternative text, which falls back to the store's name when this is
  // empty. The title is worked out separately in `describePlace`.
  const productName = sanitizePlainText(product?.name, 140);
  const texts = describePlace(catalog, { page, product }, storeName);
  const storeLogo = getStoreThumbnailUrl(record);
  const canonicalUrl = getPlaceUrl(catalog, { page, product });
  // Decides both `robots` and `shouldIndex`, so the two can't disagree.
  const shouldIndex = isPremiumStoreLive(record);
  return {
    ...texts,
    keywords: seo.keywords,
    ogTitle: texts.title,
    ogDescription: texts.description,
    ogUrl: canonicalUrl,
    canonicalUrl,
    ogType: product ? "product" : "website",
    ogImage: product ? getProductThumbnailUrl(product, storeLogo) : storeLogo,
    ogImageAlt: productName || storeName,
    /** The size of the store's small logo. It is left out for products, whose photos can have any size. */
    ogImageWidth: product ? "" : "192",
    ogImageHeight: product ? "" : "192",
    ogImageType: product ? "" : "image/png",
    storeLogo,
    robots: shouldIndex ? "index,follow,max-image-preview:large" : "noindex,nofollow",
    twitterCard: product ? "summary_large_image" : "summary",
    themeColor: brand.primaryColor,
    shouldIndex,
    domain,
  };
}

function getStoreName(catalog: StorefrontCatalog, fallback: string, maxLength: number): string {
  // The brand's name from the store's design is preferred to the catalog's. Callers bring their
  // own last resort and length: 80 characters for the page's meta, 90 for the structured data.
  const { brand } = getPremiumStoreProfile(toFields(catalog));
  return sanitizePlainText(firstText(brand.name, catalog.storeName, fallback), maxLength);
}

function describePlace(catalog: StorefrontCatalog, { page, product }: ShownPlace, storeName: string) {
  const summary = getPremiumStoreSummary(toFields(catalog));
  if (product) {
    // A name of which nothing is left after cleaning gives way to the store's title, which then
    // also appears in the sentence below.
    const title = sanitizePlainText(product.name, 140) || summary.title;
    return { title, description: toPlainTextExcerpt(product.description, 220) || `Compra ${title} en ${storeName}.` };
  }
  // Each text falls back by itself: a page with its own title but no description keeps the title
  // and takes the store's description. Without a page both come from the store.
  return {
    title: sanitizePlainText(page?.seo.title, 140) || summary.title,
    description: sanitizePlainText(page?.seo.description, 220) || summary.description,
  };
}

/**
 * Returns the store's address. Two stores can have the same name and only one has the short address, so a page that was
 * opened by the catalog's full id keeps that id.
 */
function getOnlineStoreAddress(catalog: StorefrontCatalog): string {
  // Read from the open location, so the same catalog can give two addresses: one under its short
  // name and one under its full id.
  const id = getCatalogIdFromLocation();
  // The id takes the place of the short name in a copy; the catalog itself stays as it is.
  return getPremiumStoreCanonicalUrl(isCompositeCatalogId(id) ? { ...catalog, publicSlug: id } : toFields(catalog));
}

function getPlaceUrl(catalog: StorefrontCatalog, { page, product }: ShownPlace): string {
  const storeUrl = getOnlineStoreAddress(catalog);
  if (product) return getPremiumProductUrl(catalog, product);
  // The first page has no address of its own. Giving it one would make the same content known
  // under two.
  if (!page || page.type === "home") return storeUrl;
  const address = new URL(storeUrl);
  // Slashes at the end are removed before joining, so "/tienda/la-esquina/" and "nosotros" give
  // "/tienda/la-esquina/nosotros" without a double slash. Only the path is replaced; the rest of
  // the store's address is kept.
  address.pathname = `${address.pathname.replace(/\/+$/, "")}/${getPremiumPageSegment(page)}`;
  return address.href;
}

/**
 * Built from the whole list, since one product alone can't tell whether its name is unique.
 * Describing eight products asks for the index eight times with the same array.
 */
const getProductIndex = rememberPerRecord((items: readonly StorefrontItem[]) => indexCatalogProducts(items));

/**
 * Returns the product's address by a unique token: two products can have the same name, and somebody who follows the
 * link to one must not buy the other.
 */
function getPremiumProductUrl(catalog: StorefrontCatalog, product: StorefrontItem): string {
  const token = getProductIndex(catalog.items).getToken(product);
  return buildPremiumStoreProductUrl(getOnlineStoreAddress(catalog), token);
}

/**
 * Limits the size of the graph. Of eleven public products the first eight are described, in the
 * catalog's order.
 */
const MAX_DESCRIBED_PRODUCTS = 8;

/** Returns the same data in the vocabulary of schema.org, or null when the store has turned this off. */
export function buildPremiumStoreStructuredData(catalog: StorefrontCatalog, place: ShownPlace = {}): object | null {
  const profile = getPremiumStoreProfile(toFields(catalog));
  // Null instead of an empty graph: the head tags hand it on, and they use the same value to clear
  // their data when they go away.
  if (!profile.seo.structuredDataEnabled) return null;
  const { canonicalUrl: url, description, ogImage } = buildPremiumStorePageMeta(catalog, place);
  const name = getStoreName(catalog, "Tienda Quorvi", 90);
  const links = listPremiumStoreSocialLinks(profile).map((link) => link.url);
  // Empty values are turned into undefined, because JSON leaves such keys out, whereas an empty
  // text or list would be written.
  const store = {
    "@type": "Store",
    "@id": `${url}#store`,
    name,
    url,
    description,
    logo: profile.brand.logoUrl || undefined,
    image: ogImage || undefined,
    sameAs: links.length > 0 ? links : undefined,
  };
  // Filtering comes before the limit, so hidden products don't use up places. An opened product
  // passes the same filter and may leave the list empty. When the owner has turned off product
  // data the limit is 0, which leaves the store and its business in the graph.
  const products = (place.product ? [place.product] : catalog.items)
    .filter(isPublicProduct)
    .slice(0, profile.seo.productStructuredDataEnabled ? MAX_DESCRIBED_PRODUCTS : 0);
  return {
    "@context": "https://schema.org",
    "@graph": [
      store,
      ...(profile.seo.localBusinessEnabled ? describeBusiness(profile.location, { name, url }) : []),
      ...products.map((product) => describeProduct(catalog, product, name)),
    ],
  };
}

/**
 * Returns a list with one entry or none, so that the caller can spread it into the graph without a
 * check.
 */
function describeBusiness(
  { enabled, city, serviceArea, addressPublic, hours }: ReturnType<typeof getPremiumStoreProfile>["location"],
  { name, url }: { name: string; url: string },
): object[] {
  // The area that the store serves is more telling than its city, which only stands in for it.
  const areaServed = serviceArea || city || undefined;
  // Being enabled isn't enough: a store that has filled in only its opening hours gives no entry.
  // A city alone is enough, and is then told as the area served, without a postal address.
  if (!enabled || !(areaServed || addressPublic)) return [];
  const address = { "@type": "PostalAddress", streetAddress: addressPublic, addressLocality: city || undefined };
  return [
    {
      "@type": "LocalBusiness",
      "@id": `${url}#local-business`,
      name,
      url,
      areaServed,
      address: addressPublic ? address : undefined,
      openingHours: hours || undefined,
    },
  ];
}

/**
 * The address carries the same token as the canonical address of the product's own page, so both
 * name one product.
 */
function describeProduct(catalog: StorefrontCatalog, product: StorefrontItem, storeName: string): object {
  const address = getPremiumProductUrl(catalog, product);
  const description = toPlainTextExcerpt(product.description, 220);
  const schema = buildProductSchema({ catalog, storeName, description, address }, product);
  // Placed after the spread so that it replaces the description in `schema`. An empty one is left
  // out; unlike the page's meta, no sentence is made up for it.
  return { ...schema, description: description || undefined };
}
