import type { CustomerRecord } from "../../customers/customerRecord";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { canReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { getStoreRecords } from "../state/storeRecords";
import { showDeviceList } from "./deviceLists";
import { readInTurn } from "./refreshCollections";

/**
 * For what concerns every customer at once. A device that is new to the store gets them page by page: until the last one,
 * its list passes for the whole. Rejects when the rest can't be had now.
 */
export async function readAllCustomers(storeId: string): Promise<readonly CustomerRecord[]> {
  await showDeviceList("customers", storeId);
  const state = await readCollectionSyncState(storeId, "customers");
  const isComplete = state?.baselineComplete || (canReachCloud() && (await readInTurn("customers", storeId)));
  if (!isComplete) throw new Error("customers-incomplete");
  return getStoreRecords(useCollections.getState().customers, storeId);
}
