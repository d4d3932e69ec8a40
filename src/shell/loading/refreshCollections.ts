import { getCollectionRemovalLabel, type SyncedCollection } from "../../core/backend/collectionSettings";
import { logBootDebug } from "../../core/diagnostics/supportSwitches";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { getStoreList, type ReadOptions, readCollection } from "./collectionReads";
import { countHeldRows } from "./deviceCopies";
import { showDeviceList } from "./deviceLists";

/**
 * Reads what changed in the cloud, for a device that has read these collections before; those that it hasn't are read by
 * the first page that shows them. Never fails. False when something is still to be read.
 */
export async function refreshCollections(
  storeId: string,
  names: readonly SyncedCollection[],
  changedAt?: string,
): Promise<boolean> {
  return readInPairs(names, async (name) => {
    await awaitReading(name);
    const state = await readCollectionSyncState(storeId, name);
    return !state?.baselineComplete || readInTurn(name, storeId, { changedAt });
  });
}

/** A slow line carries two readings at a time better than ten. */
export async function readInPairs(
  names: readonly SyncedCollection[],
  read: (name: SyncedCollection) => Promise<boolean>,
): Promise<boolean> {
  const results: boolean[] = [];
  for (let start = 0; start < names.length; start += 2) {
    results.push(...(await Promise.all(names.slice(start, start + 2).map(read))));
  }
  return results.every(Boolean);
}

const lastReadings = new Map<SyncedCollection, Promise<unknown>>();

/** Waits for what is being read of a list. Whoever looks at the device's copy afterwards may find it fresh. */
export const awaitReading = async (name: SyncedCollection) => void (await lastReadings.get(name));

/** Readings of whole lists that have to wait. They also find what was deleted shortly after the last one. */
const nextReadings = new Map<SyncedCollection, ReturnType<typeof setTimeout>>();

/** Reads a list when its turn comes. Returns false if that wasn't possible now. */
export function readInTurn(name: SyncedCollection, storeId: string, options?: ReadOptions): Promise<boolean> {
  return readNext(name, storeId, options).catch((error) => {
    console.warn(`Error refreshing feature ${name}:`, error);
    logBootDebug("feature refresh error", { collection: name, error });
    return false;
  });
}

interface CollectionRefresh {
  collectionName: SyncedCollection;
  /** How many records the device has afterwards. */
  count: number;
  /** Null when the cloud still has all records that this device knew. */
  remoteDeletionReport: RemoteDeletionReport | null;
}

export interface RemoteDeletionReport {
  collectionName: SyncedCollection;
  label: string;
  count: number;
}

/** Reads a list for a person who has asked for it. Rejects with the reason if it couldn't be read. */
export async function refreshCollectionManually(
  collectionName: SyncedCollection,
  storeId: string,
  { detectRemoteDeletions = false } = {},
): Promise<CollectionRefresh> {
  let removedCount = 0;
  const onRemoved = (count: number) => {
    removedCount = count;
  };
  const isRead = await readNext(collectionName, storeId, detectRemoteDeletions ? { onRemoved } : {});
  if (!isRead) throw new Error("store-closed");
  const label = getCollectionRemovalLabel(collectionName) ?? "";
  return {
    collectionName,
    count: countHeldRows({ name: collectionName, storeId }),
    remoteDeletionReport: removedCount > 0 && label ? { collectionName, label, count: removedCount } : null,
  };
}

/**
 * A change that is told while a collection is read may have come too late for that reading: it is looked for after it.
 * Only the open store is read. Of one that somebody asks about too late, another account's cloud would say that it has
 * nothing, and the device would give up its copy.
 */
async function readNext(name: SyncedCollection, storeId: string, options?: ReadOptions): Promise<boolean> {
  if (storeId !== getActiveStoreId(useSession.getState())) return false;
  const target = getStoreList(name, storeId);
  const reading = (lastReadings.get(name) ?? Promise.resolve()).then(async () => {
    if (target.epoch !== getAccountEpoch()) return false;
    await showDeviceList(name, storeId);
    const pauseMs = await readCollection(target, options);
    clearTimeout(nextReadings.get(name));
    const readAgain = () => {
      // Somebody who signs in meanwhile reads for themselves.
      if (target.epoch === getAccountEpoch()) void readInTurn(name, storeId);
    };
    if (pauseMs > 0) nextReadings.set(name, setTimeout(readAgain, pauseMs));
    return true;
  });
  lastReadings.set(
    name,
    reading.catch(() => {}),
  );
  return reading;
}
