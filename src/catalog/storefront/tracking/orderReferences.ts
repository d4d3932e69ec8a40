import { toFields } from "../../../core/rules/cloudValues";
import { asArray, toText } from "../../../core/rules/text";
import type { CheckoutStartRequest } from "../checkout/checkoutRecords";
import { getCheckoutRoad, listOrderTries } from "../checkout/orderTries";
import { readStoreMemory, removeStoreMemory, writeStoreMemory } from "../storeMemory";

/**
 * What this device needs to follow an order that it sent. Buyers have no account, so anybody with the token may read
 * the order.
 */
export interface CatalogOrderTrackingRef {
  sessionId: string;
  accessToken: string;
  savedAt: number;
}

/** Fired when the device follows a new order. */
export const ORDER_ADDED_EVENT = "quorvi:catalog-order-added";

const VERSION = 1;
const MOST_ORDERS = 8;
const LONGEST_ID = 120;
const SHORTEST_TOKEN = 32;
const LONGEST_TOKEN = 240;
const KEPT_MS = 180 * 24 * 60 * 60_000;

/** Returns the references, the newest first. */
export function readCatalogOrderTrackingRefs(catalogId: string): CatalogOrderTrackingRef[] {
  const kept = readStoreMemory(getStorageKey(catalogId)).map(toFields);
  return kept
    .flatMap(({ version, references }) => (version === VERSION ? asArray(references) : []))
    .flatMap((reference) => normalizeOrderTrackingRef(reference) ?? [])
    .sort((one, other) => other.savedAt - one.savedAt)
    .slice(0, MOST_ORDERS);
}

/**
 * Lists the secrets of orders whose answer was lost, as after a broken connection. The cloud knows which of them were
 * placed.
 */
export const listUnansweredOrders = (catalogId: string): string[] =>
  listOrderTries<Pick<CheckoutStartRequest, "trackingAccessToken">>(getCheckoutRoad(catalogId)).flatMap(
    ({ trackingAccessToken }) => trackingAccessToken || [],
  );

/** Returns false if the device can't store the reference. The order can then only be found by searching. */
export function rememberCatalogOrderTrackingRef(
  catalogId: string,
  order: Pick<CatalogOrderTrackingRef, "sessionId" | "accessToken">,
): boolean {
  const added = normalizeOrderTrackingRef({ ...order, savedAt: Date.now() });
  if (!added) return false;
  const known = readCatalogOrderTrackingRefs(catalogId);
  const others = known.filter(({ sessionId }) => sessionId !== added.sessionId);
  const isKept = keep(catalogId, [added, ...others].slice(0, MOST_ORDERS));
  if (isKept && others.length === known.length) window.dispatchEvent(new Event(ORDER_ADDED_EVENT));
  return isKept;
}

/** Returns the token with which the device may follow an order. Empty if it has none. */
export const findOrderAccess = (catalogId: string, wantedId: string): string =>
  readCatalogOrderTrackingRefs(catalogId).find(({ sessionId }) => sessionId === wantedId)?.accessToken ?? "";

/** Forgets the orders that the cloud no longer knows. */
export function pruneCatalogOrderTrackingRefs(catalogId: string, validSessionIds: readonly string[]): void {
  const valid = new Set(validSessionIds.map(sanitizeTrackingId));
  const kept = readCatalogOrderTrackingRefs(catalogId).filter(({ sessionId }) => valid.has(sessionId));
  if (kept.length > 0) keep(catalogId, kept);
  else removeStoreMemory(getStorageKey(catalogId));
}

/** Returns null for invalid or outdated references. */
function normalizeOrderTrackingRef(reference: unknown, now = Date.now()): CatalogOrderTrackingRef | null {
  const { sessionId, accessToken, savedAt } = toFields(reference);
  const normalized = {
    sessionId: sanitizeTrackingId(sessionId),
    accessToken: toText(accessToken).trim().slice(0, LONGEST_TOKEN),
    savedAt: Number(savedAt) > 0 ? Number(savedAt) : now,
  };
  const isUsable = normalized.sessionId !== "" && normalized.accessToken.length >= SHORTEST_TOKEN;
  return isUsable && now - normalized.savedAt <= KEPT_MS ? normalized : null;
}

function keep(catalogId: string, references: CatalogOrderTrackingRef[]): boolean {
  const key = getStorageKey(catalogId);
  return key !== "" && writeStoreMemory(key, { version: VERSION, references });
}

function getStorageKey(catalogId: string): string {
  const id = sanitizeTrackingId(catalogId);
  return id && `quorvi:catalog-order-tracking:${id}`;
}

const sanitizeTrackingId = (id: unknown) =>
  toText(id)
    .replace(/[^\w-]/g, "")
    .slice(0, LONGEST_ID);
