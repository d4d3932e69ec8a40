/*
 * Gathers in one plain value what the page's first choices are made from.
 */
import { isStandalone } from "../entryRoute";
import type { PageAddress } from "./pageChoices";

export function readAddress(): PageAddress {
  const { hostname, pathname, search, origin } = window.location;
  return { hostname: hostname.toLowerCase(), pathname, search, origin, isInstalled: isStandalone() };
}
