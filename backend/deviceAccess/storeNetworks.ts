import { type StorePlace, toStoreKey } from "../accessRules";
import { addTime } from "../chance";
import type { FunctionCall } from "../functionCall";

/** The networks on which a store's own devices are: who orders over them stands in the shop, or is its guest. */
const NETWORK_TABLE = "store-networks";
const DAY_MS = 24 * 60 * 60_000;
/** Over a closed Sunday and holiday, and no longer than somebody else may have the address. */
const KNOWN_FOR_MS = 3 * DAY_MS;

const toRowKey = (call: FunctionCall, place: StorePlace) => `${toStoreKey(place)}/${call.callerNetwork}`;

/** For whatever devices ask often. It writes once a day. */
export function noteStoreNetwork(call: FunctionCall, place: StorePlace): void {
  const key = toRowKey(call, place);
  const known = call.draft.get<{ until: string }>(NETWORK_TABLE, key);
  if (known && known.until > addTime(call.now, KNOWN_FOR_MS - DAY_MS)) return;
  if (call.actsForStore(place)) call.draft.set(NETWORK_TABLE, key, {}, { until: addTime(call.now, KNOWN_FOR_MS) });
}

export function isStoreNetwork(call: FunctionCall, place: StorePlace): boolean {
  return call.draft.get(NETWORK_TABLE, toRowKey(call, place)) !== undefined;
}
