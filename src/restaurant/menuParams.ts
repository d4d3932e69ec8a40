import { resolveAddress } from "../core/settings/catalogRoute";
import { productAddress } from "../core/settings/deploymentSettings";
import { parseAddress } from "../core/settings/storeAddresses";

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

/** The address of the same menu for people who order from home. Takes a whole address, or a path of the site. */
export function buildRestaurantDeliveryMenuUrl(address = ""): string {
  const url = parseAddress(address || "/", productAddress);
  if (!url) return "";
  url.searchParams.set("servicio", "domicilio");
  url.searchParams.delete("mesa");
  url.searchParams.delete("acceso");
  const isWhole = address === "" || /^https?:/i.test(address);
  return isWhole ? url.href : url.pathname + url.search + url.hash;
}

/** The link that a restaurant shares with people who order from home. Empty until its menu is published. */
export function buildDeliveryMenuLink(catalogId: string): string {
  if (!catalogId) return "";
  return new URL(buildRestaurantDeliveryMenuUrl(`/catalogo/${encodeURIComponent(catalogId)}`), productAddress).href;
}
