import { lazy, Suspense } from "react";
import { waitForIdlePage } from "../core/runtime/idlePage";
import { useInviteRestore } from "./access/useInviteRestore";
import { useAccountStores } from "./actions/accountStores";
import { usePendingDeletions } from "./actions/deleteRecordWithUndo";
import { useMultiStoreAccess } from "./actions/multiStoreAccess";
import { useSelectedProfileRule } from "./actions/selectedProfile";
import { useBootRecord } from "./boot/currentBootState";
import { useBoot } from "./boot/useBoot";
import { useAccountPresence } from "./services/accountPresence";
import { useAppLifecycle } from "./services/appLifecycle";
import { useShellBackNavigation } from "./services/backNavigation";
import { useDebugSummary } from "./services/debugSummary";
import { useDeviceMemory } from "./services/deviceMemory";
import { useEmptyDeviceRecovery } from "./services/emptyDevice";
import { useMenuDrafts } from "./services/handOffs";
import { useProfilePresence } from "./services/profilePresence";
import { useStoragePersistence } from "./services/storagePersistence";
import { useStoreCurrency } from "./services/storeCurrency";
import { useOutboxSync } from "./sync/outboxSync";
import { useOutboxUpkeep } from "./sync/outboxUpkeep";

/** Nobody waits for these, and a device that can't load them sells all the same. */
const LaterServices = lazy(() =>
  waitForIdlePage({ limitMs: 10_000, fallbackMs: 1_500 })
    .then(() => import("./LaterServices"))
    .catch(() => ({ default: () => null })),
);

/**
 * Everything that works for the open account: it opens the store, and keeps its data right. The sign-in page does
 * without this code.
 */
export default function AccountServices() {
  useBoot();
  useBootRecord();
  useInviteRestore();
  useSelectedProfileRule();
  useMultiStoreAccess();
  useDeviceMemory();
  useMenuDrafts();
  useAccountStores();
  useAccountPresence();
  useProfilePresence();
  useEmptyDeviceRecovery();
  useOutboxUpkeep();
  useOutboxSync();
  useAppLifecycle();
  useDebugSummary();
  useStoragePersistence();
  usePendingDeletions();
  useStoreCurrency();
  return (
    <>
      <BackNavigation />
      <Suspense>
        <LaterServices />
      </Suspense>
    </>
  );
}

/** A component of its own, so that a change of page doesn't run all the other services again. */
function BackNavigation() {
  useShellBackNavigation();
  return null;
}
