import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import { asInCloud } from "../asInCloud";
import type { Database } from "../database";
import type { Draft, RowChange } from "../draft";
import { tableCollection } from "../firestore/documents";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { readRowField } from "../rowFields";
import { listWaitingOrders, sendWaitingOrder } from "./guestOrders";

const STORES = /^artifacts\/QUORVI\/accounts\/([^/]+)\/public\/data\/stores$/;

/** What a restaurant's record says of the cloud: it takes orders from the menu, says what a delivery costs, and has a kitchen's functions. */
const PROMISES = ["transactionalOrderingReady", "authoritativeDeliveryQuotesReady", "advancedOperationsReady"];

/**
 * Owners make a restaurant of their store without a function, and only the cloud knows what it does. What its guests had ordered by then,
 * or from an older version, goes to the kitchen with the rest. On a Firebase project this is a trigger.
 */
export function followRestaurants(database: Database): void {
  database.subscribe((changes) => {
    for (const change of changes.filter(lacksPromise)) {
      openKitchen(database, change).catch((error) => {
        console.warn(`The restaurant ${change.key} doesn't know what the cloud does:`, error);
      });
    }
  });
}

async function openKitchen(database: Database, change: RowChange): Promise<void> {
  const waiting = await database.change(asInCloud((draft) => promise(draft, change)));
  for (const orderId of waiting) await database.change(asInCloud((draft) => sendWaitingOrder(draft, orderId)));
}

function lacksPromise({ table, after }: RowChange): boolean {
  if (!after || !STORES.test(tableCollection(table) ?? "")) return false;
  const read = (name: string) => readRowField(table, after, name);
  return read("businessType") === "restaurant" && PROMISES.some((name) => read(`restaurant.${name}`) !== true);
}

/** By the store as it is now: another change may have come meanwhile. Gives the guests' orders that wait outside of the kitchen. */
function promise(draft: Draft, { table, key }: RowChange): string[] {
  const [, ownerUid = ""] = STORES.exec(tableCollection(table) ?? "") ?? [];
  const account = new PlainDocuments(draft, accountDataPath(ownerUid));
  const store = account.get("stores", key);
  if (!store || !isRestaurantModeEnabled(store)) return [];
  account.update("stores", key, Object.fromEntries(PROMISES.map((name) => [`restaurant.${name}`, true])));
  return listWaitingOrders(draft, { ownerUid, storeId: key });
}
