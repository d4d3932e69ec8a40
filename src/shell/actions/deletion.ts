/*
 * Connects the administration's deletion logic with this app: its session, collections, outbox,
 * sync markers and notices. The functions handed over answer three things: who may delete, how the
 * cloud and the outbox are dealt with meanwhile, and what the page does once something is gone.
 * State is read at the moment of each call, so a change of profile, store or connection counts at
 * once.
 */
import { signOut } from "firebase/auth";
import { storeFormatCollections } from "../../admin/deletion/accountRemoval";
import { createDeletionActions } from "../../admin/deletion/deletionActions";
import { backendAuth } from "../../core/backend/backendAuth";
import { hasProfilePermission } from "../../core/rules/permissions";
import { announceOutboxChange } from "../../local-first/outbox";
import { listLocalSyncModules } from "../../local-first/sync/moduleMarkers";
import { withClosedStores } from "../account/closedStores";
import { refreshLocalSummaries } from "../loading/localSummaries";
import { touchLocalSyncMarkers } from "../services/localSyncMarkers";
import { setConfirmDialog, showNotification } from "../services/notices";
import { resetForNewAccountStart } from "../setup/resetForNewAccountStart";
import { canReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { isAccountOwner } from "../state/openStore";
import { useSession } from "../state/session";
import { getEffectiveProfile, isMatrixAdmin } from "../state/storeViews";
import { withSettledOutbox } from "../sync/outboxSync";
import { dropDeletedRecords, emptyStoreInState } from "./record";
import { onStoreDeleted } from "./store";
import { onProfileRemoved } from "./team";

/** What the administration deletes for good: a profile with its records, a store's data, a store, the account. */
export const deletionActions = createDeletionActions({
  getCollections: useCollections.getState,
  getAccountUid: () => useSession.getState().authUser?.uid ?? "",
  // Emptying a store takes an administrator. A profile, a store or the account also takes the
  // account's owner. So an administrator who isn't the owner may format a store but not delete it.
  mayDelete(what) {
    const session = useSession.getState();
    if (what === "store data") return isMatrixAdmin(session);
    const profile = getEffectiveProfile(session, useCollections.getState());
    const mayAdminister =
      what === "profile" ? hasProfilePermission(profile, "profiles_manage") : isMatrixAdmin(session);
    return mayAdminister && isAccountOwner(session);
  },
  canReachCloud: () => canReachCloud(),
  withSettledOutbox,
  withClosedStores,
  // Other devices follow markers by module, not by collection, so the names are translated first.
  announceDeletion: (storeId, collectionNames) =>
    touchLocalSyncMarkers(listLocalSyncModules(collectionNames), { storeId, reason: "delete" }),
  onRecordsDeleted: dropDeletedRecords,
  onProfileRemoved,
  onStoreFormatted(storeId) {
    // Clears only the collections that formatting covers, so the store's own record and its
    // profiles stay in the lists.
    emptyStoreInState(storeId, storeFormatCollections);
    // The refused changes of deleted stores are gone too, and must no longer be shown as waiting.
    announceOutboxChange();
    // Not awaited: the formatting is finished without the new totals.
    void refreshLocalSummaries({ storeId, source: "store-format" });
  },
  onStoreDeleted,
  async onAccountDeleted() {
    // Signing out comes first. If it fails, the page isn't reset for a new account.
    await signOut(backendAuth);
    resetForNewAccountStart();
  },
  showNotification,
  setConfirmDialog,
});
