import { marketingHosts, productDomain } from "../settings/deploymentSettings";

/** The pages for a store's buyers, told from the staff's application by their address alone. */
export type PublicRouteKind = "customer-form" | "storefront" | "premium-store" | "catalog";

declare global {
  interface Window {
    /** Set by the public start-up script: its own screen then offers the way out of a failed start. */
    __quorviPublicStartupRouteKind?: PublicRouteKind;
  }
}

/** First parts of an address that belong to Quorvi itself, and so to no store. */
const RESERVED_SEGMENTS = new Set([
  "admin",
  "api",
  "app",
  "assets",
  "beta",
  "catalog",
  "catalogo",
  "cliente",
  "cuenta",
  "downloads",
  "login",
  "p",
  "perfiles",
  "privacidad",
  "tienda",
]);

export function resolvePublicRouteKind({ pathname = "/", hostname = "" }): PublicRouteKind | undefined {
  const path = pathname.split(/[?#]/)[0] ?? "";
  if (/^\/cliente(\/|$)/i.test(path)) return "customer-form";
  if (isStoreSubdomain(hostname)) return "storefront";
  if (/^\/tienda(\/|$)/i.test(path)) return "premium-store";
  return /^\/catalogo?(\/|$)/i.test(path) || isStorePath(path) ? "catalog" : undefined;
}

function isStoreSubdomain(hostname: string): boolean {
  const host = hostname.trim().toLowerCase().split(":")[0] ?? "";
  const ending = `.${productDomain}`;
  if (!host.endsWith(ending) || marketingHosts.includes(host)) return false;
  return /^[a-z\d]([a-z\d-]*[a-z\d])?$/.test(host.slice(0, -ending.length));
}

/** `/la-esquina/cafe`: a store and one of its products. */
function isStorePath(path: string): boolean {
  const segments = path.split("/").filter(Boolean);
  const [store = ""] = segments;
  return segments.length === 2 && !path.includes(".") && !RESERVED_SEGMENTS.has(decode(store).trim().toLowerCase());
}

function decode(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}
