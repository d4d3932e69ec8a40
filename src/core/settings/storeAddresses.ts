import { slugifyStoreName } from "../rules/codes";
import { slugify, toLowerText, toText } from "../rules/text";
import { hasStoreHosts, productAddress, productDomain } from "./deploymentSettings";

/**
 * The addresses under which buyers find a store:
 *
 *   laesquina.<domain>/            the store's own host
 *   /catalogo/la-esquina           its catalog
 *   /la-esquina/sobre-nosotros     who they are; likewise /la-esquina/politicas
 *   /la-esquina/cafe-500-g         one product
 *
 * They stand in printed codes and other people's messages, so none of them may stop working.
 */
const RESERVED_STORE_SUBDOMAINS: readonly string[] = [
  "admin",
  "api",
  "app",
  "assets",
  "auth",
  "catalog",
  "catalogo",
  "cdn",
  "chat",
  "cliente",
  "docs",
  "downloads",
  "email",
  "ftp",
  "help",
  "mail",
  "meta",
  "mx",
  "ns1",
  "ns2",
  "pagos",
  "payments",
  "static",
  "status",
  "support",
  "soporte",
  "tienda",
  "www",
];

/** First parts of an address that belong to Quorvi itself, and so to no store. */
const RESERVED_STORE_PATH_SEGMENTS: readonly string[] = [
  "admin",
  "api",
  "app",
  "assets",
  "catalog",
  "catalogo",
  "cliente",
  "downloads",
  "p",
  "perfiles",
  "tienda",
];

export const ABOUT_PATH_SEGMENTS: readonly string[] = ["sobre-nosotros", "info", "about", "nosotros", "quienes-somos"];

export const POLICIES_PATH_SEGMENTS: readonly string[] = [
  "politicas",
  "garantia",
  "devoluciones",
  "garantia-y-devoluciones",
];

const COMPOSITE_CATALOG_ID_PATTERN = /^(.+)-[^-_/]+_[^_/]+$/;
const MAX_TOKEN_LENGTH = 90;
const MAX_LABEL_LENGTH = 63;

export function normalizeStoreSlug(name: unknown): string {
  // The name's slug was cut to its length, perhaps right behind a dash.
  return slugifyStoreName(name).replace(/-$/, "");
}

/**
 * The store that has this name already, or one that gives the same address: buyers would find only one of the two. A
 * store that is renamed is none of the others.
 */
export function findStoreWithSameName<Store extends { id: string; name?: string }>(
  stores: readonly Store[],
  name: string,
  renamedId = "",
): Store | null {
  const sameName = toLowerText(name).trim();
  const slug = normalizeStoreSlug(name);
  const isSame = (store: Store) =>
    toLowerText(store.name).trim() === sameName || normalizeStoreSlug(store.name) === slug;
  return stores.find((store) => store.id !== renamedId && isSame(store)) ?? null;
}

/** The part of an address for a product or category; may be empty. */
function slugifyPathToken(text: unknown): string {
  return slugify(text).slice(0, MAX_TOKEN_LENGTH);
}

export function getProductSlug({ name, slug, id }: { name?: unknown; slug?: unknown; id?: unknown }): string {
  return slugifyPathToken(name || slug || id);
}

/** The store's name as part of a host; empty when no store can have it. */
function normalizeStoreSubdomainLabel(name: unknown): string {
  const label = slugify(name);
  return label.length > MAX_LABEL_LENGTH || RESERVED_STORE_SUBDOMAINS.includes(label) ? "" : label;
}

function getStoreSubdomainHost(slug: unknown): string {
  const label = normalizeStoreSubdomainLabel(slug);
  return label && `${label}.${productDomain}`;
}

/**
 * The address of a store's own host. Empty where stores have none, as on most projects, or on a machine that is reached
 * by its IP address.
 */
export function buildStoreSubdomainUrl(slug: unknown, path = "/"): string {
  const host = getStoreSubdomainHost(slug);
  const { protocol, hostname, port } = new URL(productAddress);
  if (!host || !hasStoreHosts || hostname !== productDomain) return "";
  return parseAddress(path.trim() || "/", `${protocol}//${host}${port && `:${port}`}`)?.href ?? "";
}

export interface StoreSubdomain {
  hostname: string;
  publicSlug: string;
  rootDomain: string;
  origin: string;
}

export function parseStoreSubdomainHost(host: string): StoreSubdomain | null {
  const hostname = host.trim().toLowerCase().replace(/\.$/, "");
  const ending = `.${productDomain}`;
  const publicSlug = hostname.endsWith(ending) ? hostname.slice(0, -ending.length) : "";
  if (!publicSlug || normalizeStoreSubdomainLabel(publicSlug) !== publicSlug) return null;
  return { hostname, publicSlug, rootDomain: productDomain, origin: `https://${hostname}` };
}

/** `la-esquina-<owner>_<store>`, as older links have it. */
export function isCompositeCatalogId(id: unknown): boolean {
  return COMPOSITE_CATALOG_ID_PATTERN.test(toText(id).trim());
}

export function getCatalogIdSlug(id: unknown): string {
  const text = toText(id).trim();
  return normalizeStoreSlug(COMPOSITE_CATALOG_ID_PATTERN.exec(text)?.[1] ?? text);
}

/**
 * Returns the end of a catalog's id, which names the owner and the store. It lasts, while the beginning is what the store
 * is called.
 */
export const getLastingCatalogId = (id: string): string => /[^-_/]+_[^_/]+$/.exec(id)?.[0] ?? id;

/** Text that is no valid code stays as it is: buyers mistype addresses. */
export function decodePathSegment(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}

