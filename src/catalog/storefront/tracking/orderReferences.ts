import { toFields } from "../../../core/rules/cloudValues";
import { asArray, toText } from "../../../core/rules/text";
import { readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import type { CheckoutStartRequest } from "../checkout/checkoutRecords";
import { getCheckoutRoad, listOrderTries } from "../checkout/orderTries";

/** By which this device may follow an order that it sent. Buyers have no account: whoever shows the token may read it. */
export interface CatalogOrderTrackingRef {
  sessionId: string;
  accessToken: string;
  savedAt: number;
}

/** The device follows one more order. */
export const ORDER_ADDED_EVENT = "quorvi:catalog-order-added";

const VERSION = 1;
const MOST_ORDERS = 8;
const LONGEST_ID = 120;
const SHORTEST_TOKEN = 32;
const LONGEST_TOKEN = 240;
const KEPT_MS = 180 * 24 * 60 * 60_000;

/** The newest first. */
export function readCatalogOrderTrackingRefs(catalogId: string): CatalogOrderTrackingRef[] {
  const key = getStorageKey(catalogId);
  const { version, references } = toFields(key && readStoredJson(key));
  if (version !== VERSION) return [];
  return asArray(references)
    .flatMap((reference) => normalizeOrderTrackingRef(reference) ?? [])
    .slice(0, MOST_ORDERS);
}

/** Secrets of orders whose answer was lost, as when the line broke. The cloud knows which of them stand. */
export const listUnansweredOrders = (catalogId: string): string[] =>
  listOrderTries<Pick<CheckoutStartRequest, "trackingAccessToken">>(getCheckoutRoad(catalogId)).flatMap(
    ({ trackingAccessToken }) => trackingAccessToken || [],
  );

/** False when the device doesn't keep it: then the order can only be searched for. */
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

/** With what the device may follow that order. Empty where it knows none. */
export const findOrderAccess = (catalogId: string, wantedId: string): string =>
  readCatalogOrderTrackingRefs(catalogId).find(({ sessionId }) => sessionId === wantedId)?.accessToken ?? "";

/** Forgets what the cloud doesn't know any more. */
export function pruneCatalogOrderTrackingRefs(catalogId: string, validSessionIds: readonly string[]): void {
  const valid = new Set(validSessionIds.map(sanitizeTrackingId));
  const kept = readCatalogOrderTrackingRefs(catalogId).filter(({ sessionId }) => valid.has(sessionId));
  if (kept.length > 0) keep(catalogId, kept);
  else removeStored(getStorageKey(catalogId));
}

/** Null for what is no reference, or too old to be one. */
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
  return key !== "" && writeStored(key, JSON.stringify({ version: VERSION, references }));
}

function getStorageKey(catalogId: string): string {
  const id = sanitizeTrackingId(catalogId);
  return id && `quorvi:catalog-order-tracking:${id}`;
}

const sanitizeTrackingId = (id: unknown) =>
  toText(id)
    .replace(/[^\w-]/g, "")
    .slice(0, LONGEST_ID);
