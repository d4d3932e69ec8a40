import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { readLastFastBootRecord } from "../../local-first/localBootState";
import { isInviteMode } from "../state/invite";
import { useSession } from "../state/session";
import { applyLocalBootState } from "./applyLocalBootState";

/**
 * Inside the Android shell the last store opens with the first drawing, before the sign-in service has answered. In a
 * browser other people may sit down at the same page, so there it waits.
 */
export function showLastNativeSession(): void {
  const record = isQuorviNativeAndroid() && !isInviteMode() ? readLastFastBootRecord() : null;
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
