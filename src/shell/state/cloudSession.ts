import { type InviteSession, useInvite } from "./invite";
import { type Session, useSession } from "./session";
import { getActiveStoreId } from "./storeViews";

/**
 * Whether the cloud takes what this device sends: somebody with an account is signed in, or the store that let the device
 * in has confirmed its profile since the start.
 */
export function isCloudSessionReady(
  session: Session = useSession.getState(),
  invited: InviteSession | null = useInvite.getState().session,
): boolean {
  const { authUser, selectedProfile } = session;
  if (!authUser || authUser.quorviLocalBoot) return false;
  if (!invited?.ownerUid) return !authUser.isAnonymous;
  return (
    authUser.isAnonymous &&
    [invited.anonymousUid, invited.cloudValidatedUid].every((uid) => uid === authUser.uid) &&
    invited.storeId === getActiveStoreId(session) &&
    invited.profileId === selectedProfile?.id
  );
}

/** Whether there is a network besides: what is asked of the cloud now gets an answer. */
export function canReachCloud(
  session: Session = useSession.getState(),
  invited: InviteSession | null = useInvite.getState().session,
): boolean {
  return session.isOnline && isCloudSessionReady(session, invited);
}

export function useCanReachCloud(): boolean {
  const invited = useInvite(({ session }) => session);
  return useSession((session) => canReachCloud(session, invited));
}

export function useIsCloudSessionReady(): boolean {
  const invited = useInvite(({ session }) => session);
  return useSession((session) => isCloudSessionReady(session, invited));
}

/** The store let this device in with one profile, and the cloud has confirmed that since the start. */
export function isValidatedInvitedDevice(): boolean {
  return Boolean(useInvite.getState().session?.ownerUid) && isCloudSessionReady();
}

export function useIsValidatedInvitedDevice(): boolean {
  const isInvited = useInvite(({ session }) => Boolean(session?.ownerUid));
  return useIsCloudSessionReady() && isInvited;
}
