import { type DocumentSnapshot, getDoc, getDocFromServer, getDocs, limit, query, where } from "firebase/firestore";
import { ownerCollection, ownerDoc } from "../../core/backend/accountPaths";
import { trackLocalFirstRemoteSync } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import type { DeveloperClientRecord, StoreRecord, UserRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import { withTimeout } from "../../core/runtime/timeLimits";
import type { LocalBootState } from "../../local-first/bootStateRules";
import { readDirectoryRecord } from "../services/accountPresence";
import { readLastStoreId } from "./lastStore";

/** What the cloud says of an account while its store is already on the screen, or before there is one. */
export interface CriticalData {
  user: UserRecord | null;
  stores: StoreRecord[];
  profiles: TeamProfile[];
  /** Undefined when nobody could say whether there is one. */
  developerClient: DeveloperClientRecord | null | undefined;
  /** The list is whole: a store that isn't in it is gone. */
  areStoresComplete: boolean;
  /** The cloud itself answered for the profiles: an empty list means that the store has none. */
  areProfilesKnown: boolean;
  /** Something failed or took too long. What is missing then may be there all the same. */
  hasFailed: boolean;
}

const MAX_PROFILES = 50;

/** Phones give up sooner: they show what they have. */
const LIMITS_MS = isQuorviNativeAndroid()
  ? { user: 4_500, stores: 6_000, activeStore: 3_500, profiles: 6_000 }
  : { user: 7_000, stores: 9_000, activeStore: 5_000, profiles: 9_000 };

/** One question after the other, each with a limit of its own: a slow line carries them better than all at once. */
export async function readCriticalAccountData(uid: string, record: LocalBootState | null): Promise<CriticalData> {
  let hasFailed = false;
  const ask = async <Answer>(what: keyof typeof LIMITS_MS, read: Promise<Answer>): Promise<Answer | undefined> => {
    try {
      return await withTimeout(read, LIMITS_MS[what], `critical-${what}-timeout`);
    } catch {
      hasFailed = true;
      return undefined;
    }
  };

  const userAnswer = await ask("user", getDoc(ownerDoc(uid, "users", uid)));
  const user = userAnswer?.exists() ? { ...toRecord<UserRecord>(userAnswer), uid } : null;

  const directory = await readDirectoryRecord(uid);
  if (!directory.isAuthoritative) hasFailed = true;

  const storesAnswer = await ask("stores", getDocs(ownerCollection(uid, "stores")));
  const stores = (storesAnswer?.docs ?? []).map((row) => toRecord<StoreRecord>(row));
  let areStoresComplete = storesAnswer !== undefined;

  const storeId = user?.storeId || readLastStoreId(uid) || record?.activeStoreId || "";
  if (storeId && !stores.some((store) => store.id === storeId || store.storeId === storeId)) {
    areStoresComplete = false;
    const reference = ownerDoc(uid, "stores", storeId);
    const storeAnswer =
      (await ask("activeStore", getDocFromServer(reference))) ?? (await getDoc(reference).catch(() => undefined));
    if (storeAnswer?.exists()) stores.push(toRecord<StoreRecord>(storeAnswer));
    else if (record?.activeStoreId === storeId && hasFailed) stores.push(record.activeStore);
  }

  const profileStoreId = storeId || stores[0]?.id || "";
  const ofStore = query(ownerCollection(uid, "profiles"), where("storeId", "==", profileStoreId), limit(MAX_PROFILES));
  const profilesAnswer = profileStoreId ? await ask("profiles", getDocs(ofStore)) : undefined;
  const profiles = (profilesAnswer?.docs ?? []).map((row) => toRecord<TeamProfile>(row));

  trackLocalFirstRemoteSync({
    module: "critical-boot",
    storeName: "appMeta",
    operation: "getDoc/getDocs-refresh",
    reason: record ? "local-boot-stale-or-background" : "local-boot-miss",
    count: Number(user !== null) + Number(directory.record !== null) + stores.length + profiles.length,
  });
  return {
    user,
    stores,
    profiles,
    developerClient: directory.record ?? (directory.isAuthoritative ? null : undefined),
    areStoresComplete,
    areProfilesKnown: profilesAnswer !== undefined && !profilesAnswer.metadata.fromCache,
    hasFailed,
  };
}

function toRecord<Row extends object>(snapshot: DocumentSnapshot): Row {
  return { ...snapshot.data(), id: snapshot.id } as Row;
}
