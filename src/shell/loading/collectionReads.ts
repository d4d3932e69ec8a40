import type { CollectionReference } from "firebase/firestore";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { ownerCollection } from "../../core/backend/accountPaths";
import {
  getLocalStoreNameForCollection,
  getSyncPageSize,
  type SyncedCollection,
} from "../../core/backend/collectionSettings";
import { trackLocalFirstRemoteSync } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import {
  trackFirestoreListenerClose,
  trackFirestoreListenerOpen,
  trackFirestoreSnapshot,
} from "../../core/diagnostics/firestoreDebug/listenerTrackers";
import { logBootDebug } from "../../core/diagnostics/supportSwitches";
import { toFields } from "../../core/rules/cloudValues";
import { toLowerText } from "../../core/rules/text";
import { isOfDeletedYear } from "../../finance/yearClose/deletedYear";
import { listProductsWithWaitingStock } from "../../goods/stock/waitingStock";
import {
  joinCloudRows,
  mergeCloudRows,
  type ReconcileOptions,
  removeMissingRecords,
} from "../../local-first/cacheReconciliation";
import {
  type CollectionSyncState,
  needsFullCollectionResync,
  readCollectionSyncState,
  saveCollectionSyncState,
} from "../../local-first/collectionSyncState";
import type { LocalDbRecord } from "../../local-first/localDatabase";
import {
  countKnownDocuments,
  countStoreDocuments,
  getIncrementalCursor,
  readStoreCollectionBaseline,
  readStoreCollectionIncremental,
} from "../../local-first/pagedReads";
import { isLocallyDirtyRecord, isRestoredCopy } from "../../local-first/recordStamps";
import type { TabId } from "../settings/tabIds";
import { useAnsweredStore } from "../state/answeredStore";
import { dropRows, showDeviceRows, useCollections } from "../state/collections";
import { countFullReading } from "../state/fullReadings";
import { useNavigation } from "../state/navigation";
import { countPendingDeletions, isDeletionPending } from "../state/pendingDeletions";
import { getAccountEpoch } from "../state/resetAccount";
import { countHeldRows, listHeldRows } from "./deviceCopies";

/**
 * Brings the device's copy of a collection up to date with as few documents as possible:
 *
 *   never read, or a week ago ──> all of it
 *   otherwise ──> what changed ──> as many as in the cloud? ──no──> what changed ──> and now? ──no──> all of it
 *
 * What the cloud sends goes through the device's database, where a change that still waits to be sent wins, and from
 * there into the lists that the pages show.
 *
 * Gives the time after which it is to be asked for again: 0 when nothing is missing or too many.
 */
export async function readCollection(target: StoreList, options: ReadOptions = {}): Promise<number> {
  const counted = describeCounted(target);
  trackFirestoreListenerOpen({ ...counted, collectionPath: `account/${target.name}:store:${target.storeId}:paged` });
  try {
    return await catchUpOrReadAll(target, options);
  } finally {
    trackFirestoreListenerClose(counted);
  }
}

/** The names under which support's statistics count a reading. */
const describeCounted = ({ tab, name, storeId }: StoreList) => ({
  key: `feature-refresh:${tab}:${storeId}:${name}`,
  module: name,
});

async function catchUpOrReadAll(
  target: StoreList,
  { isWhole = false, changedAt = "", onRemoved }: ReadOptions,
): Promise<number> {
  const state = await readCollectionSyncState(target.storeId, target.name);
  const reading = await beginReading(target);
  const mustReadAll = isWhole || needsFullCollectionResync(state) || countHeldRows(reading) === 0;
  if (state && !mustReadAll) {
    if (await catchUp(reading, state, changedAt)) return 0;
    const pauseMs = onRemoved ? 0 : getPauseBeforeReadingAll(reading, state);
    if (pauseMs > 0) return pauseMs;
  }
  const lostCount = await readAll(reading);
  onRemoved?.(lostCount);
  return 0;
}

export interface ReadOptions {
  /** Reads everything, even if reading the changes would do. */
  isWhole?: boolean;
  /** The time at which another device, by its own clock, has told of a change. */
  changedAt?: string;
  /** Reports how many records the cloud no longer has. If a person waits for that, they are looked for at once. */
  onRemoved?(count: number): void;
}

