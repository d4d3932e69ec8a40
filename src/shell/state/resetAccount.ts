import { forgetSettingsDraft } from "../../admin/settings/keptDraft";
import { forgetAllNotices, setConfirmDialog, withdrawNoticeAction } from "../services/notices";
import { emptyBusinessDraft, useBusinessDraft } from "./businessDraft";
import { emptyInbox, useBuyersRecords } from "./buyersInbox";
import { nothingPublished, useCatalogState } from "./catalog";
import { emptyCollections, useCollections } from "./collections";
import { forgetDataRefreshes } from "./dataRefresh";
import { noSummaries, useLocalSummaries } from "./localSummaries";
import { forgetAllLeftOut } from "./oldOrders";
import { forgetPendingDeletions } from "./pendingDeletions";
import { forgetSaleDates } from "./saleDate";
import { emptyAccount, useSession } from "./session";
import { forgetStoreMemories } from "./storeMemory";
import { nothingToSync, useSyncStatus } from "./syncStatus";

let epoch = 0;

/** A number that changes with the account. Answers to questions from before are then dropped. */
export const getAccountEpoch = () => epoch;

/** Empties everything that belongs to an account, so that nothing of it shows in the next one's store. */
export function resetAccount(): void {
  epoch++;
  useSession.setState(emptyAccount);
  useCollections.setState(emptyCollections);
  useSyncStatus.setState(nothingToSync);
  useBusinessDraft.setState(emptyBusinessDraft);
  useCatalogState.setState(nothingPublished);
  useBuyersRecords.setState(emptyInbox);
  forgetSaleDates();
  forgetSettingsDraft();
  forgetDataRefreshes();
  forgetPendingDeletions();
  forgetAllLeftOut();
  forgetStoreMemories();
  useLocalSummaries.setState(noSummaries);
  forgetAllNotices();
  // Open questions and offers are about the account that is gone.
  setConfirmDialog(null);
  withdrawNoticeAction();
}
