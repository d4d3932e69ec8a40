import { createHash } from "node:crypto";
import { toStoreKey } from "../accessRules";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { describeCart } from "./describeCart";
import type { OpenShop } from "./openShop";

/** A buyer's page sends the same key until an order has arrived: with the same cart it is the same order. */
interface KeptOrder {
  orderId: string;
  sessionId: string;
}

const KEY_TABLE = "catalog-order-keys";

interface OrderKey {
  find(): KeptOrder | undefined;
  keep(order: KeptOrder): void;
}

/** Another cart under the same key is another order. Nobody but its buyer knows the key. `others` make it another one too. */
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
