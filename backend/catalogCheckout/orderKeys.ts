import { createHash } from "node:crypto";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { toStoreKey } from "../storePlace";
import { describeCart } from "./describeCart";
import type { OpenShop } from "./openShop";

/**
 * The order that belongs to a key. A buyer's page sends the same key until its order has arrived: with the same cart,
 * this means the same order.
 */
interface KeptOrder {
  orderId: string;
  sessionId: string;
}

const KEY_TABLE = "catalog-order-keys";

export interface OrderKey {
  find(): KeptOrder | undefined;
  keep(order: KeptOrder): void;
}

/**
 * Finds the order that belongs to a key. Another cart under the same key is another order, and so are other values in
 * `others`. Only the buyer knows the key.
 */
export function openOrderKey(
  { call, place }: Pick<OpenShop, "call" | "place">,
  request: PlainRecord,
  others: string[] = [],
): OrderKey {
  const idempotencyKey = readText(request, "idempotencyKey");
  if (idempotencyKey.length < 12) throw new ServiceError("INVALID_ARGUMENT", "Falta la clave del pedido.");
  const content = JSON.stringify([toStoreKey(place), idempotencyKey, describeCart(request), ...others]);
  const row = createHash("sha256").update(content).digest("base64url");
  return {
    find: () => call.draft.get<KeptOrder>(KEY_TABLE, row),
    keep: (order) => call.draft.set(KEY_TABLE, row, order),
  };
}
