import { getStorePagePath, parseStoreSubdomainHost } from "../core/settings/storeAddresses";

/** Which page for buyers an address names; empty for the staff's application. */
type AppRouteKind = "customer-form" | "catalog" | "premium-store" | "";

export function resolveAppRouteKind({ pathname, hostname }: Pick<Location, "pathname" | "hostname">): AppRouteKind {
  if (/^\/cliente\//i.test(pathname)) return "customer-form";
  if (parseStoreSubdomainHost(hostname)) return "catalog";
  if (/^\/tienda\//i.test(pathname)) return "premium-store";
  return /^\/catalogo?\//i.test(pathname) || getStorePagePath(pathname) ? "catalog" : "";
}
