import { createRankedSaleCheck, type Ranking } from "../../catalog/salesRanking";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { Fields } from "../../core/rules/cloudValues";
import { filterInSlices, finishInSlices } from "../../core/runtime/slices";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { listCachedRecordsInTurns } from "../../local-first/recordCache";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { showDeviceList } from "../loading/deviceLists";
import { type StoredRecord, useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getStoreSales } from "../state/storeRecords";
import { getActiveStoreId } from "../state/storeViews";
import { readPublishedRanks } from "./publishedCatalog";

/**
 * The ranking of a catalog's products by their sales. A device that hasn't read all sales would move the best sellers
 * from their places, so it keeps the published order. Undefined if it knows neither.
 */
export async function readRanking(store: StoreRecord): Promise<Ranking | undefined> {
  const state = await readCollectionSyncState(store.id, "sales");
  if (state?.baselineComplete) return { sales: await getRankingSales(store.id) };
  const publishedRanks = await readPublishedRanks(store);
  return publishedRanks && { sales: [], publishedRanks };
}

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
