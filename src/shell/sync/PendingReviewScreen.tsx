/*
 * Feeds the shared sync center items to the review window of a device let in with one profile. The
 * window itself decides how to list them; this component supplies the store, the profile, the
 * discard action and the remedies, and passes the stock notes in as children.
 */
import QrPendingSyncReview from "../../local-first/sync-center/QrPendingSyncReview";
import { useSession } from "../state/session";
import { useSyncCenter } from "../state/syncCenter";
import { ChangeRemedies } from "./ChangeRemedies";
import { StockNotes } from "./StockNotes";
import { discardPendingFromReview } from "./syncCenterActions";
import { loadSyncCenterItems } from "./syncCenterLists";
import { useFreshList } from "./useFreshList";

/** On a device that was let in with one profile. */
export default function PendingReviewScreen({ storeId, onClose }: { storeId: string; onClose: () => void }) {
  const { items, isLoading } = useSyncCenter();
  const isOnline = useSession((session) => session.isOnline);
  // With no profile selected the id is an empty string, so the review gets a string in either
  // case.
  const profileId = useSession(({ selectedProfile }) => selectedProfile?.id ?? "");
  useFreshList(true, loadSyncCenterItems, false);
  return (
    <QrPendingSyncReview
      isOpen
      onClose={onClose}
      items={items}
      storeId={storeId}
      profileId={profileId}
      loading={isLoading}
      onDiscard={discardPendingFromReview}
      renderRemedies={(operation) => <ChangeRemedies operation={operation} isOnline={isOnline} />}
    >
      <StockNotes storeId={storeId} />
    </QrPendingSyncReview>
  );
}
