import { listCachedRecordsInTurns } from "../../local-first/recordCache";
import type { StoredRecord } from "../state/collections";
import { countLeftOut, isLeftOut } from "../state/oldOrders";
import { showDeviceList } from "./deviceLists";

/** Reads a restaurant's orders that aren't in memory. Whoever needs little of each, or none of some, says what to keep. */
export async function readOldOrders(
  storeId: string,
  keep: (order: StoredRecord) => StoredRecord | undefined = (order) => order,
): Promise<StoredRecord[]> {
  await showDeviceList("orders", storeId);
  if (countLeftOut("orders", storeId) === 0) return [];
  return listCachedRecordsInTurns<StoredRecord>("orders", storeId, (order) =>
    isLeftOut(order) ? keep(order) : undefined,
  );
}
