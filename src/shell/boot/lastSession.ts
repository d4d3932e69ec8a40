import { readLastFastBootRecord } from "../../local-first/localBootState";
import { useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { applyLocalBootState } from "./applyLocalBootState";

/** Opens the store as it was left, before the sign-in service has said who is there. Its answer then decides. */
export function showLastSession(): void {
  if (!useSession.getState().authLoading) return;
  if (useInvite.getState().inviteId) showLastInvitedUser();
  else showLastAccount();
}

/** An invited device opens its store as soon as it has a nameless user. This copy of the last one can send nothing. */
export function showLastInvitedUser(): void {
  const uid = useInvite.getState().session?.anonymousUid;
  if (!uid) return;
  useSession.setState({
    authUser: { uid, email: null, displayName: null, isAnonymous: true, quorviLocalBoot: true },
  });
}

function showLastAccount(): void {
  const record = readLastFastBootRecord();
  if (!record) return;
  const { uid, email, displayName } = record.lastKnownUser;
  applyLocalBootState(record);
  useSession.setState({
    authUser: { uid, email, displayName, isAnonymous: false, quorviLocalBoot: true },
    bootCacheMissing: false,
    localBootStatus: {
      source: "local-native-immediate",
      syncing: false,
      lastSyncedAt: record.lastRemoteSyncAt,
      cacheAgeMs: null,
    },
  });
}
