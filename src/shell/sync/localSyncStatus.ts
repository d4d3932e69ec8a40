import { useEffect } from "react";
import { startNativeSyncGuard, stopNativeSyncGuard } from "../../core/native/guards";
import { getOutboxLane, listQueuedChanges } from "../../local-first/outboxQueue";
import { readWaitingReversals } from "../../local-first/sync-center/readSyncCenter";
import { summarizeReversalQueue } from "../../local-first/sync-center/reversalQueue";
import { listStockNotes } from "../../pos/sync/stockNotes";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { updateSyncStatus, useSyncStatus } from "../state/syncStatus";
import { watchOutbox } from "./watchOutbox";

const SLOW_AFTER_MS = 4_000;

/** Keeps count of what waits on the device. */
export function useLocalSyncStatus(storeId: string): void {
  useEffect(() => watchOutbox(() => refreshLocalSyncStatus(storeId)), [storeId]);
}

export async function refreshLocalSyncStatus(storeId: string): Promise<void> {
  const queue = storeId ? await listQueuedChanges(storeId).catch(() => null) : [];
  const stockNotes = storeId ? await listStockNotes(storeId).catch(() => []) : [];
  const reversals = await readWaitingReversals(queue ?? []).catch(() => []);
  // If the device can't be read just now, the last known state stays.
  if (!queue || getActiveStoreId(useSession.getState()) !== storeId) return;
  // Each chat message shows by itself whether it was sent.
  const changes = queue.filter((change) => getOutboxLane(change) === "business" || change.status === "conflict");
  const refused = changes.filter(({ status }) => status === "conflict");
  const failed = changes.filter(({ status }) => status === "failed");
  const { active, manualReview } = summarizeReversalQueue(reversals);
  updateSyncStatus({
    pendingCount: changes.length,
    unsentCount: changes.length - refused.length,
    syncIssueCount: refused.length + failed.length,
    stockNoteCount: stockNotes.length,
    reversals: { active, manualReview },
  });
}

/**
 * Says so when changes have waited for some seconds though there is a network, also while the cloud hasn't confirmed who
 * sends them: behind a router that has lost its own line it never does, and a day's sales would wait in silence.
 */
export function useSlowSyncNotice(isOnline: boolean): void {
  const isWaiting = useSyncStatus(({ unsentCount, syncIssueCount }) => unsentCount > 0 && syncIssueCount === 0);
  useEffect(() => {
    if (!isOnline || !isWaiting) return;
    const timer = setTimeout(() => updateSyncStatus({ isSlow: true }), SLOW_AFTER_MS);
    return () => {
      clearTimeout(timer);
      updateSyncStatus({ isSlow: false });
    };
  }, [isOnline, isWaiting]);
}

/** Android lets the application go on in the background for as long as something waits. */
export function useNativeSyncGuard(): void {
  useEffect(
    () =>
      useSyncStatus.subscribe(({ unsentCount }, before) => {
        if (unsentCount === before.unsentCount) return;
        void (unsentCount > 0 ? startNativeSyncGuard({ pendingCount: unsentCount }) : stopNativeSyncGuard());
      }),
    [],
  );
}
