import { useEffect } from "react";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getMediaCacheKey } from "../../inventory/media/mediaDescriptor";
import { pruneInventoryMediaCache } from "../../inventory/media/pruneCache";
import { listPhotosToWarm, warmInventoryMediaCache } from "../../inventory/media/warmCache";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getStoreRecords } from "../state/storeRecords";
import { getActiveStoreId } from "../state/storeViews";

/** Brings the open store's photos to the device while there is a network, and clears away those that it no longer has. */
export function usePhotoCopies(): void {
  const isOnline = useSession((session) => session.isOnline);
  const storeId = useSession(getActiveStoreId);
  const inventory = useCollections((collections) => getStoreRecords(collections.inventory, storeId));
  useEffect(() => {
    // Photos that didn't arrive before the network went are looked for again.
    if (!isOnline) lastPhotos = "";
    if (!isOnline || !inventory.length) return;
    let isWanted = true;
    const bringInTurn = async () => {
      await waitForIdlePage({ limitMs: 1_800, fallbackMs: 800 });
      await lastRun;
      if (isWanted) lastRun = bringPhotos(storeId, inventory).catch(() => {});
    };
    void bringInTurn();
    return () => {
      isWanted = false;
    };
  }, [isOnline, storeId, inventory]);
}

let lastRun: Promise<void> | undefined;
/** The photos that were looked for last. Most changes of a product, such as by a sale, leave them as they are. */
let lastPhotos = "";
const prunedStores = new Set<string>();

async function bringPhotos(storeId: string, inventory: readonly InventoryProduct[]): Promise<void> {
  const photos = listPhotosToWarm(inventory);
  const names = photos.map((photo) => getMediaCacheKey(photo, "thumb")).join("|");
  if (names !== lastPhotos) {
    lastPhotos = names;
    await warmInventoryMediaCache(storeId, photos);
  }
  if (!prunedStores.has(storeId)) await prune(storeId, inventory);
}

/**
 * Removes surplus photos. Once is enough while the application runs, since few go in a day. Only a device that has read
 * all products knows which.
 */
async function prune(storeId: string, inventory: readonly InventoryProduct[]): Promise<void> {
  const state = await readCollectionSyncState(storeId, "inventory");
  if (!state?.baselineComplete) return;
  const removedCount = await pruneInventoryMediaCache(storeId, inventory);
  if (removedCount !== undefined) prunedStores.add(storeId);
}
