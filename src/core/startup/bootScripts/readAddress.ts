import type { PageAddress } from "./pageChoices";

export function readAddress(): PageAddress {
  const { hostname, pathname, search, origin } = window.location;
  const isHomeScreenApp = "standalone" in navigator && navigator.standalone === true;
  const isInstalled = isHomeScreenApp || window.matchMedia("(display-mode: standalone)").matches;
  return { hostname: hostname.toLowerCase(), pathname, search, origin, isInstalled };
}
