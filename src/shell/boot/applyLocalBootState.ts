import type { LocalBootState } from "../../local-first/bootStateRules";
import { isProfileSelectorLocked } from "../account/profileLock";
import { mergeRowsIntoState } from "../state/collections";
import { useSession } from "../state/session";
import { rememberLastStore } from "./lastStore";

/** Shows the store as it was left. A locked profile stays locked. */
export function applyLocalBootState(state: LocalBootState): void {
  const { authUid, activeStoreId, activeProfile } = state;
  mergeRowsIntoState("stores", state.stores.length ? state.stores : [state.activeStore]);
  mergeRowsIntoState("users", [{ ...state.currentUserData, id: authUid }]);
  mergeRowsIntoState("profiles", state.profiles);
  const isLocked = isStoreLocked(authUid, activeStoreId);
  useSession.setState(({ developerClient }) => ({
    currentUserData: state.currentUserData,
    activeStoreId,
    needsBusinessSetup: false,
    developerClient: developerClient ?? state.developerClient,
    profileLockActive: isLocked,
    selectedProfile: isLocked ? null : activeProfile,
    trustedProfileId: isLocked ? "" : activeProfile?.id || state.trustedProfileId,
  }));
  rememberLastStore(authUid, activeStoreId);
}

/** The screen's own lock counts too: a full device can't note it. */
export function isStoreLocked(uid: string, storeId: string): boolean {
  return useSession.getState().profileLockActive || isProfileSelectorLocked(uid, storeId);
}
