/*
 * Puts a boot state kept on the device into the collections and the session. The records are
 * merged in first, so that they are there when the session names the active store and profile. A
 * developerClient already in the session wins over the kept one.
 */
import type { LocalBootState } from "../../local-first/bootStateRules";
import { resumeProfile } from "../account/profileLock";
import { mergeRowsIntoState } from "../state/collections";
import { useSession } from "../state/session";
import { rememberLastStore } from "./lastStore";

/** Shows the store as it was left. A locked profile stays locked. */
export function applyLocalBootState(state: LocalBootState): void {
  const { authUid, activeStoreId, activeProfile, trustedProfileId } = state;
  // Without a list, the open store is still shown.
  mergeRowsIntoState("stores", state.stores.length ? state.stores : [state.activeStore]);
  mergeRowsIntoState("users", [{ ...state.currentUserData, id: authUid }]);
  mergeRowsIntoState("profiles", state.profiles);
  useSession.setState(({ developerClient }) => ({
    currentUserData: state.currentUserData,
    activeStoreId,
    needsBusinessSetup: false,
    developerClient: developerClient ?? state.developerClient,
    ...resumeProfile(authUid, activeStoreId, activeProfile, trustedProfileId),
  }));
  rememberLastStore(authUid, activeStoreId);
}
