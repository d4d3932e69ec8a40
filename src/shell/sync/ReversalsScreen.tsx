/*
 * Connects the reversals panel to the sync center state: the list, its loading flag and the id
 * being retried are read from there, and the retry and review actions come from the sync center
 * actions. The button for the shipping portal is wired only where a portal is configured.
 */
import { LocalReversalsPanel } from "../../local-first/sync-center/LocalReversalsPanel";
import { hasPortal, portalAddresses } from "../../shipping/account/portalAddresses";
import { openWithoutReferrer } from "../../ui/openInNewWindow";
import { copyTextToClipboard } from "../services/copyText";
import { useSession } from "../state/session";
import { useSyncCenter } from "../state/syncCenter";
import { markReversalForManualReview, retryReversalOperation } from "./syncCenterActions";
import { loadReversalOperations } from "./syncCenterLists";
import { useFreshList } from "./useFreshList";

export default function ReversalsScreen({ canManage, onClose }: { canManage: boolean; onClose: () => void }) {
  const isOnline = useSession((session) => session.isOnline);
  const { isReversalsPanelOpen, reversals, isLoadingReversals, retryingReversalId } = useSyncCenter();
  // The open flag is passed instead of true because this screen stays mounted after the panel
  // closes, so being mounted doesn't mean being seen.
  useFreshList(isReversalsPanelOpen, loadReversalOperations);
  return (
    <LocalReversalsPanel
      isOpen={isReversalsPanelOpen}
      onClose={onClose}
      operations={reversals}
      isOnline={isOnline}
      canManage={canManage}
      loading={isLoadingReversals}
      retryingId={retryingReversalId}
      onRefresh={() => loadReversalOperations()}
      onRetry={retryReversalOperation}
      onMarkManualReview={markReversalForManualReview}
      onOpen99Envios={hasPortal ? () => openWithoutReferrer(portalAddresses.home) : undefined}
      onCopyText={copyTextToClipboard}
    />
  );
}
