import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import { asInCloud } from "../asInCloud";
import type { Database } from "../database";
import type { Draft, RowChange } from "../draft";
import { tableCollection } from "../firestore/documents";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { readRowField } from "../rowFields";

const STORES = /^artifacts\/QUORVI\/accounts\/([^/]+)\/public\/data\/stores$/;

/** What a restaurant's record says of the cloud: it takes orders from the menu, says what a delivery costs, and has a kitchen's functions. */
const PROMISES = ["transactionalOrderingReady", "authoritativeDeliveryQuotesReady", "advancedOperationsReady"];

/** Owners make a restaurant of their store without a function, and only the cloud knows what it does. On a Firebase project this is a trigger. */
export function followRestaurants(database: Database): void {
  database.subscribe((changes) => {
    for (const change of changes.filter(lacksPromise)) {
      database
        .change(asInCloud((draft) => promise(draft, change)))
        .catch((error) => console.warn(`The restaurant ${change.key} doesn't know what the cloud does:`, error));
    }
  });
}

function lacksPromise({ table, after }: RowChange): boolean {
  if (!after || !STORES.test(tableCollection(table) ?? "")) return false;
  const read = (name: string) => readRowField(table, after, name);
  return read("businessType") === "restaurant" && PROMISES.some((name) => read(`restaurant.${name}`) !== true);
}

/** By the store as it is now: another change may have come meanwhile. */
function promise(draft: Draft, { table, key }: RowChange): void {
  const [, ownerUid = ""] = STORES.exec(tableCollection(table) ?? "") ?? [];
  const account = new PlainDocuments(draft, accountDataPath(ownerUid));
  const store = account.get("stores", key);
  if (!store || !isRestaurantModeEnabled(store)) return;
  account.update("stores", key, Object.fromEntries(PROMISES.map((name) => [`restaurant.${name}`, true])));
}
