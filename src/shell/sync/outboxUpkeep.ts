/*
 * Tidies a store's outbox when the store is opened, through two independent effects of one hook. A
 * failure in either ends as a console warning.
 */
import { useEffect } from "react";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import { repairOrphanedOutboxFailuresOnce } from "../../local-first/outboxRepair";
import { shortenSentSalesOnce } from "../../local-first/sentSales";
import { recoverPendingLocalTransactionsOnce } from "../../pos/sync/pendingRecovery";
import { useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/** Puts right what waits on the device when a store is opened. Without it the rest is sent all the same. */
export function useOutboxUpkeep(): void {
  const storeId = useSession(getActiveStoreId);
  const isInvitedDevice = useInvite(({ session }) => Boolean(session?.ownerUid));
  useEffect(() => {
    // Sales are shortened only after the recovery has succeeded and the page is idle. If the
    // recovery fails, the chain goes straight to the warning.
    recoverPendingLocalTransactionsOnce(storeId)
      .then(() => waitForIdlePage({ limitMs: 20_000, fallbackMs: 5_000 }))
      .then(() => shortenSentSalesOnce(storeId))
      .catch(tellProblem);
  }, [storeId]);
  // An effect of its own, so a device that turns out to be invited later doesn't repeat the
  // recovery.
  useEffect(() => {
    if (isInvitedDevice) repairOrphanedOutboxFailuresOnce(storeId).catch(tellProblem);
  }, [storeId, isInvitedDevice]);
}

function tellProblem(error: unknown): void {
  console.warn("What waits for the cloud could not be checked:", error);
}