/** Fixed when somebody asks: by the time of its turn, another account may be open. */
interface StoreList {
  name: SyncedCollection;
  storeId: string;
  ownerUid: string;
  epoch: number;
  /** The page that was open: support sees what each of them costs. */
  tab: TabId;
}

export function getStoreList(name: SyncedCollection, storeId: string): StoreList {
  const tab = useNavigation.getState().activeTab;
  return { name, storeId, ownerUid: getAccountDataOwner(), epoch: getAccountEpoch(), tab };
}

/** One question to the cloud, and what the device knew when it was asked. */
interface Reading extends StoreList {
  source: { collectionRef: CollectionReference; storeId: string; pageSize: number };
  options: ReconcileOptions & { askedAt: string };
  /** The device had no room for all of it: the next reading asks for the same again. */
  isUnkept?: boolean;
}

async function beginReading(target: StoreList): Promise<Reading> {
  const { name, storeId, ownerUid } = target;
  const source = { collectionRef: ownerCollection(ownerUid, name), storeId, pageSize: getSyncPageSize(name) };
  const askedAt = new Date().toISOString();
  // Listed after the time is taken: of a sale that is made in between, at least one of the two tells.
  const waitingKeys = name === "inventory" ? await listProductsWithWaitingStock(storeId) : undefined;
  const isOutdated = (record: object) => {
    const store = useCollections.getState().stores.find(({ id }) => id === storeId);
    return isOfDeletedYear(name, { ...record }, store?.financesClosedAt);
  };
  return { ...target, source, options: { askedAt, waitingKeys, isOutdated } };
}

/** A device whose clock is behind writes changes that look older than what is known here: its own time tells from where. */
function chooseStart({ lastIncrementalSyncAt }: CollectionSyncState, changedAt: string): string {
  const toldStart = changedAt && getIncrementalCursor([], changedAt);
  return toldStart && toldStart < lastIncrementalSyncAt ? toldStart : lastIncrementalSyncAt;
}

/**
 * A product whose stock waits here was passed over. Where the cloud has that sale, and only its answer got lost, nothing
 * changes there any more: the next reading finds the product by the time that it has now.
 */
function chooseNextStart({ options: { askedAt, waitingKeys } }: Reading, rows: LocalDbRecord[]): string {
  const passedOver = rows.filter(({ id }) => waitingKeys?.has(String(id)));
  const starts = [rows, ...passedOver.map((row) => [row])].map((found) => getIncrementalCursor(found, askedAt));
  const [earliest = askedAt] = starts.sort();
  return earliest;
}

/**
 * Reads the changes. Returns true if the device then has as many records as the cloud: otherwise some were deleted, or
 * can't be found by their time.
 */
async function catchUp(reading: Reading, state: CollectionSyncState, changedAt: string): Promise<boolean> {
  try {
    const next = await readChanges(reading, chooseStart(state, changedAt));
    if (await holdsAllRows(reading, state)) return true;
    await readChanges(reading, next);
    return await holdsAllRows(reading, state);
  } catch (error) {
    const { code, message } = toFields(error);
    if (code !== "failed-precondition" && !toLowerText(message).includes("index")) throw error;
    logBootDebug("incremental sync index unavailable; baseline fallback", { collection: reading.name });
    return false;
  }
}

/** Reads the changes, and returns the time from which the next reading starts. */
async function readChanges(reading: Reading, updatedSince: string): Promise<string> {
  const { rows, onPage } = takeOverPages(reading);
  await readStoreCollectionIncremental({ ...reading.source, updatedSince, onPage });
  const next = rows.length ? chooseNextStart(reading, rows) : updatedSince;
  await noteReading(reading, { lastIncrementalSyncAt: next, lastReadCount: rows.length });
  return next;
}

/**
 * Counts on both sides without the changes that still wait here: the cloud may know those records, when they were only
 * changed or when its answer got lost, or not. None of them makes up for one that was deleted.
 */
