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
 * The addresses that a store gives to its buyers. Two accounts can each have a "Tienda Sol", but only one of them gets the
 * short address. The other one is marked with `catalogSlugTaken`, and its links contain the full id of its catalog:
 *
 *   https://tienda-sol.<domain>/
 *   https://<domain>/catalogo/tienda-sol-<owner>_<store>
 */
export function getStoreCatalogUrl(store: StoreRecord, ownerUid: string): string {
  if (store.catalogSlugTaken === true) return buildWholeIdUrl("catalogo", store, ownerUid);
  return buildPublicCatalogUrl("", getStoreSlug(store), { preferStoreSubdomain: true });
}

/**
 * Returns the store as its owner's pages have to pass it to the other functions here. Before its first publication its short
 * address can lead to a stranger's store of the same name. Its full id is surely its own, and goes on working.
 */
export function withOwnLinks(store: StoreRecord): StoreRecord {
  return store.catalogPublishedAt ? store : { ...store, catalogSlugTaken: true };
}

/** Returns the address of a product. The token is the product's name in the catalog's addresses. */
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
  // For a store called "Tienda" or a product called "Garantía", the short path belongs to another page.
  if (!isTaken && (hasOwnHost || isCatalogProductPath(getCatalogProductPath(slug, product)))) {
    return buildPublicProductUrl("", slug, { ...product, preferStoreSubdomain });
  }
  const catalog = isTaken ? buildWholeIdUrl("catalogo", store, ownerUid) : buildCatalogPathUrl("", slug);
  return `${catalog}/producto/${encodeURIComponent(token)}`;
}

/** Returns the address of the designed online store, for a store that has one. */
export function getOnlineStoreUrl(store: StoreRecord, ownerUid: string): string {
  if (store.catalogSlugTaken === true) return buildWholeIdUrl("tienda", store, ownerUid);
  return buildPremiumStoreUrl(getPremiumStoreSlug({ ...store }));
}

/**
 * Returns the address on the store's own host. Empty if its name can't be a host's name, or belongs to another store.
 */
export function getStoreSubdomainUrl(store: StoreRecord): string {
  return store.catalogSlugTaken === true ? "" : buildStoreSubdomainUrl(getStoreSlug(store));
}

/** Returns the address of the page about the store. */
export function getStoreAboutUrl(store: StoreRecord, ownerUid: string): string {
  if (store.catalogSlugTaken === true) return `${buildWholeIdUrl("catalogo", store, ownerUid)}/sobre-nosotros`;
  const slug = normalizeStoreSlug(store.name || store.id);
  return hasPagePaths(slug) ? buildCatalogAboutUrl("", slug) : `${buildCatalogPathUrl("", slug)}/sobre-nosotros`;
}

/** Returns the address of the store's policies. */
export function getStorePoliciesUrl(store: StoreRecord, ownerUid: string): string {
  if (store.catalogSlugTaken === true) return `${buildWholeIdUrl("catalogo", store, ownerUid)}/politicas`;
  const slug = getStoreSlug(store);
  const short = buildStoreSubdomainUrl(slug, "/politicas");
  if (short) return short;
  return hasPagePaths(slug) ? buildCatalogPoliciesUrl("", slug) : `${buildCatalogPathUrl("", slug)}/politicas`;
}

/** Returns the address of the wholesale catalog. */
export function getStoreWholesaleUrl(store: StoreRecord, ownerUid: string): string {
  if (store.catalogSlugTaken === true) return `${buildWholeIdUrl("catalogo", store, ownerUid)}/mayorista`;
  return buildWholesaleCatalogUrl("", normalizeStoreSlug(store.name || store.id));
}

/** Returns the address of the form in which customers enter their own data. */
export function getStoreFormUrl(store: StoreRecord, ownerUid: string): string {
  if (store.catalogSlugTaken === true) return buildWholeIdUrl("cliente", store, ownerUid);
  return buildCustomerFormUrl(store.publicSlug || store.name);
}

/** Returns false for a store called "Tienda", because such short addresses belong to Quorvi itself. */
const hasPagePaths = (slug: string) => isCatalogAboutPath(getCatalogAboutPath(slug));

const getStoreSlug = ({ publicSlug, name, id }: StoreRecord) => normalizeStoreSlug(publicSlug || name || id);

function buildWholeIdUrl(page: "catalogo" | "cliente" | "tienda", { id, name }: StoreRecord, ownerUid: string): string {
  return new URL(`/${page}/${encodeURIComponent(buildPublicCatalogId(ownerUid, id, name))}`, productAddress).href;
}
