import { addTime } from "../chance";
import type { FunctionCall } from "../functionCall";
import { findProfileAtWork } from "../rights/storeAccess";
import { type StorePlace, toStoreKey } from "../storePlace";

/**
 * Holds the networks that a store's own devices use. Whoever orders through one of them probably stands in the shop, and
 * shares the network with its other guests. A network counts only while the device that called from it belongs to the
 * store, since somebody who has left still has their home. The next device that calls from there takes its place.
 */
const NETWORK_TABLE = "store-networks";
const DAY_MS = 24 * 60 * 60_000;
/** Long enough for a closed Sunday and a holiday, and too short for somebody else to get the address. */
const KNOWN_FOR_MS = 3 * DAY_MS;
/** How many times as much may come from the store's own network as from any other. */
const GUESTS_FACTOR = 5;

/** Rows from before devices were noted have none, and count no more. */
interface StoreNetwork {
  deviceUid?: string;
}

const toRowKey = (call: FunctionCall, place: StorePlace) => `${toStoreKey(place)}/${call.callerNetwork}`;

/**
 * Records the network of a store's device. Meant for functions that devices call often, so it writes only once a day.
 */
export function noteStoreNetwork(call: FunctionCall, place: StorePlace): void {
  const key = toRowKey(call, place);
  const known = call.draft.get<StoreNetwork & { until: string }>(NETWORK_TABLE, key);
  const isFresh = known && known.until > addTime(call.now, KNOWN_FOR_MS - DAY_MS);
  if (isFresh && isOfStore(call, place, known)) return;
  if (!call.actsForStore(place)) return;
  const { uid: deviceUid } = call.requireCaller();
  call.draft.set(NETWORK_TABLE, key, { deviceUid }, { until: addTime(call.now, KNOWN_FOR_MS) });
}

/**
 * Returns how often callers may do from their network what strangers may do this often. `guestLimit` counts in its place
 * for each of the groups that share the store's own network.
 */
export function limitForNetwork(
  call: FunctionCall,
  place: StorePlace,
  limit: number,
  guestLimit: number = limit,
): number {
  const known = call.draft.get<StoreNetwork>(NETWORK_TABLE, toRowKey(call, place));
  return known && isOfStore(call, place, known) ? guestLimit * GUESTS_FACTOR : limit;
}

const isOfStore = ({ draft }: FunctionCall, place: StorePlace, { deviceUid }: StoreNetwork) =>
  deviceUid !== undefined && findProfileAtWork(draft, place, deviceUid) !== undefined;
