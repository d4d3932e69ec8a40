import type { StoreRecord } from "../core/rules/accountRecords";
import { buildPublicCatalogId } from "../core/rules/codes";
import { buildCustomerFormUrl } from "../core/rules/customerFormUrl";
import { productAddress } from "../core/settings/deploymentSettings";
import {
  buildCatalogAboutUrl,
  buildCatalogPathUrl,
  buildCatalogPoliciesUrl,
  buildPublicCatalogUrl,
  buildPublicProductUrl,
  buildStoreSubdomainUrl,
  buildWholesaleCatalogUrl,
  getCatalogAboutPath,
  getCatalogProductPath,
  isCatalogAboutPath,
  isCatalogProductPath,
  normalizeStoreSlug,
} from "../core/settings/storeAddresses";
import { buildPremiumStoreUrl, getPremiumStoreSlug } from "../store-design/storeLinks";

/**
 * The addresses that a store gives to its buyers. Two accounts can each have a "Tienda Sol", and only one of them gets the
 * short address; `catalogSlugTaken` marks the other one, whose links name its catalog in full:
 *
 *   https://tienda-sol.<domain>/
 *   https://<domain>/catalogo/tienda-sol-<owner>_<store>
 */
export function getStoreCatalogUrl(store: StoreRecord, ownerUid: string): string {
  if (store.catalogSlugTaken === true) return buildWholeIdUrl("catalogo", store, ownerUid);
  return buildPublicCatalogUrl("", getStoreSlug(store), { preferStoreSubdomain: true });
}

/** The token is what the catalog knows the product by. */
export function getStoreProductUrl(
  store: StoreRecord,
  ownerUid: string,
  token: string,
  { preferStoreSubdomain = true } = {},
): string {
  const slug = getStoreSlug(store);
  const isTaken = store.catalogSlugTaken === true;
  const product = { productSlug: token };
  const hasOwnHost = preferStoreSubdomain && getStoreSubdomainUrl(store) !== "";
  // Of a store called "Tienda", or a product called "Garantía", the short path is another page's.
  if (!isTaken && (hasOwnHost || isCatalogProductPath(getCatalogProductPath(slug, product)))) {
    return buildPublicProductUrl("", slug, { ...product, preferStoreSubdomain });
  }
  const catalog = isTaken ? buildWholeIdUrl("catalogo", store, ownerUid) : buildCatalogPathUrl("", slug);
  return `${catalog}/producto/${encodeURIComponent(token)}`;
}

/** Where its designed online store is, for one that has it. */
export function getOnlineStoreUrl(store: StoreRecord, ownerUid: string): string {
  if (store.catalogSlugTaken === true) return buildWholeIdUrl("tienda", store, ownerUid);
  return buildPremiumStoreUrl(getPremiumStoreSlug({ ...store }));
}

/** The short address that is the store's alone; empty where its name makes none, or belongs to another store. */
export function getStoreSubdomainUrl(store: StoreRecord): string {
  return store.catalogSlugTaken === true ? "" : buildStoreSubdomainUrl(getStoreSlug(store));
}

/** Where buyers read who the store is. */
export function getStoreAboutUrl(store: StoreRecord, ownerUid: string): string {
  if (store.catalogSlugTaken === true) return `${buildWholeIdUrl("catalogo", store, ownerUid)}/sobre-nosotros`;
  const slug = normalizeStoreSlug(store.name || store.id);
  return hasPagePaths(slug) ? buildCatalogAboutUrl("", slug) : `${buildCatalogPathUrl("", slug)}/sobre-nosotros`;
}

/** Where they read what it promises. */
export function getStorePoliciesUrl(store: StoreRecord, ownerUid: string): string {
  if (store.catalogSlugTaken === true) return `${buildWholeIdUrl("catalogo", store, ownerUid)}/politicas`;
  const slug = getStoreSlug(store);
  const short = buildStoreSubdomainUrl(slug, "/politicas");
  if (short) return short;
  return hasPagePaths(slug) ? buildCatalogPoliciesUrl("", slug) : `${buildCatalogPathUrl("", slug)}/politicas`;
}

/** Where those who buy to sell find their prices. */
export function getStoreWholesaleUrl(store: StoreRecord, ownerUid: string): string {
  if (store.catalogSlugTaken === true) return `${buildWholeIdUrl("catalogo", store, ownerUid)}/mayorista`;
  return buildWholesaleCatalogUrl("", normalizeStoreSlug(store.name || store.id));
}

/** Where customers write down their data for the store. */
export function getStoreFormUrl(store: StoreRecord, ownerUid: string): string {
  if (store.catalogSlugTaken === true) return buildWholeIdUrl("cliente", store, ownerUid);
  return buildCustomerFormUrl(store.publicSlug || store.name);
}

/** Those of a store called "Tienda" would be Quorvi's own. */
const hasPagePaths = (slug: string) => isCatalogAboutPath(getCatalogAboutPath(slug));

const getStoreSlug = ({ publicSlug, name, id }: StoreRecord) => normalizeStoreSlug(publicSlug || name || id);

function buildWholeIdUrl(page: "catalogo" | "cliente" | "tienda", { id, name }: StoreRecord, ownerUid: string): string {
  return new URL(`/${page}/${encodeURIComponent(buildPublicCatalogId(ownerUid, id, name))}`, productAddress).href;
}
