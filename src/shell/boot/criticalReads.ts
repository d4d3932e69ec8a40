import { type DocumentSnapshot, getDoc, getDocFromServer, getDocs, limit, query, where } from "firebase/firestore";
import { ownerCollection, ownerDoc } from "../../core/backend/accountPaths";
import { trackLocalFirstRemoteSync } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { trackFirestoreRead } from "../../core/diagnostics/firestoreDebug/listenerTrackers";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import type { StoreRecord, UserRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import { withTimeout } from "../../core/runtime/timeLimits";
import { isActiveStoreAllowedForUser, type LocalBootState } from "../../local-first/bootStateRules";
import { type DirectoryAnswer, readDirectoryRecord } from "../services/accountPresence";
import { readLastStoreId } from "./lastStore";

/** What the cloud says of an account while its store is already shown, or before there is one. */
export interface CriticalData {
  user: UserRecord | null;
  stores: StoreRecord[];
  /** The store to open; empty when the account has none. */
  activeStoreId: string;
  /** The profiles of that store. */
  profiles: TeamProfile[];
  directory: DirectoryAnswer;
  /** The list is whole: a store that isn't in it is gone. */
  areStoresComplete: boolean;
  /** The cloud itself answered for all profiles: who isn't in the list is gone. */
  areProfilesKnown: boolean;
  /** Something failed or took too long. What is missing then may be there all the same. */
  hasFailed: boolean;
}

const MAX_PROFILES = 50;

/** Phones give up sooner: they show what they have. */
const LIMITS_MS = isQuorviNativeAndroid()
  ? { user: 4_500, "developer-client": 5_000, stores: 6_000, "active-store": 3_500, profiles: 6_000 }
  : { user: 7_000, "developer-client": 7_000, stores: 9_000, "active-store": 5_000, profiles: 9_000 };

export async function readCriticalAccountData(uid: string, record: LocalBootState | null): Promise<CriticalData> {
  const reading = {
    key: `critical-refresh:${uid}`,
    module: "critical-boot-refresh",
    collectionPath: "users/current + stores/account + profiles/store + developer_clients/current",
  };
  const data = await trackFirestoreRead(reading, () => askCloud(uid, record), countDocuments);
  trackLocalFirstRemoteSync({
    module: "critical-boot",
    storeName: "appMeta",
    operation: "getDoc/getDocs-refresh",
    reason: record ? "local-boot-stale-or-background" : "local-boot-miss",
    count: countDocuments(data),
  });
  return data;
}

function countDocuments({ user, directory, stores, profiles }: CriticalData): number {
  return [user, directory.record].filter(Boolean).length + stores.length + profiles.length;
}

/** Asks one question after the other, each with its own limit: a slow line carries them better than all at once. */
async function askCloud(uid: string, record: LocalBootState | null): Promise<CriticalData> {
  let hasFailed = false;
  const ask = async <Answer>(what: keyof typeof LIMITS_MS, read: Promise<Answer>): Promise<Answer | undefined> => {
    try {
      return await withTimeout(read, LIMITS_MS[what], `critical-${what}-timeout`);
    } catch {
      hasFailed = true;
      return undefined;
    }
  };

  const readUser = () => getDoc(ownerDoc(uid, "users", uid));
  const userAnswer = await ask("user", readUser().catch(askAgainAfterBreak(readUser)));
  const user = userAnswer?.exists() ? { ...toRecord<UserRecord>(userAnswer), uid } : null;

  const directory = (await ask("developer-client", readDirectoryRecord(uid))) ?? {
    isAuthoritative: false,
    record: null,
  };
  if (!directory.isAuthoritative) hasFailed = true;

  const storesAnswer = await ask("stores", getDocs(ownerCollection(uid, "stores")));
  const stores = (storesAnswer?.docs ?? []).map((row) => toRecord<StoreRecord>(row));
  // Without a connection, the SDK answers from what it has read before, which may be nothing.
  let areStoresComplete = storesAnswer?.metadata.fromCache === false;
  if (!areStoresComplete) hasFailed = true;

  let activeStoreId = chooseStoreId({ uid, user, record, stores, areStoresComplete });
  if (activeStoreId && !isListed(stores, activeStoreId)) {
    areStoresComplete = false;
    const reference = ownerDoc(uid, "stores", activeStoreId);
    const storeAnswer =
      (await ask("active-store", getDocFromServer(reference))) ?? (await ask("active-store", getDoc(reference)));
    if (storeAnswer?.exists()) stores.push(toRecord<StoreRecord>(storeAnswer));
    else if (record?.activeStoreId === activeStoreId) {
      // The device may hold sales that the cloud has never seen.
      hasFailed = true;
      stores.push(record.activeStore);
    } else if (!hasFailed) {
      activeStoreId = stores[0]?.id ?? "";
    }
  }

  const ofStore = query(ownerCollection(uid, "profiles"), where("storeId", "==", activeStoreId), limit(MAX_PROFILES));
  const profilesAnswer = activeStoreId ? await ask("profiles", getDocs(ofStore)) : undefined;
  const profiles = (profilesAnswer?.docs ?? []).map((row) => ({ ...NO_CREDENTIAL, ...toRecord<TeamProfile>(row) }));

  return {
    user,
    stores,
    profiles,
    activeStoreId,
    directory,
    areStoresComplete,
    areProfilesKnown: profilesAnswer?.metadata.fromCache === false && profiles.length < MAX_PROFILES,
    hasFailed,
  };
}

const NEXT_LINE_MS = 1_000;

/** The first question opens the line. Where that breaks at once, as between a phone's networks, the SDK takes it for an answer. */
const askAgainAfterBreak =
  <Answer>(ask: () => Promise<Answer>) =>
  async (error: { code?: string }): Promise<Answer> => {
    if (error.code !== "unavailable") throw error;
    await new Promise((resolve) => setTimeout(resolve, NEXT_LINE_MS));
    return ask();
  };

/** The cloud's credential replaces the device's whole, whichever of the two forms it has. */
const NO_CREDENTIAL = { pin: undefined, pinHash: undefined };

interface KnownStores extends Pick<CriticalData, "user" | "stores" | "areStoresComplete"> {
  uid: string;
  record: LocalBootState | null;
}

/** An owner stays in the store that is open, also where it isn't the account's first, for as long as it exists. */
function chooseStoreId({ uid, user, record, stores, areStoresComplete }: KnownStores): string {
  const openId = record?.activeStoreId ?? "";
  const known = areStoresComplete ? stores : (record?.stores ?? []);
  const mayStay = !user || (isListed(known, openId) && isActiveStoreAllowedForUser(user, known, openId, uid));
  return (mayStay && openId) || user?.storeId || readLastStoreId(uid) || stores[0]?.id || "";
}

function isListed(stores: StoreRecord[], storeId: string): boolean {
  return stores.some((store) => store.id === storeId || store.storeId === storeId);
}

function toRecord<Row extends object>(snapshot: DocumentSnapshot): Row {
  return { ...snapshot.data(), id: snapshot.id } as Row;
}
