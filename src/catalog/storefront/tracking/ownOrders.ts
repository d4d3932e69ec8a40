import { buyersClient } from "../../../core/backend/buyersClient";
import { toFields } from "../../../core/rules/cloudValues";
import { asArray } from "../../../core/rules/text";
import { readStoredJson, writeStored } from "../../../core/runtime/deviceStorage";
import type { CheckoutStartResult } from "../checkout/checkoutRecords";
import { letTimePass } from "../checkout/outcomes/openTransfer";
import {
  type CatalogOrderTrackingRef,
  listUnansweredOrders,
  pruneCatalogOrderTrackingRefs,
  readCatalogOrderTrackingRefs,
  rememberCatalogOrderTrackingRef,
} from "./orderReferences";
import type { TrackedOrder } from "./trackedOrder";

/** The orders that this device sent, as the cloud knows them now. They stay on the device for when the line is lost. */
export async function loadOwnOrders(catalogId: string): Promise<readonly TrackedOrder[]> {
  await rememberUnansweredOrders(catalogId);
  const references = readCatalogOrderTrackingRefs(catalogId);
  if (references.length === 0) return [];
  const answer = await buyersClient.orderTrackingRemembered<TrackedOrder>({ catalogId, references });
  const orders = asArray(answer.orders);
  if (answer.validSessionIds) forgetUnknownOrders(catalogId, references, answer.validSessionIds);
  writeStored(getStorageKey(catalogId), JSON.stringify({ readAt: Date.now(), orders } satisfies KeptOrders));
  return orders;
}

interface KeptOrders {
  orders: TrackedOrder[];
  /** When the cloud told them. */
  readAt: number;
}

const getStorageKey = (catalogId: string) => `quorvi:catalog-orders:v1:${catalogId}`;

/** What the cloud told last. The time to pay has gone on since. */
export function readKeptOrders(catalogId: string): KeptOrders {
  const kept = toFields(readStoredJson(getStorageKey(catalogId))) as Partial<KeptOrders>;
  const { readAt = 0 } = kept;
  const known = readCatalogOrderTrackingRefs(catalogId).map(({ sessionId }) => sessionId);
  const orders = asArray(kept.orders)
    .filter(({ sessionId }) => known.includes(sessionId))
    .map((order) =>
      order.transfer ? { ...order, transfer: letTimePass(order.transfer, Date.now() - readAt) } : order,
    );
  return { orders, readAt };
}

/** One that waits for its gateway isn't theirs: the gateway never opened. */
async function rememberUnansweredOrders(catalogId: string): Promise<void> {
  const find = async (accessToken: string) => {
    const { session } = await buyersClient.status<CheckoutStartResult>({ accessToken });
    const order = { sessionId: session.id, accessToken };
    if (session.status !== "pending_gateway") rememberCatalogOrderTrackingRef(catalogId, order);
  };
  await Promise.allSettled(listUnansweredOrders(catalogId).map(find));
}

/** What the buyer has ordered since the cloud was asked stays. */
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
