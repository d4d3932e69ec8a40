import { cacheLocalSetting, getCachedLocalSetting } from "./localSettings";
import { readLocalDb, writeInTurns } from "./localTransaction";

/** How far the device's copy of a store's collection goes. */
export interface CollectionSyncState {
  version: 1;
  storeId: string;
  collectionName: string;
  /** The device has once read all of it. */
  baselineComplete: boolean;
  lastFullSyncAt: string;
  /** From where the next reading of changes starts. */
  lastIncrementalSyncAt: string;
  lastReadCount: number;
  /** Documents beyond the first that say they are the same record: the device keeps one of them. */
  duplicateCount: number;
  /** When the cloud was last asked. */
  savedAt: string;
}

const FULL_READ_MAX_AGE_MS = 7 * 86_400_000;

const toKeyPart = (name: string) =>
  name
    .trim()
    .replace(/[^\w-]+/g, "-")
    .slice(0, 160);

export function buildCollectionSyncKey(storeId: string, collectionName: string): string {
  return `collection-sync:${toKeyPart(storeId)}:${toKeyPart(collectionName)}:v1`;
}

/** Call it when a store's records leave the device: whatever it holds afterwards has to be read whole again. */
export async function forgetCollectionSyncStates(storeId: string): Promise<void> {
  const keys = await readLocalDb(["settings"], (transaction) => transaction.listKeys("settings"));
  const ofStore = keys.filter((key) => key.startsWith(`collection-sync:${toKeyPart(storeId)}:`));
  await writeInTurns("settings", ofStore, (transaction, key) => transaction.delete("settings", key));
}

/** Null also for what another version has written: the collection is read anew then. */
export async function readCollectionSyncState(
  storeId: string,
  collectionName: string,
): Promise<CollectionSyncState | null> {
  const key = buildCollectionSyncKey(storeId, collectionName);
  const state = (await getCachedLocalSetting(key).catch(() => null)) as CollectionSyncState | null | undefined;
  return state?.version === 1 ? state : null;
}

export async function saveCollectionSyncState(
  storeId: string,
  collectionName: string,
  change: Partial<CollectionSyncState>,
): Promise<CollectionSyncState> {
  const present = await readCollectionSyncState(storeId, collectionName);
  const state: CollectionSyncState = {
    version: 1,
    storeId: storeId.trim(),
    collectionName: collectionName.trim(),
    baselineComplete: present?.baselineComplete === true,
    lastFullSyncAt: present?.lastFullSyncAt ?? "",
    lastIncrementalSyncAt: present?.lastIncrementalSyncAt ?? "",
    lastReadCount: present?.lastReadCount ?? 0,
    duplicateCount: present?.duplicateCount ?? 0,
    ...change,
    savedAt: new Date().toISOString(),
  };
  await cacheLocalSetting(buildCollectionSyncKey(storeId, collectionName), state, { storeId: state.storeId });
  return state;
}

/** The next page that shows it asks the cloud again. False for what this device has never read. */
export async function markCollectionStale(storeId: string, collectionName: string): Promise<boolean> {
  const state = await readCollectionSyncState(storeId, collectionName);
  if (!state) return false;
  const key = buildCollectionSyncKey(storeId, collectionName);
  await cacheLocalSetting(key, { ...state, savedAt: "" }, { storeId: state.storeId });
  return true;
}

/** Once a week all of it is read again, which heals whatever a reading of changes has missed. */
export function needsFullCollectionResync(state: CollectionSyncState | null, now = Date.now()): boolean {
  const ageMs = now - Date.parse(state?.lastFullSyncAt ?? "");
  // A negative age: the time was noted while the clock ran ahead, and the clock has been put right since.
  return !state?.baselineComplete || !(ageMs >= 0 && ageMs < FULL_READ_MAX_AGE_MS);
}
