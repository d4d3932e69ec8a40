import { useEffect } from "react";
import type { SyncedCollection } from "../../core/backend/collectionSettings";
import { readStored } from "../../core/runtime/deviceStorage";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { useCanReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { type LocalBootStatus, useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

const mainCollections: readonly SyncedCollection[] = [
  ...(["inventory", "customers", "orders", "sales", "finances", "layaways", "saved_carts"] as const),
];

const START_AFTER_MS = 900;
const RECOVER_AGAIN_MS = 900_000;

/**
 * Each store is recovered once while the application runs, and again if the line was lost before everything had come.
 */
const recoveries = new Map<string, "begun" | "broken-off">();

/**
 * Somebody has lost their phone, and signs in on another. The open page gets its own lists first; this brings the rest, so
 * that the next page opens at once, and the shop can be run without a network from then on.
 */
export function useEmptyDeviceRecovery(): void {
  const uid = useSession(({ authUser }) => authUser?.uid ?? "");
  const storeId = useSession(getActiveStoreId);
  const isNewHere = useSession((session) => !session.needsBusinessSetup && beganWithoutCopy(session.localBootStatus));
  const isStoreKnown = useCollections(({ stores }) => stores.some(({ id }) => id === storeId));
  const mayRecover = useCanReachCloud() && isNewHere && isStoreKnown;
  useEffect(() => {
    const key = `${uid}:${storeId}`;
    if (!mayRecover || recoveries.get(key) === "begun") return;
    const isBrokenOff = recoveries.has(key);
    let isOver = false;
    const recover = async () => {
      // What the open page reads meanwhile doesn't count: the device is still empty.
      if (!isBrokenOff && !(await isDeviceEmpty(storeId))) return;
      await new Promise((resolve) => setTimeout(resolve, START_AFTER_MS));
      if (isOver) return;
      const { getRecoveryKey, recoverFromCloud } = await import("../loading/manualRefresh");
      const lastAt = Date.parse(readStored(getRecoveryKey(uid, storeId)) ?? "");
      if (isOver || (!isBrokenOff && Date.now() - lastAt < RECOVER_AGAIN_MS)) return;
      recoveries.set(key, "begun");
      const result = await recoverFromCloud();
      if (isOver && result?.lastResult !== "success") recoveries.set(key, "broken-off");
    };
    recover().catch((error) => console.warn("The store couldn't be brought to this device:", error));
    return () => {
      isOver = true;
    };
  }, [mayRecover, uid, storeId]);
}

const beganWithoutCopy = ({ source, cacheAgeMs }: LocalBootStatus) =>
  cacheAgeMs === null || source === "remote" || source === "miss" || source === "offline-miss";

async function isDeviceEmpty(storeId: string): Promise<boolean> {
  const states = await Promise.all(mainCollections.map((name) => readCollectionSyncState(storeId, name)));
  return states.every((state) => !state?.baselineComplete);
}
