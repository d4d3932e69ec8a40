import { getDocs, type QuerySnapshot, query, where } from "firebase/firestore";
import { accountCollection } from "../../core/backend/accountPaths";
import { trackFirestoreRead } from "../../core/diagnostics/firestoreDebug/listenerTrackers";
import type { TeamProfile } from "../../core/rules/profiles";
import { replaceStoreRows } from "../state/collections";
import { isInviteMode } from "../state/invite";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/**
 * Reads a store's profiles and their rights. The device may not know any yet, and only the cloud can say that there are
 * none. Returns false if the cloud couldn't be asked. An invited device gets them with its own access.
 */
export async function loadProfiles(storeId: string): Promise<boolean> {
  if (isInviteMode()) return true;
  const epoch = getAccountEpoch();
  const ofStore = query(accountCollection("profiles"), where("storeId", "==", storeId));
  const reading = {
    key: `team-profiles:${storeId}`,
    module: "profiles",
    collectionPath: `account/profiles:store:${storeId}`,
  };
  const countRows = ({ size }: QuerySnapshot) => size;
  const answer = await trackFirestoreRead(reading, () => getDocs(ofStore), countRows).catch(() => null);
  if (!answer || answer.metadata.fromCache || epoch !== getAccountEpoch()) return false;
  const profiles = answer.docs.map((row) => ({ ...row.data(), id: row.id }) as TeamProfile);
  replaceStoreRows("profiles", storeId, profiles);
  if (getActiveStoreId(useSession.getState()) === storeId) useSession.setState({ areProfilesKnown: true });
  return true;
}
