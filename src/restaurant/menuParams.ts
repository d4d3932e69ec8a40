import { productAddress } from "../core/settings/deploymentSettings";
import { parseAddress } from "../core/settings/storeAddresses";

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
