/*
 * Prepares the open store for use without a network, shortly after it opens in an installed
 * application. Two memories keep this from repeating: a set for the current run, which also holds
 * failures, and the device's storage, which holds successes across starts. The effect decides and
 * sets the timer; the preparation then reports its progress through the offline state.
 */
import { useEffect } from "react";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { BUILD_ID } from "../../core/settings/buildInfo";
import { getPwaInstallState } from "../../local-first/sync-center/offlineReadiness";
import { showOfflineState } from "../state/backups";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

const START_AFTER_MS = 1_500;

/** What was tried. After a failure, only the next start of the application tries again. */
const tried = new Set<string>();

/** Somebody who installs Quorvi counts on it without a network: each new build is brought to the device by itself. */
export function useAutomaticPreparation(): void {
  const uid = useSession(({ authUser }) => authUser?.uid || "anon");
  const storeId = useSession(getActiveStoreId);
  const isOpen = useSession(
    ({ isOnline, authLoading, needsBusinessSetup }) => isOnline && !authLoading && !needsBusinessSetup,
  );
  const isStoreKnown = useCollections(({ stores }) => stores.some(({ id }) => id === storeId));
  useEffect(() => {
    // Another user, store or build gives another key, and with it a new preparation.
    const key = `quorvi-auto-offline-prep-${uid}-${storeId}-${BUILD_ID}`;
    const mayPrepare = isOpen && isStoreKnown && getPwaInstallState().installed;
    if (!mayPrepare || tried.has(key) || readStored(key) === "done") return;
    const timer = setTimeout(() => {
      // Marked when the timer fires, not when it is set: a store left within 1.5 seconds isn't
      // used up and can be prepared on the next visit.
      tried.add(key);
      void prepare(storeId, key);
    }, START_AFTER_MS);
    return () => clearTimeout(timer);
  }, [uid, storeId, isOpen, isStoreKnown]);
}

async function prepare(storeId: string, key: string): Promise<void> {
  showOfflineState({ loading: true, autoPreparing: true });
  try {
    // Loaded inside the try, so that a module that can't be fetched counts as a failed preparation
    // too.
    const { prepareStore } = await import("../actions/offlineStatus");
    const { preparedAt } = await prepareStore(storeId);
    // Written only once the preparation has succeeded; a failure leaves the key unset for the next
    // start.
    writeStored(key, "done");
    writeStored(`${key}:at`, preparedAt);
  } catch (error) {
    console.warn("The installed application could not be prepared:", error);
  } finally {
    showOfflineState({ loading: false, autoPreparing: false });
  }
}
