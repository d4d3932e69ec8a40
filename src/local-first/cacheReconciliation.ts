import type { LocalDbRecord } from "./localDatabase";
import type { LocalStoreName } from "./localDatabaseSchema";
import { readLocalDb, writeInTurns } from "./localTransaction";
import type { LocalTransaction } from "./localWork";
import { getCachedRecordKey, listCachedKeys, prepareRecord } from "./recordCache";
import {
  type CachedRecordStamps,
  dropPendingMarks,
  hasMarksOfCloud,
  isLocallyDirtyRecord,
  isRestoredCopy,
  isSameRecord,
} from "./recordStamps";
import { archiveLocalRecoveryRecords } from "./recoveryHistory";

export interface ReconcileOptions {
  /** Changes that the cloud hasn't confirmed win over what it sends. */
  preserveLocalDirty?: boolean;
  /** The ISO time at which the cloud was asked: what the device wrote later is newer than the answer. */
  askedAt?: string;
  /**
   * Keys of records with an unsent change that they aren't marked for, such as products whose stock a waiting sale
   * moves. List them before asking the cloud, which may learn of the change while it answers.
   */
  waitingKeys?: ReadonlySet<string>;
  /**
   * Whether the store has deleted a record on purpose, as it does with a closed year's sales. Those aren't kept in the
   * history, and what came back from a backup doesn't outlive its year.
   */
  isOutdated?: (record: object) => boolean;
}

interface ReconcileReport {
  storeName: LocalStoreName;
  storeId: string;
  /** How many records the device held before. */
  cached: number;
  upserted: number;
  pruned: number;
  /** How many the cloud lacks, and that stay because they hold changes for it. */
  preserved: number;
}

/**
 * Brings the device's copy of a shop's collection in line with all the rows that the cloud holds. Each record is judged
 * in the commit that writes it, so a sale made meanwhile keeps its effect.
 */
export async function reconcileCachedStoreScopedRecords(
  storeName: LocalStoreName,
  storeId: string,
  remoteRows: LocalDbRecord[],
  options: ReconcileOptions = {},
): Promise<ReconcileReport> {
  const store = storeId.trim();
  const report: ReconcileReport = { storeName, storeId: store, cached: 0, upserted: 0, pruned: 0, preserved: 0 };
  if (!store) return report;
  const rows = remoteRows.filter(({ id, key }) => id || key);

  const { cached, missing, removedKeys } = await removeMissingRecords(storeName, store, rows, options);
  await mergeCloudRows(storeName, store, rows, options);
  const pruned = removedKeys.length;
  return { ...report, cached, upserted: rows.length, pruned, preserved: missing - pruned };
}

/** Removes what the cloud no longer has, given all that it has. `lostCount` leaves out what was deleted on purpose. */
export async function removeMissingRecords(
  storeName: LocalStoreName,
  storeId: string,
  remoteRows: LocalDbRecord[],
  options: ReconcileOptions = {},
): Promise<{ cached: number; missing: number; removedKeys: string[]; lostCount: number }> {
  const { isOutdated = () => false } = options;
  const { keys, missing } = await findMissing(storeName, storeId, remoteRows);
  const stays = (record: object) =>
    isNewerThanCloud(storeName, record, options) && !(isRestoredCopy(record) && isOutdated(record));
  const removed = missing.filter((record) => !stays(record));
  const lost = removed.filter((record) => !isOutdated(record));
  // The cloud no longer has these records, so they leave the device even when there is no room to keep them in its
  // history.
  await archiveLocalRecoveryRecords({
    storeId,
    localStoreName: storeName,
    records: lost,
    source: "remote-reconcile-prune",
  }).catch(() => {});
  const removedKeys: string[] = [];
  await writeInTurns(storeName, removed, async (transaction, record) => {
    const key = getCachedRecordKey(storeName, record);
    const stored = await transaction.get(storeName, key);
    if (!stored || stays(stored)) return;
    await transaction.delete(storeName, key);
    removedKeys.push(key);
  });
  return { cached: keys.length, missing: missing.length, removedKeys, lostCount: lost.length };
}