async function holdsAllRows(reading: Reading, { duplicateCount }: CollectionSyncState): Promise<boolean> {
  const { name, storeId, source } = reading;
  const unsent = listHeldRows(reading).filter(isLocallyDirtyRecord);
  // Tens of thousands can come back from a backup. They give way to what the cloud has, so it knows none of them.
  const unclearIds = unsent.filter((row) => !isRestoredCopy(row)).map(({ id }) => id);
  const [stored, unsentKnown] = await Promise.all([
    countStoreDocuments(source.collectionRef, storeId),
    countKnownDocuments(source.collectionRef, storeId, unclearIds),
  ]);
  const count = stored - duplicateCount - countPendingDeletions(name);
  return countHeldRows(reading) - unsent.length === count - unsentKnown;
}

const READ_ALL_PAUSE_PER_ROW_MS = 20;

/** The pause before everything is read again: where two devices delete all day long, that mustn't happen each time. */
function getPauseBeforeReadingAll(reading: Reading, { lastFullSyncAt }: CollectionSyncState): number {
  const nextAt = Date.parse(lastFullSyncAt) + countHeldRows(reading) * READ_ALL_PAUSE_PER_ROW_MS;
  return Math.max(0, nextAt - Date.now());
}

/** Reads everything, and returns how many records the device had that were lost to somebody's deletion. */
async function readAll(reading: Reading): Promise<number> {
  const { name, storeId, epoch, source, options } = reading;
  const { rows, onPage } = takeOverPages(reading);
  await readStoreCollectionBaseline({ ...source, onPage });
  const place = getLocalStoreNameForCollection(name);
  const { removedKeys, lostCount } = await removeMissingRecords(place, storeId, rows, options);
  if (epoch === getAccountEpoch()) dropRows(name, storeId, removedKeys);
  await noteReading(reading, {
    baselineComplete: true,
    lastFullSyncAt: new Date().toISOString(),
    lastIncrementalSyncAt: chooseNextStart(reading, rows),
    lastReadCount: rows.length,
    duplicateCount: rows.length - new Set(rows.map(({ id }) => id)).size,
  });
  return lostCount;
}

/** Keeps of each record only its name and time: ten thousands of sales are in a phone's memory once, and not twice. */
function takeOverPages(reading: Reading) {
  const rows: LocalDbRecord[] = [];
  const onPage = async (page: LocalDbRecord[]) => {
    rows.push(...page.map(({ id, updatedAt }) => ({ id, updatedAt })));
    if (!(await takeOver(reading, page))) reading.isUnkept = true;
  };
  return { rows, onPage };
}

/**
 * A page is one commit on the device, and shown before any later one: so no sale in between is painted over. Returns false
 * where the device couldn't keep it. It is shown all the same: a full till still has to close its turn.
 */
export async function takeOver(
  { name, storeId, epoch, options }: StoreList & { options?: ReconcileOptions },
  rows: LocalDbRecord[],
): Promise<boolean> {
  const present = rows.filter(({ id }) => !isDeletionPending(name, String(id)));
  const place = getLocalStoreNameForCollection(name);
  let isKept = true;
  const held = await mergeCloudRows(place, storeId, present, options).catch((error) => {
    console.warn(`The device could not keep what the cloud has sent of ${name}:`, error);
    isKept = false;
    return joinCloudRows(place, storeId, present, options);
  });
  if (epoch === getAccountEpoch()) showDeviceRows(name, held);
  return isKept;
}

async function noteReading(reading: Reading, change: Partial<CollectionSyncState>): Promise<void> {
  const { name, storeId } = reading;
  const count = change.lastReadCount;
  trackFirestoreSnapshot({ ...describeCounted(reading), size: count });
  trackLocalFirstRemoteSync({
    module: name,
    storeName: getLocalStoreNameForCollection(name),
    operation: change.baselineComplete ? "getDocs-paged-baseline" : "getDocs-incremental",
    reason: change.baselineComplete ? "baseline-or-reconcile" : "cache-stale",
    count,
  });
  // Without the note, the next reading starts where this one did.
  if (!reading.isUnkept) {
    await saveCollectionSyncState(storeId, name, change).catch((error) =>
      console.warn(`The device could not note how far it has read ${name}:`, error),
    );
  }
  useAnsweredStore.setState(storeId);
  if (change.baselineComplete) countFullReading();
}
