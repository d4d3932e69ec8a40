import { getLocalStoreNameForCollection } from "../../core/backend/collectionSettings";
import type { StoreRow } from "../../core/rules/storeRow";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import type { OutboxOperationInput } from "../../local-first/outboxTypes";
import { isMissingInCloud } from "../../local-first/recordStamps";
import { companyCollections, findCompany } from "../../local-first/restoredCompany";
import { type RestoredRecord, sendRestoredRecords } from "../../local-first/restoredRecords";
import { isRestaurantOrder } from "../../sales/records/restaurantOrder";
import { showDeviceList } from "../loading/deviceLists";
import { useCollections } from "../state/collections";

/**
 * Sends a restored record to the cloud, with all that belongs to it. Returns what is on its way now: nothing where the cloud
 * has it.
 */
export async function returnWithCompany(
  { collection, record }: RestoredRecord,
  storeId: string,
  author: Pick<OutboxOperationInput, "profileId" | "userId">,
): Promise<RestoredRecord[]> {
  const held = await getLocalDbRecord<StoreRow>(getLocalStoreNameForCollection(collection), record.id);
  if (!mayReturn(held ?? record)) return [];
  // The page that is open may not need all that belongs to it.
  await Promise.all(companyCollections.map((name) => showDeviceList(name, storeId)));
  const lists = useCollections.getState();
  const restored = companyCollections.flatMap((name) =>
    (lists[name] as StoreRow[])
      .filter((row) => row.storeId === storeId && mayReturn(row))
      .map((row): RestoredRecord => ({ collection: name, record: row })),
  );
  return sendRestoredRecords(findCompany({ collection, record: held ?? record }, restored), storeId, author);
}

/** Only functions write what a restaurant's kitchen cooks from. */
const mayReturn = (record: object) => isMissingInCloud(record) && !isRestaurantOrder({ ...record });
