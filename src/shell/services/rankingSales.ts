import type { Fields } from "../../core/rules/cloudValues";
import { filterInSlices, finishInSlices } from "../../core/runtime/slices";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { createDayCheck, getOperationalDate, toOrderDateKey } from "../../pos/records/orderDates";
import { showDeviceList } from "../loading/deviceLists";
import { type StoredRecord, useCollections } from "../state/collections";
import { getStoreSales } from "../state/storeRecords";

/**
 * The sales by which a catalog's products are ranked: the same for all of the store's devices, and no others until the next
 * day. Each sale would otherwise make another catalog.
 */
export async function getRankingSales(storeId: string): Promise<readonly StoredRecord[]> {
  await showDeviceList("sales", storeId);
  const sales = getStoreSales(useCollections.getState().sales, storeId);
  const isOfToday = createDayCheck(toOrderDateKey(new Date()));
  const isSettled = (sale: Fields) => !isLocallyDirtyRecord(sale) && !isOfToday(getOperationalDate(sale));
  return finishInSlices(filterInSlices(sales, isSettled));
}
