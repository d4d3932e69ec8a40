import { buyersClient } from "../../../core/backend/buyersClient";
import { toFields } from "../../../core/rules/cloudValues";
import { asArray } from "../../../core/rules/text";
import type { CheckoutStartResult } from "../checkout/checkoutRecords";
import { letTimePass } from "../checkout/outcomes/openTransfer";
import { readStoreMemory, writeStoreMemory } from "../storeMemory";
import {
  type CatalogOrderTrackingRef,
  listUnansweredOrders,
  pruneCatalogOrderTrackingRefs,
  readCatalogOrderTrackingRefs,
  rememberCatalogOrderTrackingRef,
} from "./orderReferences";
import type { TrackedOrder } from "./trackedOrder";

/**
 * Loads the present state of the orders that this device sent. A copy stays on the device for times without a network.
 */
export async function loadOwnOrders(catalogId: string): Promise<readonly TrackedOrder[]> {
  await rememberUnansweredOrders(catalogId);
  const references = readCatalogOrderTrackingRefs(catalogId);
  if (references.length === 0) return [];
  const answer = await buyersClient.orderTrackingRemembered<TrackedOrder>({ catalogId, references });
  const orders = asArray(answer.orders);
  if (answer.validSessionIds) forgetUnknownOrders(catalogId, references, answer.validSessionIds);
  writeStoreMemory(getStorageKey(catalogId), { readAt: Date.now(), orders } satisfies KeptOrders);
  return orders;
}

interface KeptOrders {
  orders: TrackedOrder[];
  /** The time at which the cloud answered. */
  readAt: number;
}

const getStorageKey = (catalogId: string) => `quorvi:catalog-orders:v1:${catalogId}`;

/** Returns the last known state. The remaining time for transfers is reduced by the time that has passed since. */
export function readKeptOrders(catalogId: string): KeptOrders {
  const kept = toFields(readStoreMemory(getStorageKey(catalogId))[0]) as Partial<KeptOrders>;
  const { readAt = 0 } = kept;
  const known = readCatalogOrderTrackingRefs(catalogId).map(({ sessionId }) => sessionId);
  const orders = asArray(kept.orders)
    .filter(({ sessionId }) => known.includes(sessionId))
    .map((order) =>
      order.transfer ? { ...order, transfer: letTimePass(order.transfer, Date.now() - readAt) } : order,
    );
  return { orders, readAt };
}

/**
 * Remembers orders whose answer was lost. One that still waits for a gateway is left out, because the gateway never
 * opened.
 */
async function rememberUnansweredOrders(catalogId: string): Promise<void> {
  const find = async (accessToken: string) => {
    const { session } = await buyersClient.status<CheckoutStartResult>({ accessToken });
    const order = { sessionId: session.id, accessToken };
    if (session.status !== "pending_gateway") rememberCatalogOrderTrackingRef(catalogId, order);
  };
  await Promise.allSettled(listUnansweredOrders(catalogId).map(find));
}

/** Forgets orders that the cloud no longer knows. Those that were placed after the request stay. */
function forgetUnknownOrders(
  catalogId: string,
  asked: readonly CatalogOrderTrackingRef[],
  validSessionIds: readonly string[],
): void {
  const askedIds = asked.map(({ sessionId }) => sessionId);
  const knownIds = readCatalogOrderTrackingRefs(catalogId).map(({ sessionId }) => sessionId);
  const newIds = knownIds.filter((sessionId) => !askedIds.includes(sessionId));
  pruneCatalogOrderTrackingRefs(catalogId, [...validSessionIds, ...newIds]);
}
