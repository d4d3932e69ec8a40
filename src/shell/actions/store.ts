import { getDoc } from "firebase/firestore";
import { createBusinessProfileActions } from "../../admin/businessProfile/applyBusinessProfile";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { accountDoc } from "../../core/backend/accountPaths";
import { cacheStoreSnapshot } from "../../local-first/storeSnapshots";
import { isProfileSelectorLocked, noteStoreEntered } from "../account/profileLock";
import { loadProfiles } from "../loading/teamProfiles";
import { showNotification } from "../services/notices";
import { canReachCloud } from "../state/cloudSession";
import { mergeRowsIntoState, useCollections } from "../state/collections";
import { setActiveTab } from "../state/navigation";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getActiveStore, getActiveStoreId } from "../state/storeViews";
import { leaveProfile, lockCurrentProfile } from "./device";
import { removeStoreFromState, updateStoreInState } from "./record";

/** Opens another store of the account. One that was locked on this device is still locked. */
export function onActiveStoreChange(storeId: string): void {
  const profileLockActive = isProfileSelectorLocked(getAccountDataOwner(), storeId);
  useSession.setState({ activeStoreId: storeId, profileLockActive, areProfilesKnown: false });
  if (storeId) void loadProfiles(storeId);
}

/** Goes to another store of the account, with whoever is at the device. */
export function moveToStore(storeId: string): void {
  const { profileLockActive: wasLocked } = useSession.getState();
  noteStoreEntered(getAccountDataOwner(), storeId, false);
  onActiveStoreChange(storeId);
  // Before a locked store nobody has said who they are, and they would be taken for the next one's administrator.
  if (wasLocked) lockCurrentProfile();
  else leaveProfile();
}

/**
 * Leaves a deleted store. Without a next one the account has none left. Somebody who works in another store stays
 * there.
 */
export function onStoreDeleted(nextStoreId: string, deletedStoreId: string): void {
  const wasOpen = getActiveStoreId(useSession.getState()) === deletedStoreId;
  removeStoreFromState(deletedStoreId);
  useSession.setState(({ currentUserData: user }) => ({
    // A user whose store is gone belongs to the next one.
    currentUserData: user?.storeId === deletedStoreId ? { ...user, storeId: nextStoreId } : user,
  }));
  if (!wasOpen) return;
  moveToStore(nextStoreId);
  setActiveTab("pos");
}

/** Reads the open store's record anew. */
export async function refreshActiveStore(): Promise<{ status: "skipped" | "missing" | "refreshed" }> {
  const storeId = getActiveStoreId(useSession.getState());
  if (!storeId || !canReachCloud()) return { status: "skipped" };
  const epoch = getAccountEpoch();
  const answer = await getDoc(accountDoc("stores", storeId)).catch(() => null);
  if (epoch !== getAccountEpoch()) return { status: "skipped" };
  if (!answer?.exists()) return { status: "missing" };
  const store = { ...answer.data(), id: storeId };
  mergeRowsIntoState("stores", [store]);
  void cacheStoreSnapshot(storeId, store).catch(() => {});
  return { status: "refreshed" };
}

export const { applyBusinessProfile } = createBusinessProfileActions({
  getStore: () => getActiveStore(useSession.getState(), useCollections.getState()),
  onStoreChanged: (storeId, patch) => updateStoreInState(storeId, (store) => ({ ...store, ...patch })),
  showNotification,
});