/**
 * Merges some of the cloud's rows, such as those that changed, into the device's copy, and leaves its other records
 * alone. Returns the records as the device holds them afterwards. A row that brings nothing new isn't written.
 */
export async function mergeCloudRows(
  storeName: LocalStoreName,
  storeId: string,
  rows: LocalDbRecord[],
  options: ReconcileOptions = {},
): Promise<LocalDbRecord[]> {
  const held: LocalDbRecord[] = [];
  await writeInTurns(storeName, rows, async (transaction, sent) => {
    const { record, isKnown } = await joinCloudRow(transaction, storeName, storeId, sent, options);
    if (!isKnown) await transaction.put(storeName, record);
    held.push(record);
  });
  return held;
}

/** The records as `mergeCloudRows` would store them, for a device that has no room left. */
export function joinCloudRows(
  storeName: LocalStoreName,
  storeId: string,
  rows: LocalDbRecord[],
  options: ReconcileOptions = {},
): Promise<LocalDbRecord[]> {
  return readLocalDb([storeName], async (transaction) => {
    const joined = await Promise.all(rows.map((row) => joinCloudRow(transaction, storeName, storeId, row, options)));
    return joined.map(({ record }) => record);
  });
}

async function joinCloudRow(
  transaction: LocalTransaction,
  storeName: LocalStoreName,
  storeId: string,
  sent: LocalDbRecord,
  options: ReconcileOptions,
): Promise<{ record: LocalDbRecord; isKnown: boolean }> {
  const row = dropPendingMarks(sent);
  const stored = await transaction.get<LocalDbRecord>(storeName, getCachedRecordKey(storeName, row));
  const givesWay = stored && (isRestoredCopy(stored) || hasMarksOfCloud(stored, sent));
  const rules = givesWay ? { ...options, preserveLocalDirty: false } : options;
  const current = stored && isNewerThanCloud(storeName, stored, rules) ? { ...row, ...stored } : row;
  const prepared = prepareRecord(storeName, current.storeId || storeId, current);
  const isKnown = stored !== undefined && isSameRecord(stored, prepared);
  return { record: isKnown ? stored : prepared, isKnown };
}

function isNewerThanCloud(
  storeName: LocalStoreName,
  stored: object,
  { preserveLocalDirty = true, askedAt, waitingKeys }: ReconcileOptions,
): boolean {
  const { updatedAtLocal = "" }: CachedRecordStamps = stored;
  // A time in the future comes from a wrong clock: it would make the record newer than the cloud's for good.
  const isSinceAsked = askedAt !== undefined && updatedAtLocal > askedAt && updatedAtLocal <= new Date().toISOString();
  return (
    (preserveLocalDirty && isLocallyDirtyRecord(stored)) ||
    isSinceAsked ||
    waitingKeys?.has(getCachedRecordKey(storeName, stored)) === true
  );
}

/** What the device holds and the cloud lacks, without the changes that still have to get there. */
export async function findCachedStoreScopedRecordsMissingFromRemote(
  storeName: LocalStoreName,
  storeId: string,
  remoteRows: LocalDbRecord[],
  options: ReconcileOptions = {},
): Promise<LocalDbRecord[]> {
  if (!storeId.trim()) return [];
  const { missing } = await findMissing(storeName, storeId.trim(), remoteRows);
  return missing.filter((record) => !isNewerThanCloud(storeName, record, options));
}

/** Compares keys first, and reads only the records that are missing: in a large store those are few. */
async function findMissing(
  storeName: LocalStoreName,
  storeId: string,
  remoteRows: LocalDbRecord[],
): Promise<{ keys: string[]; missing: LocalDbRecord[] }> {
  const remoteKeys = new Set(remoteRows.map((row) => getCachedRecordKey(storeName, row)));
  const keys = await listCachedKeys(storeName, storeId);
  const missing = await readLocalDb([storeName], (transaction) =>
    Promise.all(
      keys.filter((key) => !remoteKeys.has(key)).map((key) => transaction.get<LocalDbRecord>(storeName, key)),
    ),
  );
  return { keys, missing: missing.filter((record) => record !== undefined) };
}
