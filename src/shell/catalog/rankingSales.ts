import { createRankedSaleCheck } from "../../catalog/salesRanking";
import type { Fields } from "../../core/rules/cloudValues";
import { filterInSlices, finishInSlices } from "../../core/runtime/slices";
import { listCachedRecordsInTurns } from "../../local-first/recordCache";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { showDeviceList } from "../loading/deviceLists";
import { type StoredRecord, useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getStoreSales } from "../state/storeRecords";
import { getActiveStoreId } from "../state/storeViews";

/**
 * The sales by which a catalog's products are ranked: the same for all of the store's devices, and no others until the next
 * day. Each sale would otherwise make another catalog.
 */
export async function getRankingSales(storeId: string): Promise<readonly StoredRecord[]> {
  const sales = getStoreSales(await readSales(storeId), storeId);
  const isRanked = createRankedSaleCheck();
  const isSettled = (sale: Fields) => !isLocallyDirtyRecord(sale) && isRanked(sale);
  return finishInSlices(filterInSlices(sales, isSettled));
}

/** The pages hold those of the open store. */
async function readSales(storeId: string): Promise<StoredRecord[]> {
  if (storeId !== getActiveStoreId(useSession.getState())) return listCachedRecordsInTurns("sales", storeId);
  await showDeviceList("sales", storeId);
  return useCollections.getState().sales;
}
