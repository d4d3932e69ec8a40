import { onSnapshot } from "firebase/firestore";
import { useEffect } from "react";
import { accountDoc } from "../../core/backend/accountPaths";
import { countFirestoreListener } from "../../core/diagnostics/firestoreDebug/listenerTrackers";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { isSameValue } from "../../core/rules/fingerprint";
import { asArray } from "../../core/rules/text";
import { dropPendingMarks } from "../../local-first/recordStamps";
import { refreshStores } from "../actions/accountStores";
import { useAnsweredStore } from "../state/answeredStore";
import { useCanReachCloud } from "../state/cloudSession";
import { mergeRowsIntoState, useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { syncRemoteChanges } from "./remoteChanges";

/**
 * Follows the open store's record in the cloud, whoever changes it. Until the device is let in, it would be refused. Each
 * connection asks anew: the last answer can't tell what was missed since.
 */
export function useLiveStore(): void {
  const storeId = useSession(getActiveStoreId);
  const canFollow = useCanReachCloud() && storeId !== "";
  useEffect(() => {
    if (!canFollow) return;
    const listener = countFirestoreListener({
      key: `active-store:${storeId}`,
      module: "active-store",
      collectionPath: `account/stores/${storeId}`,
    });
    const stop = onSnapshot(
      accountDoc("stores", storeId),
      (snapshot) => {
        listener.countSnapshot(1);
        if (!snapshot.metadata.fromCache) useAnsweredStore.setState(storeId);
        if (snapshot.exists()) takeOverStore(storeId, { ...snapshot.data(), id: storeId });
        else if (!snapshot.metadata.fromCache) void refreshStores();
      },
      // Without access or a network, the store stays as the device knows it.
      () => {},
    );
    return () => {
      stop();
      listener.close();
    };
  }, [canFollow, storeId]);
}

/**
 * Takes over the cloud's record of the store. Each sale of another till changes its markers and its time, which alone
 * must not redraw anything.
 */
function takeOverStore(storeId: string, { localSync, ...cloudRecord }: StoreRecord): void {
  const held = useCollections.getState().stores.find(({ id }) => id === storeId);
  const record = { ...cloudRecord, ...readCategories(held, cloudRecord) };
  const isNew = ([field, value]: [string, unknown]) => field !== "updatedAt" && !isSameValue(held?.[field], value);
  if (Object.entries(record).some(isNew)) mergeRowsIntoState("stores", [record]);
  void syncRemoteChanges(storeId, (localSync as { modules?: unknown } | undefined)?.modules);
}

/** The cloud's categories, with those that were made here and may still be on their way. */
function readCategories(held: StoreRecord | undefined, { catalogCategories }: StoreRecord): Partial<StoreRecord> {
  const known = asArray(catalogCategories).map((category) => dropPendingMarks(toFields(category)));
  const unsent = asArray(held?.catalogCategories).filter((category) => {
    const { id, localFirst } = toFields(category);
    return toFields(localFirst).pendingSync === true && known.every((sent) => sent.id !== id);
  });
  return known.length || unsent.length ? { catalogCategories: [...known, ...unsent] } : {};
}
