import type { FunctionCall } from "../functionCall";
import type { StorePlace } from "../storePlace";

/** Reads the product's address from the same settings as the site. */
const readProductAddress = () =>
  process.env.VITE_PRODUCT_ADDRESS || `https://${process.env.VITE_PRODUCT_DOMAIN || "quorvi.localhost"}`;

const LOOPBACK_HOSTS = ["localhost", "127.0.0.1", "[::1]"];

/**
 * Returns where a gateway sends a buyer back to. That is the page that they came from, if it belongs to this store's
 * catalog, and otherwise the catalog's first page. Without this check anybody could name another page, which would then
 * look like the store's.
 */
export function toReturnAddress(call: FunctionCall, place: StorePlace, asked: string, sessionId: string): string {
  const address = isCatalogPage(call, place, asked) ? new URL(asked) : findCatalogHome(call, place);
  address.searchParams.set("payment_session", sessionId);
  address.hash = "";
  return address.href;
}

function isCatalogPage(call: FunctionCall, place: StorePlace, asked: string): boolean {
  if (!URL.canParse(asked)) return false;
  const { protocol, hostname, pathname } = new URL(asked);
  if (protocol !== "https:" && protocol !== "http:") return false;
  const isOfStore = (name: string) => {
    const catalog = /^[^/]+$/.test(name) ? call.rootDocuments.get("public_catalogs", name) : undefined;
    return catalog?.ownerUid === place.ownerUid && catalog.storeId === place.storeId;
  };
  const product = new URL(readProductAddress());
  const ownHostEnding = `.${product.hostname}`;
  if (hostname.endsWith(ownHostEnding)) return isOfStore(hostname.slice(0, -ownHostEnding.length));
  if (hostname !== product.hostname && !LOOPBACK_HOSTS.includes(hostname)) return false;
  // The path is "/catalogo/<store>" or "/<store>/<product>".
  const [first = "", second = ""] = pathname.split("/").filter(Boolean).map(decodeSegment);
  return isOfStore(["catalogo", "catalog", "tienda"].includes(first) ? second : first);
}

function decodeSegment(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return "";
  }
}

function findCatalogHome(call: FunctionCall, { ownerUid, storeId }: StorePlace): URL {
  const own = call.rootDocuments.find("public_catalogs", { ownerUid, storeId });
  const [id = ""] = own.find(([, { snapshotAliasOnly }]) => !snapshotAliasOnly) ?? own[0] ?? [];
  // The page that asks may be served from another port than the product's own address.
  const isLocalPage = URL.canParse(call.pageOrigin) && LOOPBACK_HOSTS.includes(new URL(call.pageOrigin).hostname);
  return new URL(`/catalogo/${encodeURIComponent(id)}`, isLocalPage ? call.pageOrigin : readProductAddress());
}
