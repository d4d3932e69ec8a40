import { useBetweenPresses } from "../../ui/gestures/useBetweenPresses";
import { useIsValidatedInvitedDevice } from "../state/cloudSession";
import { useManualRefresh } from "../state/dataRefresh";
import { useNavigation } from "../state/navigation";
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

/** Shows how the open store stands with the cloud. It reads that itself, so that a sale doesn't redraw the pages. */
export function SyncStrip({ storeId, isRestaurant, canManageStoreSettings }: SyncStripProps) {
  const status = useBetweenPresses(useSyncStatus());
  const refreshStep = useBetweenPresses(useManualRefresh(({ running, step }) => (running ? step : null)));
  const isOnline = useBetweenPresses(useSession((session) => session.isOnline));
  const page = useNavigation(({ activeTab }) => activeTab);
  const isInvitedDevice = useIsValidatedInvitedDevice();
  return (
    <>
      <StatusStrip
        page={page}
        status={status}
        refreshStep={refreshStep}
        isOnline={isOnline}
        isRestaurant={isRestaurant}
        onReview={canManageStoreSettings || isInvitedDevice ? openPendingSyncReview : undefined}
        onOpenSyncCenter={canManageStoreSettings ? openSyncCenter : undefined}
      />
      <SyncScreens
        storeId={storeId}
        canManageStoreSettings={canManageStoreSettings}
        isInvitedDevice={isInvitedDevice}
      />
    </>
  );
}
