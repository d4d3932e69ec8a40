import { slugify, toText } from "../core/rules/text";
import { decodePathSegment, isCompositeCatalogId, splitPath } from "../core/settings/storeAddresses";
import type { PremiumBuilder } from "./builderDocument";
import type { PremiumBuilderPage } from "./builderPage";
import { getPremiumBuilderPage, listPremiumPublicPages } from "./documentPages";
import { cutPremiumSlug } from "./documentText";

/** The store and the page that an address names, such as `/tienda/la-esquina/nosotros`. */
export interface PremiumStoreRoute {
  isPremiumStoreRoute: boolean;
  storeSlug: string;
  /** Empty for the first page. */
  pageSlug: string;
  basePath: string;
  extraSegments: string[];
}

/** Returns an empty text for a segment without letters and digits. */
export function normalizePremiumRouteSegment(segment: unknown): string {
  return cutPremiumSlug(slugify(decodePathSegment(toText(segment))));
}

export function parsePremiumStoreRoute(path: string): PremiumStoreRoute {
  const [first, store = "", page, ...rest] = splitPath(path);
  if (first !== "tienda") {
    return { isPremiumStoreRoute: false, storeSlug: "", pageSlug: "", basePath: "", extraSegments: [] };
  }
  const storeSlug = readStoreSegment(store);
  return {
    isPremiumStoreRoute: true,
    storeSlug,
    pageSlug: normalizePremiumRouteSegment(page),
    basePath: storeSlug ? `/tienda/${storeSlug}` : "/tienda",
    extraSegments: rest.map(normalizePremiumRouteSegment).filter(Boolean),
  };
}

/** Of two stores with the same name, the second has its full id in the address, which must stay exactly as it is. */
function readStoreSegment(segment: string): string {
  const decoded = decodePathSegment(segment);
  return isCompositeCatalogId(decoded) ? encodeURIComponent(decoded) : normalizePremiumRouteSegment(segment);
}

/** Returns the page's own segment in the address. */
export const getPremiumPageSegment = ({ slug, id }: Pick<PremiumBuilderPage, "id" | "slug">): string =>
  normalizePremiumRouteSegment(slug || id);

interface PremiumPageResolution {
  ok: boolean;
  status: "home" | "matched" | "not_found_fallback_home";
  requestedSlug: string;
  page: PremiumBuilderPage;
  pageId: string;
  notFound: boolean;
}

/** Finds the page for an address. If it doesn't exist or is hidden, the first page is returned. */
export function resolvePremiumStorePage(document: PremiumBuilder, pageSlug: unknown): PremiumPageResolution {
  const pages = listPremiumPublicPages(document);
  const requestedSlug = normalizePremiumRouteSegment(pageSlug);
  const home = pages.find(({ type }) => type === "home") ?? getPremiumBuilderPage(document, "home");
  const found = pages.find((page) => page.type !== "home" && getPremiumPageSegment(page) === requestedSlug);
  const page = (requestedSlug && found) || home;
  const notFound = requestedSlug !== "" && !found;
  const status = requestedSlug ? (found ? "matched" : "not_found_fallback_home") : "home";
  return { ok: !notFound, status, requestedSlug, page, pageId: page.id, notFound };
}
