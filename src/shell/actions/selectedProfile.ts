import { useEffect } from "react";
import { useShallow } from "zustand/react/shallow";
import type { TeamProfile } from "../../core/rules/profiles";
import { isOpenedByItsPin, noteOpenedPin } from "../account/openedPin";
import { useCollections } from "../state/collections";
import { type InviteSession, useInvite } from "../state/invite";
import { type Session, useSession } from "../state/session";
import { getActiveStoreId, getEffectiveProfile } from "../state/storeViews";
import { askForNewPin, leaveProfile, lockDeletedProfile } from "./device";
import { isMultiStoreProfile } from "./multiStoreAccess";

/**
 * Whoever works here goes on with the rights that they have by now. An invited device hears them with its own access.
 *
 * Nobody works in a store under a profile of another one, or under one that was deleted. In place of a deleted profile the
 * store would open as its administrator's: it is locked. So is one whose profile has another PIN than the one that opened
 * it here, also where its owner works alone and has chosen none.
 */
export function useSelectedProfileRule(): void {
  const { stores, profiles } = useCollections(useShallow(({ stores, profiles }) => ({ stores, profiles })));
  const invited = useInvite(({ session }) => session);
  const place = useSession((session) => findSelectedProfile(session, profiles, invited));
  const atWork = useSession((session) => {
    const profile = getEffectiveProfile(session, { stores, profiles });
    return profiles.find(({ id }) => id === profile?.id);
  });
  useEffect(() => {
    if (!atWork || invited) return;
    if (!isOpenedByItsPin(atWork)) return askForNewPin(atWork);
    noteOpenedPin(atWork);
    if (useSession.getState().selectedProfile) useSession.setState({ selectedProfile: atWork });
  }, [atWork, invited]);
  useEffect(() => {
    if (place === "other-store") leaveProfile();
    if (place === "deleted") lockDeletedProfile();
  }, [place]);
}

/** A list that hasn't been loaded proves nothing: the profile then counts as there. */
function findSelectedProfile(
  session: Session,
  profiles: readonly TeamProfile[],
  invited: InviteSession | null,
): "here" | "other-store" | "deleted" {
  const { selectedProfile, areProfilesKnown } = session;
  const storeId = getActiveStoreId(session);
  if (!selectedProfile || isMultiStoreProfile(session, invited)) return "here";
  if (profiles.some((profile) => profile.id === selectedProfile.id && profile.storeId === storeId)) return "here";
  if (selectedProfile.storeId !== storeId) return "other-store";
  return areProfilesKnown ? "deleted" : "here";
}
