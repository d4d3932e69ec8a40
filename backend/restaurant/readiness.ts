import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import type { Draft, RunChange } from "../draft";
import { accountTables, type FollowedChange, type Follower } from "../followWrites";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { readRowField } from "../rowFields";
import { listWaitingOrders, sendWaitingOrder } from "./guestOrders";

/**
 * The settings that say what the cloud does for a restaurant: it takes orders from the menu, calculates the price of
 * deliveries, and has the kitchen's functions.
 */
const PROMISES = ["transactionalOrderingReady", "authoritativeDeliveryQuotesReady", "advancedOperationsReady"];

/**
 * Completes the settings of a store that becomes a restaurant. Owners make that change without a function, and only the
 * cloud knows what it can do. Orders that guests had sent before then, or to an older version, go to the kitchen with
 * the rest.
 */
export const restaurantFollower: Follower = {
  table: accountTables("stores"),
  problem: "A restaurant doesn't know what the cloud does",
  follow: (change, followed) => (lacksPromise(followed) ? openKitchen(change, followed) : undefined),
};

async function openKitchen(change: RunChange, followed: FollowedChange): Promise<void> {
  const waiting = await change((draft) => promise(draft, followed));
  for (const orderId of waiting) await change((draft) => sendWaitingOrder(draft, orderId));
}

function lacksPromise({ table, after }: FollowedChange): boolean {
  if (!after) return false;
  const read = (name: string) => readRowField(table, after, name);
  return read("businessType") === "restaurant" && PROMISES.some((name) => read(`restaurant.${name}`) !== true);
}

/**
 * Changes the store as it is now, since another change may have come in the meantime. Returns the guests' orders that
 * aren't in the kitchen yet.
 */
function promise(draft: Draft, { ownerUid, key }: FollowedChange): string[] {
  const account = new PlainDocuments(draft, accountDataPath(ownerUid));
  const store = account.get("stores", key);
  if (!store || !isRestaurantModeEnabled(store)) return [];
  account.update("stores", key, Object.fromEntries(PROMISES.map((name) => [`restaurant.${name}`, true])));
  return listWaitingOrders(draft, { ownerUid, storeId: key });
}
