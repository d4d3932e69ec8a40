import { lazy, Suspense, useEffect } from "react";
import { envios99PortalUrl } from "../../core/settings/deploymentSettings";
import { LocalReversalsPanel } from "../../local-first/sync-center/LocalReversalsPanel";
import { openWithoutReferrer } from "../../ui/openInNewWindow";
import { copyTextToClipboard } from "../services/copyText";
import { useSession } from "../state/session";
import { useSyncCenter } from "../state/syncCenter";
import { ChangeRemedies } from "./ChangeRemedies";
import { StockNotes } from "./StockNotes";
import SyncCenterScreen from "./SyncCenterScreen";
import { loadReversalOperations, loadSyncCenterItems } from "./syncCenter";
import { discardPendingFromReview, markReversalForManualReview, retryReversalOperation } from "./syncCenterActions";
import { followOutbox } from "./watchOutbox";

const QrPendingSyncReview = lazy(() => import("../../local-first/sync-center/QrPendingSyncReview"));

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
  useFreshList(isCenterOpen || isPendingReviewOpen, loadSyncCenterItems);
  return (
    <>
      {/* People open it where there is no network to load it. */}
      {isCenterOpen && <SyncCenterScreen />}
      {/* A void that somebody looked at in another store is none of this one's. */}
      <Reversals key={storeId} canManage={canManageStoreSettings} />
      {isPendingReviewOpen && (
        <Suspense>
          <PendingReview storeId={storeId} />
        </Suspense>
      )}
    </>
  );
}

/** Also there while it is closed: it keeps what somebody had chosen. People open it where there is no network to load it. */
function Reversals({ canManage }: { canManage: boolean }) {
  const isOnline = useSession((session) => session.isOnline);
  const { isReversalsPanelOpen, reversals, isLoadingReversals, retryingReversalId } = useSyncCenter();
  useFreshList(isReversalsPanelOpen, loadReversalOperations);
  return (
    <LocalReversalsPanel
      isOpen={isReversalsPanelOpen}
      onClose={() => useSyncCenter.setState({ isReversalsPanelOpen: false })}
      operations={reversals}
      isOnline={isOnline}
      canManage={canManage}
      loading={isLoadingReversals}
      retryingId={retryingReversalId}
      onRefresh={() => loadReversalOperations()}
      onRetry={retryReversalOperation}
      onMarkManualReview={markReversalForManualReview}
      onOpen99Envios={envios99PortalUrl ? () => openWithoutReferrer(envios99PortalUrl) : undefined}
      onCopyText={copyTextToClipboard}
    />
  );
}

function PendingReview({ storeId }: { storeId: string }) {
  const { items, isLoading } = useSyncCenter();
  const isOnline = useSession((session) => session.isOnline);
  const profileId = useSession(({ selectedProfile }) => selectedProfile?.id ?? "");
  return (
    <QrPendingSyncReview
      isOpen
      onClose={() => useSyncCenter.setState({ isPendingReviewOpen: false })}
      {...{ items, storeId, profileId, loading: isLoading }}
      onDiscard={discardPendingFromReview}
      renderRemedies={(operation) => <ChangeRemedies operation={operation} isOnline={isOnline} />}
    >
      <StockNotes storeId={storeId} />
    </QrPendingSyncReview>
  );
}

/** What is sent while somebody looks goes from the list. */
function useFreshList(isOpen: boolean, load: typeof loadSyncCenterItems | typeof loadReversalOperations): void {
  useEffect(() => (isOpen ? followOutbox(() => load({ isQuiet: true })) : undefined), [isOpen, load]);
}
