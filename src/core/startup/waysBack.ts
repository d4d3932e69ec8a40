import { carryRestaurantMenuParams, parsePublicCatalogRoute } from "../settings/catalogRoute";
import { splitPath } from "../settings/storeAddresses";
import { toRecoveryPath } from "./entryRoute";
import { resolvePublicRouteKind } from "./publicRouteKind";

type Page = Pick<Location, "hostname" | "href" | "pathname" | "search">;

/** Opens the application. The bare address may show Quorvi's own home page instead. */
const APPLICATION = "/?open=app";

/**
 * Returns the address that a recovery loads. Buyers stay where they are, with what their address opens. Staff return to
 * the application, because the page that they had open may be what fails.
 */
export function buildRecoveryAddress(path: string, mark: string, page: Page = window.location): string {
  if (resolvePublicRouteKind(page)) return addMark(toOwnPath(page.pathname) + page.search, mark);
  const target = toRecoveryPath(path);
  return addMark(target === "/" ? APPLICATION : target, mark);
}

/**
 * Returns where "Volver al inicio" leads: buyers to the store's first page, staff to the application. Guests stay at
 * their table, and other businesses at the prices for them.
 */
export function getHomeAddress(page: Page = window.location): string {
  const kind = resolvePublicRouteKind(page);
  if (!kind) return APPLICATION;
  const [, store = ""] = splitPath(page.pathname);
  const folder = kind === "premium-store" ? "tienda" : "catalogo";
  const home = parsePublicCatalogRoute(page.href)?.basePath ?? (kind === "storefront" ? "/" : `/${folder}/${store}`);
  return carryRestaurantMenuParams(home, page.href);
}

/** With two slashes at its beginning, a path would name another site. */
const toOwnPath = (path: string) => path.replace(/^\/+/, "/");

const addMark = (address: string, mark: string) => `${address}${address.includes("?") ? "&" : "?"}${mark}`;