export function reencodePathSegment(segment: string): string {
  return encodeURIComponent(decodePathSegment(segment));
}

export function splitPath(address: string): string[] {
  return (address.split(/[?#]/)[0] ?? "").split("/").filter(Boolean);
}

type StorePagePath = "about" | "policies" | "product";

/** What a path of the form `/<store>/<word>` shows, if it is one. */
export function getStorePagePath(path: string): StorePagePath | undefined {
  const segments = splitPath(path);
  const [store = "", word = ""] = segments;
  if (segments.length !== 2 || store.includes(".") || word.includes(".")) return undefined;
  const token = slugifyPathToken(decodePathSegment(word));
  if (!token || RESERVED_STORE_PATH_SEGMENTS.includes(normalizeStoreSlug(decodePathSegment(store)))) return undefined;
  if (ABOUT_PATH_SEGMENTS.includes(token)) return "about";
  return POLICIES_PATH_SEGMENTS.includes(token) ? "policies" : "product";
}

export const isCatalogAboutPath = (path: string) => getStorePagePath(path) === "about";
export const isCatalogProductPath = (path: string) => getStorePagePath(path) === "product";

/** `/tienda/la-esquina/nosotros`: a page of a designed online store. */
export const isOnlineStorePath = (path: string): boolean => splitPath(path)[0]?.toLowerCase() === "tienda";

export function isWholesaleCatalogPath(path: string): boolean {
  const [first = "", , third = ""] = splitPath(path).map((segment) => slugifyPathToken(decodePathSegment(segment)));
  return (first === "catalog" || first === "catalogo") && third === "mayorista";
}

export const getCatalogPath = (slug: unknown) => `/catalogo/${normalizeStoreSlug(slug)}`;
const getWholesaleCatalogPath = (slug: unknown) => `${getCatalogPath(slug)}/mayorista`;
export const getCatalogAboutPath = (slug: unknown) => `/${normalizeStoreSlug(slug)}/sobre-nosotros`;
const getCatalogPoliciesPath = (slug: unknown) => `/${normalizeStoreSlug(slug)}/politicas`;

interface ProductAddress {
  productSlug?: unknown;
}

export function getCatalogProductPath(slug: unknown, { productSlug }: ProductAddress = {}): string {
  const token = slugifyPathToken(productSlug);
  return token ? `/${normalizeStoreSlug(slug)}/${token}` : getCatalogPath(slug);
}

/**
 * Whole addresses, for links that leave the page. The origin can be left out: then the store comes first, and the
 * address is the product's own. So it is for a page on this machine or inside the Android shell, whose address nobody
 * else can open.
 */
type AddressBuilder = (originOrSlug: string, slug?: string) => string;

export const buildCatalogPathUrl: AddressBuilder = (origin, slug) => buildOnOrigin(origin, slug, getCatalogPath);
export const buildWholesaleCatalogUrl: AddressBuilder = (origin, slug) =>
  buildOnOrigin(origin, slug, getWholesaleCatalogPath);
export const buildCatalogAboutUrl: AddressBuilder = (origin, slug) => buildOnOrigin(origin, slug, getCatalogAboutPath);
export const buildCatalogPoliciesUrl: AddressBuilder = (origin, slug) =>
  buildOnOrigin(origin, slug, getCatalogPoliciesPath);

function buildCatalogProductPathUrl(originOrSlug: string, slug = "", product: ProductAddress = {}): string {
  return buildOnOrigin(originOrSlug, slug, (store) => getCatalogProductPath(store, product));
}

export function buildPublicCatalogUrl(originOrSlug: string, slug = "", { preferStoreSubdomain = false } = {}): string {
  return (preferStoreSubdomain && buildStoreSubdomainUrl(slug)) || buildCatalogPathUrl(originOrSlug, slug);
}

export function buildPublicProductUrl(
  originOrSlug: string,
  slug = "",
  { productSlug, preferStoreSubdomain = false }: ProductAddress & { preferStoreSubdomain?: boolean } = {},
): string {
  const token = slugifyPathToken(productSlug);
  const ownAddress = preferStoreSubdomain && token && buildStoreSubdomainUrl(slug, `/producto/${token}`);
  return ownAddress || buildCatalogProductPathUrl(originOrSlug, slug, { productSlug });
}

function buildOnOrigin(originOrSlug: string, slug = "", getPath: (slug: string) => string): string {
  const isStoreFirst = !slug && originOrSlug !== "" && !isOriginLikeText(originOrSlug);
  const path = getPath(isStoreFirst ? originOrSlug : slug);
  const hasOwnOrigin = !isStoreFirst && originOrSlug !== "" && !isLocalDevelopmentUrl(originOrSlug);
  const base = (hasOwnOrigin && parseAddress(originOrSlug, "https://x")) || productAddress;
  return new URL(path, base).href;
}

function isOriginLikeText(text: string): boolean {
  return /^([a-z][a-z\d+.-]*:)?\/\//i.test(text.trim());
}

function isLocalDevelopmentUrl(text: string): boolean {
  const url = parseAddress(text, "https://x");
  if (!url) return false;
  const isShellScheme = ["file:", "capacitor:", "ionic:"].includes(url.protocol);
  return isShellScheme || /^(localhost|127\.0\.0\.1|\[::1\]|192\.168\..*|10\..*)$/.test(url.hostname);
}

/**
 * Checks first where the browser can: on a cheap phone, catching an error costs a tenth of a second, to record where it
 * happened.
 */
export function parseAddress(address: string, base?: string): URL | null {
  if (URL.canParse?.(address, base) === false) return null;
  try {
    return new URL(address, base);
  } catch {
    return null;
  }
}
