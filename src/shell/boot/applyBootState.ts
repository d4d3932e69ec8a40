import { setDoc } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { runNonCriticalWrite } from "../../core/backend/nonCriticalWrites";
import type { StoreRecord, UserRecord } from "../../core/rules/accountRecords";
import { placeholderEmail } from "../../core/settings/deploymentSettings";
import type { LocalBootState } from "../../local-first/bootStateRules";
import { resumeProfile } from "../account/profileLock";
import { takeDirectoryRecord } from "../services/accountPresence";
import { buildRepairedUserRecord, decideUserRecord } from "../setup/userRecordDecision";
import { mergeRowsIntoState, replaceStoreRows, useCollections } from "../state/collections";
import { type AuthUser, useSession } from "../state/session";
import type { CriticalData } from "./criticalReads";
import { forgetLastStore, rememberLastStore } from "./lastStore";

/** Brings what the cloud answered into the state. False when the account is still unknown. */
export function applyCriticalData(authUser: AuthUser, data: CriticalData, record: LocalBootState | null): boolean {
  const { uid } = authUser;
  const decision = decideUserRecord(data);
  showStores(data, record);
  if (data.areProfilesKnown) replaceStoreRows("profiles", data.activeStoreId, data.profiles);
  else mergeRowsIntoState("profiles", data.profiles);
  takeDirectoryRecord(data.directory);

  const isStoreUnread = data.hasFailed && !data.stores.some(({ id }) => id === data.activeStoreId);
  if (decision === "unknown" || isStoreUnread) return record !== null;
  if (decision === "set-up") {
    forgetLastStore(uid);
    useSession.setState({ currentUserData: null, activeStoreId: "", needsBusinessSetup: true });
    return true;
  }
  const [firstStore] = data.stores;
  const user = decision === "repair" && firstStore ? repairUserRecord(authUser, firstStore, data.user) : data.user;
  if (user) openAccount(user, data, record);
  return true;
}

function showStores({ stores, areStoresComplete }: CriticalData, record: LocalBootState | null): void {
  const isOpenStoreListed = !record || stores.some(({ id }) => id === record.activeStoreId);
  if (areStoresComplete && isOpenStoreListed) useCollections.setState({ stores });
  // The device's own copy, which stands in for an answer, has been shown already, and somebody may have changed it since.
  else
    mergeRowsIntoState(
      "stores",
      stores.filter((store) => store !== record?.activeStore),
    );
}

function openAccount(user: UserRecord, data: CriticalData, record: LocalBootState | null): void {
  const openStoreId = useSession.getState().activeStoreId;
  // Somebody may have opened another store while the cloud was asked.
  const activeStoreId = record && openStoreId !== record.activeStoreId ? openStoreId : data.activeStoreId;
  mergeRowsIntoState("users", [user]);
  if (activeStoreId) rememberLastStore(user.uid, activeStoreId);
  useSession.setState(({ selectedProfile, trustedProfileId, areProfilesKnown, isStarting }) => {
    const profile = data.profiles.find(({ id }) => id === selectedProfile?.id) ?? selectedProfile;
    // A later reading that fails takes nothing of it back.
    const wereProfilesKnown = activeStoreId === openStoreId && areProfilesKnown;
    return {
      // People without a store of theirs are told so.
      currentUserData: activeStoreId ? user : { ...user, storeId: "" },
      needsBusinessSetup: false,
      activeStoreId,
      areProfilesKnown: wereProfilesKnown || (activeStoreId === data.activeStoreId && data.areProfilesKnown),
      ...resumeProfile(user.uid, activeStoreId, profile, trustedProfileId),
      isStarting: isStarting && data.hasFailed,
    };
  });
}

const repairedAccounts = new Set<string>();

/** The store opens at once; the cloud learns of it when it can. */
function repairUserRecord(authUser: AuthUser, store: StoreRecord, previous: UserRecord | null): UserRecord {
  const user = buildRepairedUserRecord(authUser, store, previous, placeholderEmail);
  const key = `${user.uid}:${store.id}`;
  if (!repairedAccounts.has(key)) {
    repairedAccounts.add(key);
    const change = { ...user, repairedPendingAt: new Date().toISOString() };
    runNonCriticalWrite("user repair", () => setDoc(ownerDoc(user.uid, "users", user.uid), change, { merge: true }));
  }
  return user;
}
