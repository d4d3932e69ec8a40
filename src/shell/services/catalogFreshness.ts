import {
  forgetUnfinishedPublication,
  writeCachedPublishedSignature,
  writeCatalogPublishSuppression,
} from "../../catalog/publish/signatureMemory";
import type { Fields } from "../../core/rules/cloudValues";
import { finishInSlices, mapInSlices } from "../../core/runtime/slices";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { createDayCheck, getOperationalDate, toOrderDateKey } from "../../pos/records/orderDates";
import { showDeviceList } from "../loading/deviceLists";
import { useCatalogState } from "../state/catalog";
import { type StoredRecord, useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getStoreSales } from "../state/storeRecords";
import { getActiveStoreId } from "../state/storeViews";

/** For each publication that has come through, by hand or by itself: from now on this is what buyers see. */
export function noteCatalogPublished(storeId: string, signature: string): void {
  writeCachedPublishedSignature(storeId, signature);
  writeCatalogPublishSuppression(storeId, "");
  forgetUnfinishedPublication(storeId);
  const isOpen = storeId === getActiveStoreId(useSession.getState());
  if (isOpen) useCatalogState.setState({ published: { storeId, signature }, isOutdated: false });
}

/** For a change that somebody saves without showing it to buyers yet: no automatic publication brings it to them. */
export const suppressCatalogSignature = writeCatalogPublishSuppression;

/**
 * The sales by which a catalog's products are ranked: the same for all of the store's devices, and no others until the next
 * day. Each sale would otherwise make another catalog.
 */
export async function getRankingSales(storeId: string): Promise<readonly StoredRecord[]> {
  await showDeviceList("sales", storeId);
  const sales = getStoreSales(useCollections.getState().sales, storeId);
  const isOfToday = createDayCheck(toOrderDateKey(new Date()));
  const isSettled = (sale: Fields) => !isLocallyDirtyRecord(sale) && !isOfToday(getOperationalDate(sale));
  const settled = await finishInSlices(mapInSlices(sales, (sale) => (isSettled(sale) ? [sale] : [])));
  return settled.flat();
}
