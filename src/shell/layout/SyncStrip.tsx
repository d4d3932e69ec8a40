import { useIsValidatedInvitedDevice } from "../state/cloudSession";
import { useManualRefresh } from "../state/dataRefresh";
import { useSession } from "../state/session";
import { useSyncStatus } from "../state/syncStatus";
import { SyncScreens } from "../sync/SyncScreens";
import { openPendingSyncReview, openSyncCenter } from "../sync/syncCenter";
import { StatusStrip } from "./StatusStrip";

interface SyncStripProps {
  storeId: string;
  isRestaurant: boolean;
  canManageStoreSettings: boolean;
}

/** How the open store stands with the cloud. It reads that itself: a sale changes it, and the pages stay as they are. */
export function SyncStrip({ storeId, isRestaurant, canManageStoreSettings }: SyncStripProps) {
  const status = useSyncStatus();
  const refreshStep = useManualRefresh(({ running, step }) => (running ? step : null));
  const isOnline = useSession((session) => session.isOnline);
  const isInvitedDevice = useIsValidatedInvitedDevice();
  return (
    <>
      <StatusStrip
        status={status}
        refreshStep={refreshStep}
        isOnline={isOnline}
        isRestaurant={isRestaurant}
        onReview={canManageStoreSettings || isInvitedDevice ? openPendingSyncReview : undefined}
        onOpenSyncCenter={canManageStoreSettings ? openSyncCenter : undefined}
      />
      <SyncScreens {...{ storeId, canManageStoreSettings, isInvitedDevice }} />
    </>
  );
}
