import type { DistributionPolicy } from "../native/distributionPolicy";
import { asksForApplication } from "../settings/applicationQuery";
import { marketingHosts, productDomain } from "../settings/deploymentSettings";

/** Three public pages open without the application; everything else is the application. */
type EntryRoute = "privacy" | "landing" | "beta" | "app";

interface EntryAddress {
  pathname?: string;
  search?: string;
  hostname?: string;
  distribution?: DistributionPolicy["distribution"];
  /** Opened from the home screen, where nobody looks for the marketing page. */
  standalone?: boolean;
}

export function resolveEntryRoute({
  pathname = "/",
  search = "",
  hostname = "",
  distribution = "web",
  standalone = false,
}: EntryAddress): EntryRoute {
  const path = removeTrailingSlashes(pathname.trim()).toLowerCase();
  if (path === "/beta") return "beta";
  if (path === "/privacidad") return "privacy";
  const isHomePage = path === "/" && !asksForApplication(search) && distribution === "web" && !standalone;
  return isHomePage && !isStoreHost(hostname) ? "landing" : "app";
}

/** The path to which a recovery of the present page returns. */
export function getRecoveryPath(): string {
  return toRecoveryPath(globalThis.window?.location.pathname ?? "");
}

/** Pages that need no state return to themselves, anything else to the start. */
export function toRecoveryPath(pathname: string): string {
  const path = removeTrailingSlashes(pathname);
  return ["/login", "/privacidad", "/beta"].includes(path) ? path : "/";
}

export function isStandalone(): boolean {
  const isHomeScreenApp = "standalone" in navigator && navigator.standalone === true;
  return isHomeScreenApp || window.matchMedia("(display-mode: standalone)").matches;
}

function isStoreHost(hostname: string): boolean {
  const host = hostname.trim().toLowerCase().split(":")[0] ?? "";
  return host.endsWith(`.${productDomain}`) && !marketingHosts.includes(host);
}

function removeTrailingSlashes(path: string): string {
  return path.replace(/\/+$/, "") || "/";
}
