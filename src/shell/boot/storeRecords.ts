import { useEffect } from "react";
import { accountCollection } from "../../core/backend/accountPaths";
import { getLocalStoreNameForCollection, getSyncPageSize } from "../../core/backend/collectionSettings";
import { reconcileCachedStoreScopedRecords } from "../../local-first/cacheReconciliation";
import type { LocalStoreName } from "../../local-first/localDatabaseSchema";
import { readStoreCollectionBaseline } from "../../local-first/pagedReads";
import { listCachedStoreScopedRecords } from "../../local-first/recordCache";
import { isCloudSessionReady } from "../state/cloudSession";
import { type StoredRecord, useCollections } from "../state/collections";
import { useSession } from "../state/session";

/** What a sale needs first comes first. */
const COLLECTIONS = ["inventory", "customers", "sales"] as const;
type Loaded = (typeof COLLECTIONS)[number];

/** Fills the open store's lists: at once with what the device holds, then with what the cloud has besides. */
export function useStoreRecords(storeId: string): void {
  const isCloudReady = useSession((session) => session.isOnline && isCloudSessionReady(session));
  useEffect(() => {
    if (!storeId) return;
    const run = { isCurrent: true };
    void load(storeId, isCloudReady, run);
    return () => {
      run.isCurrent = false;
    };
  }, [storeId, isCloudReady]);
}

async function load(storeId: string, isCloudReady: boolean, run: { isCurrent: boolean }): Promise<void> {
  for (const name of COLLECTIONS) await showStoredRecords(name, storeId, run);
  for (const name of isCloudReady ? COLLECTIONS : []) {
    if (!run.isCurrent) return;
    try {
      await bringFromCloud(name, storeId);
    } catch (error) {
      // The device's own records go on serving. The next connection asks again.
      console.warn(`The ${name} could not be read from the cloud:`, error);
      return;
    }
    await showStoredRecords(name, storeId, run);
  }
}

const getLocalStore = (name: Loaded) => getLocalStoreNameForCollection(name) as LocalStoreName;

async function bringFromCloud(name: Loaded, storeId: string): Promise<void> {
  const askedAt = new Date().toISOString();
  const collectionRef = accountCollection(name);
  const { rows } = await readStoreCollectionBaseline({ collectionRef, storeId, pageSize: getSyncPageSize(name) });
  await reconcileCachedStoreScopedRecords(getLocalStore(name), storeId, rows, { askedAt });
}

/** A list that changed while the device was read is read again: a sale made meanwhile keeps its effect. */
async function showStoredRecords(name: Loaded, storeId: string, run: { isCurrent: boolean }): Promise<void> {
  const shown = useCollections.getState()[name];
  const rows = await listCachedStoreScopedRecords<StoredRecord>(getLocalStore(name), storeId).catch(() => null);
  if (!run.isCurrent || !rows) return;
  if (useCollections.getState()[name] !== shown) return showStoredRecords(name, storeId, run);
  useCollections.setState({ [name]: [...shown.filter((row) => row.storeId !== storeId), ...rows] });
}
