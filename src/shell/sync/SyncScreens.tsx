import { useEffect } from "react";
import { useSyncCenter } from "../state/syncCenter";
import { PendingChangesDialog } from "./PendingChangesDialog";
import { loadReversalOperations, loadSyncCenterItems } from "./syncCenter";
import { followOutbox } from "./watchOutbox";

/** The windows that tell of what the cloud doesn't have, over whatever page is open. */
export function SyncScreens({ storeId }: { storeId: string }) {
  const isCenterOpen = useSyncCenter((center) => center.isCenterOpen);
  const isPendingReviewOpen = useSyncCenter((center) => center.isPendingReviewOpen);
  const isReversalsPanelOpen = useSyncCenter((center) => center.isReversalsPanelOpen);
  useFreshList(isCenterOpen || isPendingReviewOpen, loadSyncCenterItems);
  useFreshList(isReversalsPanelOpen, loadReversalOperations);
  return (
    (isCenterOpen || isPendingReviewOpen) && (
      <PendingChangesDialog
        storeId={storeId}
        onClose={() => useSyncCenter.setState({ isCenterOpen: false, isPendingReviewOpen: false })}
      />
    )
  );
}

/** What is sent while somebody looks goes from the list. */
function useFreshList(isOpen: boolean, load: typeof loadSyncCenterItems | typeof loadReversalOperations): void {
  useEffect(() => (isOpen ? followOutbox(() => load({ isQuiet: true })) : undefined), [isOpen, load]);
}
