import { Suspense, useState } from "react";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { useSyncCenter } from "../state/syncCenter";

const SyncCenterScreen = lazyWindow(() => import("./SyncCenterScreen"));
const ReversalsScreen = lazyWindow(() => import("./ReversalsScreen"));
const PendingReviewScreen = lazyWindow(() => import("./PendingReviewScreen"));

interface SyncScreensProps {
  storeId: string;
  canManageStoreSettings: boolean;
  /** The store let this device in with one profile, and the cloud has confirmed that. */
  isInvitedDevice: boolean;
}

/** The windows that tell of what the cloud doesn't have, over whatever page is open. */
export function SyncScreens({ storeId, canManageStoreSettings, isInvitedDevice }: SyncScreensProps) {
  const isCenterOpen = useSyncCenter((center) => center.isCenterOpen);
  const isPendingReviewOpen = useSyncCenter((center) => center.isPendingReviewOpen) && isInvitedDevice;
  return (
    <>
      {isCenterOpen && (
        <Suspense>
          <SyncCenterScreen onClose={() => useSyncCenter.setState({ isCenterOpen: false })} />
        </Suspense>
      )}
      {/* A void that somebody looked at in another store is none of this one's. */}
      <Reversals key={storeId} canManage={canManageStoreSettings} />
      {isPendingReviewOpen && (
        <Suspense>
          <PendingReviewScreen
            storeId={storeId}
            onClose={() => useSyncCenter.setState({ isPendingReviewOpen: false })}
          />
        </Suspense>
      )}
    </>
  );
}

/** The panel stays once it was open, so that it keeps what somebody had chosen. */
function Reversals({ canManage }: { canManage: boolean }) {
  const isOpen = useSyncCenter((center) => center.isReversalsPanelOpen);
  const [wasOpen, setWasOpen] = useState(false);
  if (isOpen && !wasOpen) setWasOpen(true);
  return (
    wasOpen && (
      <Suspense>
        <ReversalsScreen
          canManage={canManage}
          onClose={() => useSyncCenter.setState({ isReversalsPanelOpen: false })}
        />
      </Suspense>
    )
  );
}
