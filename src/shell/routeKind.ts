import { getStorePagePath, parseStoreSubdomainHost } from "../core/settings/storeAddresses";

/** Which page for buyers an address names; empty for the staff's application. */
export type AppRouteKind = "customer-form" | "catalog" | "premium-store" | "";

export function resolveAppRouteKind({ pathname, hostname }: Pick<Location, "pathname" | "hostname">): AppRouteKind {
  if (pathname.startsWith("/cliente/")) return "customer-form";
  if (parseStoreSubdomainHost(hostname)) return "catalog";
  if (pathname.startsWith("/tienda/")) return "premium-store";
  return /^\/catalogo?\//.test(pathname) || getStorePagePath(pathname) ? "catalog" : "";
}
