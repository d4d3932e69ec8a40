import { useEffect } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { asArray } from "../../core/rules/text";
import { reconcileCachedStoreScopedRecords } from "../../local-first/cacheReconciliation";
import type { LocalDbRecord } from "../../local-first/localDatabase";
import { cacheStoreSnapshot } from "../../local-first/storeSnapshots";
import { keepInvitedStore } from "../access/profileInviteSession";
import { useOpenStore } from "../state/openStore";

/** A form that is being filled in changes the store many times a second. */
const REST_MS = 250;

/** Keeps the open store's own record on the device as it is shown. Its lists get there before they are shown. */
export function useStoreMirror(): void {
  const { store } = useOpenStore();
  useEffect(() => {
    if (!store) return;
    const timer = setTimeout(() => mirrorStore(store), REST_MS);
    return () => clearTimeout(timer);
  }, [store]);
}

function mirrorStore(store: StoreRecord): void {
  keepInvitedStore(store);
  const categories = asArray(store.catalogCategories) as LocalDbRecord[];
  const writes = [
    cacheStoreSnapshot(store.id, store),
    reconcileCachedStoreScopedRecords("categories", store.id, categories, { preserveLocalDirty: false }),
  ];
  // A full device goes on with what is on the screen.
  for (const write of writes) write.catch(() => {});
}
