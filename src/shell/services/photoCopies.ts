import { useEffect } from "react";
import { getMediaCacheKey } from "../../inventory/media/mediaDescriptor";
import { pruneInventoryMediaCache } from "../../inventory/media/pruneCache";
import { listPhotosToWarm, warmInventoryMediaCache } from "../../inventory/media/warmCache";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { showDeviceList } from "../loading/deviceLists";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getStoreRecords } from "../state/storeRecords";
import { getActiveStoreId } from "../state/storeViews";
import { waitForIdlePage } from "./idlePage";

/** Brings the open store's photos to the device while there is a network, and clears away those that it no longer has. */
export function usePhotoCopies(): void {
  const isOnline = useSession((session) => session.isOnline);
  const storeId = useSession(getActiveStoreId);
  const inventory = useCollections((collections) => getStoreRecords(collections.inventory, storeId));
  useEffect(() => {
    if (!isOnline || !inventory.length) return;
    let isWanted = true;
    const whenIdle = waitForIdlePage({ limitMs: 1_800, fallbackMs: 800 });
    void whenIdle.then(() => (isWanted ? bringPhotos(storeId, inventory) : undefined)).catch(() => {});
    return () => {
      isWanted = false;
    };
  }, [isOnline, storeId, inventory]);
}

/** Which photos were looked for last: most changes of a product, such as a sale's, leave them as they are. */
let lastPhotos = "";
const prunedStores = new Set<string>();

async function bringPhotos(storeId: string, inventory: readonly InventoryProduct[]): Promise<void> {
  const photos = listPhotosToWarm(inventory);
  const names = photos.map((photo) => getMediaCacheKey(photo, "thumb")).join("|");
  if (names === lastPhotos) return;
  lastPhotos = names;
  await warmInventoryMediaCache(storeId, photos);
  await pruneOnce(storeId);
}

/** Once is enough: in a day hardly any photos go. Only a device that has read all products knows which. */
async function pruneOnce(storeId: string): Promise<void> {
  const state = await readCollectionSyncState(storeId, "inventory");
  if (!state?.baselineComplete || prunedStores.has(storeId)) return;
  prunedStores.add(storeId);
  await showDeviceList("inventory", storeId);
  await pruneInventoryMediaCache(storeId, getStoreRecords(useCollections.getState().inventory, storeId));
}
