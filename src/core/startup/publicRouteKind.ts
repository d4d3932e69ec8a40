import { decodePathSegment, getStorePagePath, parseStoreSubdomainHost, splitPath } from "../settings/storeAddresses";

/** The pages for a store's buyers, told from the staff's application by their address alone. */
export type PublicRouteKind = "customer-form" | "storefront" | "premium-store" | "catalog";

declare global {
  interface Window {
    /** Set by the public start-up script: its own screen then offers the way out of a failed start. */
    __quorviPublicStartupRouteKind?: PublicRouteKind;
  }
}

/** Quorvi's own pages. */
const OWN_PAGES = ["beta", "cuenta", "login", "privacidad"];

export function resolvePublicRouteKind({ pathname = "/", hostname = "" }): PublicRouteKind | undefined {
  const path = pathname.split(/[?#]/)[0] ?? "";
  if (/^\/cliente(\/|$)/i.test(path)) return "customer-form";
  if (parseStoreSubdomainHost(hostname.split(":")[0] ?? "")) return "storefront";
  if (/^\/tienda(\/|$)/i.test(path)) return "premium-store";
  return /^\/catalogo?(\/|$)/i.test(path) || isStorePath(path) ? "catalog" : undefined;
}

/** `/la-esquina/cafe`: a store and one of its products. */
function isStorePath(path: string): boolean {
  const store = decodePathSegment(splitPath(path)[0] ?? "");
  return getStorePagePath(path) !== undefined && !OWN_PAGES.includes(store.trim().toLowerCase());
}
