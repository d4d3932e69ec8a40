import { type InviteSession, useInvite } from "./invite";
import { useSession } from "./session";
import { getActiveStoreId } from "./storeViews";

/** The person and the store for which the device remembers choices. */
export interface DeviceScope {
  /** Who uses the device: the person signed in, or the profile that the device was let in for. */
  identity: string;
  /** The signed-in account, under which earlier versions kept everything. An invited device's is nameless, and changes. */
  uid: string;
  storeId: string;
}

function sessionScopeUid(uid: string, invited: Pick<InviteSession, "ownerUid" | "profileId"> | null): string {
  return invited?.ownerUid && invited.profileId ? `profile-invite:${invited.ownerUid}:${invited.profileId}` : uid;
}

export function useDeviceScope(): DeviceScope {
  const uid = useSession(({ authUser }) => authUser?.uid ?? "");
  const storeId = useSession(getActiveStoreId);
  const identity = useInvite(({ session }) => sessionScopeUid(uid, session));
  return { identity, uid, storeId };
}

export function getDeviceScope(): DeviceScope {
  const session = useSession.getState();
  const uid = session.authUser?.uid ?? "";
  const identity = sessionScopeUid(uid, useInvite.getState().session);
  return { identity, uid, storeId: getActiveStoreId(session) };
}
