import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { TeamProfile } from "../../core/rules/profiles";
import { isOpenedByItsPin, noteOpenedPin } from "../account/openedPin";
import { isProfileSelectorLocked, setProfileSelectorLocked } from "../account/profileLock";
import { endUnreadNotices } from "../services/notices";
import { type Collections, useCollections } from "../state/collections";
import { type Session, useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/**
 * Which profile the device works under:
 *
 *   open ──> somebody chooses ──> another one, with its PIN
 *     ^             │
 *     └─────────────┘  the one that was open is still trusted: a tap on the own name must never close the till
 */

/** Who worked here last, also once they have locked their profile; empty after a start. */
let lastProfileId = "";
useSession.subscribe(({ selectedProfile }) => {
  if (selectedProfile) lastProfileId = selectedProfile.id;
});

/** Makes the profile the one that everything is recorded under, and this device's own until it is locked. */
export function openProfile(profile: TeamProfile): void {
  setProfileSelectorLocked(getAccountDataOwner(), profile.storeId, false);
  noteOpenedPin(profile);
  // What a colleague hasn't read speaks of their own drawer.
  if (lastProfileId && lastProfileId !== profile.id) endUnreadNotices();
  useSession.setState({
    selectedProfile: profile,
    trustedProfileId: profile.id,
    profileLockActive: false,
    isStarting: false,
  });
}

/** The profile that opens without its PIN. None once it has another, or the store was locked in a window of the device. */
export function findTrustedProfile(
  session: Session = useSession.getState(),
  { profiles }: Pick<Collections, "profiles"> = useCollections.getState(),
): TeamProfile | undefined {
  if (isProfileSelectorLocked(getAccountDataOwner(), getActiveStoreId(session))) return undefined;
  return profiles.find((profile) => profile.id === session.trustedProfileId && isOpenedByItsPin(profile));
}
