import { create } from "zustand";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import type { SyncCenterView } from "../../local-first/sync-center/LocalSyncCenter";
import type { SyncCenterItem } from "../../local-first/sync-center/syncCenterItems";
import { useSession } from "./session";
import { getActiveStoreId } from "./storeViews";

/** What the screens show that tell of changes the cloud doesn't have. Read anew from the device each time. */
interface SyncCenter {
  isCenterOpen: boolean;
  /** Stays while the centre is closed. */
  view: SyncCenterView;
  items: SyncCenterItem[];
  isLoading: boolean;
  /** The row that a person sends again just now. */
  retryingId: string;
  isRetryingAll: boolean;

  isReversalsPanelOpen: boolean;
  reversals: OutboxOperation[];
  isLoadingReversals: boolean;
  retryingReversalId: string;

  /** True on a device that was admitted with one profile. */
  isPendingReviewOpen: boolean;
}

const closed: SyncCenter = {
  isCenterOpen: false,
  view: { status: "all", module: "all", search: "" },
  items: [],
  // True until the lists are read for the first time.
  isLoading: true,
  retryingId: "",
  isRetryingAll: false,
  isReversalsPanelOpen: false,
  reversals: [],
  isLoadingReversals: true,
  retryingReversalId: "",
  isPendingReviewOpen: false,
};

export const useSyncCenter = create<SyncCenter>(() => closed);

// Another store or account has other changes.
useSession.subscribe((session, previous) => {
  if (getActiveStoreId(session) !== getActiveStoreId(previous)) useSyncCenter.setState(closed);
});
