import type { TeamProfile } from "../../core/rules/profiles";
import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { useCollections } from "../state/collections";
import { isInviteMode } from "../state/invite";
import { type Session, useSession } from "../state/session";

/**
 * Whether this store is locked for this person. The device then opens it at the choice of profiles, also after a
 * restart and without a network.
 */
export function isProfileSelectorLocked(uid: string, storeId: string): boolean {
  return Boolean(uid && storeId) && readStored(getLockKey(uid, storeId)) === "1";
}

export function setProfileSelectorLocked(uid: string, storeId: string, isLocked = true): void {
  if (!uid || !storeId) return;
  if (isLocked) writeStored(getLockKey(uid, storeId), "1");
  else removeStored(getLockKey(uid, storeId));
}

/** Whether anybody has got into this store since the device came to it. */
export const wasStoreEntered = (uid: string, storeId: string) => readStored(getEntryKey(uid, storeId)) === "1";

export function noteStoreEntered(uid: string, storeId: string, isEntered = true): void {
  if (isEntered) writeStored(getEntryKey(uid, storeId), "1");
  else removeStored(getEntryKey(uid, storeId));
}

/**
 * Who works in a store that is shown anew, given who did last. A lock stays, even if the device was too full to store
 * it. A store that asks at each start who is there trusts nobody from before. Somebody who is choosing a profile goes
 * on choosing, and can still return to their own.
 */
export function resumeProfile(
  uid: string,
  storeId: string,
  lastProfile: TeamProfile | null,
  lastTrustedId = "",
): Pick<Session, "selectedProfile" | "trustedProfileId" | "profileLockActive"> {
  const { profileLockActive, trustedProfileId, isStarting } = useSession.getState();
  const nobody = { selectedProfile: null, trustedProfileId: "", profileLockActive: true };
  if (isProfileSelectorLocked(uid, storeId)) return nobody;
  if (isStarting && asksAtStart(storeId)) {
    // The cloud alone can check a PIN for a device of the staff. Until it answers, whoever had it open goes on with a tap, or
    // would sell nothing until the network is back.
    return isInviteMode() ? { ...nobody, trustedProfileId: lastProfile?.id ?? "" } : nobody;
  }
  if (profileLockActive) return { selectedProfile: null, trustedProfileId, profileLockActive };
  return { selectedProfile: lastProfile, trustedProfileId: lastProfile?.id || lastTrustedId, profileLockActive };
}

function asksAtStart(storeId: string): boolean {
  return useCollections.getState().stores.some((store) => store.id === storeId && store.requireProfileSelection);
}

const getLockKey = (uid: string, storeId: string) => `velm-profile-locked-${uid}-${storeId}`;
const getEntryKey = (uid: string, storeId: string) => `quorvi-store-entered-${uid}-${storeId}`;
