import { asArray, toText } from "../../../core/rules/text";
import { readStoredJson, writeStored } from "../../../core/runtime/deviceStorage";
import type { TrackedOrder } from "./trackedOrder";

const getKey = (catalogId: string) => `quorvi:catalog-told-cancellations:v1:${catalogId}`;

const listCancellations = (orders: readonly TrackedOrder[]) => orders.filter(({ paidAmount = 0 }) => paidAmount > 0);

/** What the buyer had paid and the store has cancelled since, and this device hasn't told them yet. */
export function listUntoldCancellations(catalogId: string, orders: readonly TrackedOrder[]): TrackedOrder[] {
  const told = asArray(readStoredJson(getKey(catalogId))).map(toText);
  return listCancellations(orders).filter(({ id }) => !told.includes(id));
}

/** The buyer has read of them. */
export function keepToldCancellations(catalogId: string, orders: readonly TrackedOrder[]): void {
  const told = listCancellations(orders).map(({ id }) => id);
  if (told.length > 0) writeStored(getKey(catalogId), JSON.stringify(told));
}
