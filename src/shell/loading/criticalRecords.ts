import { getDoc } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import type { UserRecord } from "../../core/rules/accountRecords";
import { refreshStores } from "../actions/accountStores";
import { readDirectoryRecord, takeDirectoryRecord } from "../services/accountPresence";
import { mergeRowsIntoState } from "../state/collections";
import { isInviteMode } from "../state/invite";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { loadProfiles } from "./teamProfiles";

/**
 * Whose account this is, its stores, and who may do what in the open one. That store's own record is followed by itself.
 * Rejects when nobody could say who works there.
 */
export async function refreshCriticalRecords(storeId: string): Promise<void> {
  const uid = useSession.getState().authUser?.uid;
  // A device that was let in hears all of it with its own access.
  if (!uid || isInviteMode()) return;
  const epoch = getAccountEpoch();
  const [areProfilesRead, userAnswer, directory] = await Promise.all([
    loadProfiles(storeId),
    getDoc(ownerDoc(uid, "users", uid)).catch(() => null),
    readDirectoryRecord(uid),
    refreshStores(),
  ]);
  if (epoch !== getAccountEpoch()) return;
  takeDirectoryRecord(directory);
  if (userAnswer?.exists()) {
    const user = { ...userAnswer.data(), uid } as UserRecord;
    mergeRowsIntoState("users", [user]);
    useSession.setState(({ currentUserData }) => ({
      currentUserData: currentUserData && { ...currentUserData, ...user },
    }));
  }
  if (!areProfilesRead) throw new Error("profiles-unread");
}
