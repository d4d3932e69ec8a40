import { useEffect } from "react";
import type { TeamProfile } from "../../core/rules/profiles";
import { useCollections } from "../state/collections";
import { type InviteSession, useInvite } from "../state/invite";
import { type Session, useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { leaveProfile, lockCurrentProfile } from "./device";
import { isMultiStoreProfile } from "./multiStoreAccess";

/**
 * Whoever works here goes on with the rights that they have by now. An invited device hears them with its own access.
 *
 * Nobody works in a store under a profile of another one, or under one that was deleted. In place of a deleted profile the
 * store would open as its administrator's: it is locked.
 */
export function useSelectedProfileRule(): void {
  const profiles = useCollections((collections) => collections.profiles);
  const invited = useInvite(({ session }) => session);
  const place = useSession((session) => findSelectedProfile(session, profiles, invited));
  const current = useSession(({ selectedProfile }) => profiles.find(({ id }) => id === selectedProfile?.id));
  useEffect(() => {
    if (current && !invited) useSession.setState({ selectedProfile: current });
  }, [current, invited]);
  useEffect(() => {
    if (place === "other-store") leaveProfile();
    if (place === "deleted") lockCurrentProfile();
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
