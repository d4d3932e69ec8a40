import { asArray, toText } from "../../../core/rules/text";
import { readStoreMemory, writeStoreMemory } from "../storeMemory";
import type { TrackedOrder } from "./trackedOrder";

const getKey = (catalogId: string) => `quorvi:catalog-told-cancellations:v1:${catalogId}`;

const listCancellations = (orders: readonly TrackedOrder[]) => orders.filter(({ paidAmount = 0 }) => paidAmount > 0);

/** Lists paid orders that the store has cancelled, and about which this device hasn't told the buyer yet. */
export function listUntoldCancellations(catalogId: string, orders: readonly TrackedOrder[]): TrackedOrder[] {
  const told = readStoreMemory(getKey(catalogId)).flatMap(asArray).map(toText);
  return listCancellations(orders).filter(({ id }) => !told.includes(id));
}

/** Notes that the buyer has read about these cancellations. */
export function keepToldCancellations(catalogId: string, orders: readonly TrackedOrder[]): void {
  const told = listCancellations(orders).map(({ id }) => id);
  if (told.length > 0) writeStoreMemory(getKey(catalogId), told);
}
