import { type StorePlace, toStoreKey } from "../accessRules";
import { addTime } from "../chance";
import type { FunctionCall } from "../functionCall";

/**
 * Holds the networks that a store's own devices use. Whoever orders through one of them stands in the shop, or is its
 * guest.
 */
const NETWORK_TABLE = "store-networks";
const DAY_MS = 24 * 60 * 60_000;
/** Long enough for a closed Sunday and a holiday, and too short for somebody else to get the address. */
const KNOWN_FOR_MS = 3 * DAY_MS;

const toRowKey = (call: FunctionCall, place: StorePlace) => `${toStoreKey(place)}/${call.callerNetwork}`;

/**
 * Records the network of a store's device. Meant for functions that devices call often, so it writes only once a day.
 */
export function noteStoreNetwork(call: FunctionCall, place: StorePlace): void {
  const key = toRowKey(call, place);
  const known = call.draft.get<{ until: string }>(NETWORK_TABLE, key);
  if (known && known.until > addTime(call.now, KNOWN_FOR_MS - DAY_MS)) return;
  if (call.actsForStore(place)) call.draft.set(NETWORK_TABLE, key, {}, { until: addTime(call.now, KNOWN_FOR_MS) });
}

export function isStoreNetwork(call: FunctionCall, place: StorePlace): boolean {
  return call.draft.get(NETWORK_TABLE, toRowKey(call, place)) !== undefined;
}
