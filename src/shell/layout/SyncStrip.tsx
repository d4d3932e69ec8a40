import { useIsCloudSessionReady } from "../state/cloudSession";
import { useInvite } from "../state/invite";
import { useRequests } from "../state/requests";
import { useSession } from "../state/session";
import { useSyncStatus } from "../state/syncStatus";
import { syncLocalOutboxNow } from "../sync/outboxSync";
import { PendingChangesDialog } from "../sync/PendingChangesDialog";
import { StatusStrip } from "./StatusStrip";

interface SyncStripProps {
  storeId: string;
  isRestaurant: boolean;
  canManageStoreSettings: boolean;
}

/** How the open store stands with the cloud. It reads that itself: a sale changes it, and the pages stay as they are. */
export function SyncStrip({ storeId, isRestaurant, canManageStoreSettings }: SyncStripProps) {
  const status = useSyncStatus();
  const isOnline = useSession((session) => session.isOnline);
  const isCloudReady = useIsCloudSessionReady();
  const isInvitedDevice = useInvite(({ session }) => Boolean(session?.ownerUid)) && isCloudReady;
  const isOpen = useRequests(({ isSyncCenterOpen }) => isSyncCenterOpen);
  const open = () => useRequests.setState({ isSyncCenterOpen: true });
  return (
    <>
      <StatusStrip
        status={status}
        isOnline={isOnline}
        isRestaurant={isRestaurant}
        onReview={canManageStoreSettings || isInvitedDevice ? open : undefined}
        onOpenSyncCenter={canManageStoreSettings ? open : undefined}
      />
      {isOpen && (
        <PendingChangesDialog
          storeId={storeId}
          isOnline={isOnline}
          onRetry={syncLocalOutboxNow}
          onClose={() => useRequests.setState({ isSyncCenterOpen: false })}
        />
      )}
    </>
  );
}
