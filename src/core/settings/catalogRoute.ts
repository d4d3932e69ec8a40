import { slugifyStoreName } from "../rules/codes";
import { hostingDomain } from "./deploymentSettings";
import {
  decodePathSegment,
  getStorePagePath,
  isOnlineStorePath,
  parseAddress,
  parseStoreSubdomainHost,
  reencodePathSegment,
  type StoreSubdomain,
  splitPath,
} from "./storeAddresses";

/** What an address says about a store's catalog: whose it is, and what follows the address of its home. */
interface PublicCatalogRoute {
  routeKind:
    | "subdomain"
    | "subdomain-wholesale"
    | "clean-about"
    | "clean-policies"
    | "product"
    | "catalog"
    | "catalogo";
  /** The store as the path names it, or the store's own host name. */
  storeSegment: string;
  /** Where the catalog's home is. */
  basePath: string;
  /** The parts of the path after the catalog's home, decoded. */
  extraSegments: string[];
}

/** Relative addresses count from the page, or outside a page from the hosted site. */
export function resolveAddress(address: string): URL | null {
  return parseAddress(address, globalThis.location?.href ?? `https://${hostingDomain}`);
}

/**
 * Parameters by which a table's printed code opens the menu. They must survive every step that a guest takes in the
 * catalog.
 */
const MENU_PARAMS = ["servicio", "mesa", "acceso"];

export function carryRestaurantMenuParams(targetPath = "/", address = globalThis.location?.href ?? ""): string {
  const target = resolveAddress(targetPath || "/");
  const source = resolveAddress(address);
  if (!target || !source) return targetPath || "/";
  for (const name of MENU_PARAMS) {
    const value = source.searchParams.get(name);
    if (value) target.searchParams.set(name, value);
  }
  return target.pathname + target.search + target.hash;
}

export function parsePublicCatalogRoute(address = globalThis.location?.href ?? ""): PublicCatalogRoute | null {
  const url = resolveAddress(address);
  // On the store's own host too, these paths belong to the online store; any other names something in its catalog.
  if (!url || isOnlineStorePath(url.pathname)) return null;
  const segments = splitPath(url.pathname);
  const store = parseStoreSubdomainHost(url.hostname);
  return store ? readSubdomainRoute(store, segments) : (readStorePageRoute(url.pathname) ?? readCatalogRoute(segments));
}

const isWholesaleWord = (segment: string | undefined) =>
  segment !== undefined && slugifyStoreName(decodePathSegment(segment)) === "mayorista";

function readSubdomainRoute({ publicSlug }: StoreSubdomain, segments: string[]): PublicCatalogRoute {
  const isWholesale = isWholesaleWord(segments[0]);
  return {
    routeKind: isWholesale ? "subdomain-wholesale" : "subdomain",
    storeSegment: publicSlug,
    basePath: isWholesale ? "/mayorista" : "/",
    extraSegments: segments.slice(isWholesale ? 1 : 0).map(decodePathSegment),
  };
}

function readStorePageRoute(path: string): PublicCatalogRoute | undefined {
  const page = getStorePagePath(path);
  const [storeSegment = "", word = ""] = splitPath(path);
  return (
    page && {
      routeKind: page === "product" ? page : `clean-${page}`,
      storeSegment,
      basePath: `/catalogo/${reencodePathSegment(storeSegment)}`,
      extraSegments: [decodePathSegment(word)],
    }
  );
}

function readCatalogRoute(segments: string[]): PublicCatalogRoute | null {
  const [first = "", storeSegment, third] = segments;
  // Small printed codes hold capitals only.
  const routeKind = first.toLowerCase();
  if ((routeKind !== "catalog" && routeKind !== "catalogo") || !storeSegment) return null;
  const baseLength = isWholesaleWord(third) ? 3 : 2;
  return {
    routeKind,
    storeSegment,
    basePath: `/${[routeKind, ...segments.slice(1, baseLength)].map(reencodePathSegment).join("/")}`,
    extraSegments: segments.slice(baseLength).map(decodePathSegment),
  };
}
