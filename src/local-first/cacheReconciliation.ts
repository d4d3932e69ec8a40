import type { LocalDbRecord } from "./localDatabase";
import type { LocalStoreName } from "./localDatabaseSchema";
import { readLocalDb, writeInTurns } from "./localTransaction";
import { getCachedRecordKey, listCachedKeys, prepareRecord } from "./recordCache";
import { type CachedRecordStamps, isLocallyDirtyRecord } from "./recordStamps";
import { archiveLocalRecoveryRecords } from "./recoveryHistory";

interface ReconcileOptions {
  /** Changes that the cloud hasn't confirmed win over what it sends. */
  preserveLocalDirty?: boolean;
  /** The ISO time at which the cloud was asked: what the device wrote later is newer than the answer. */
  askedAt?: string;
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

  const { keys, missing } = await findMissing(storeName, store, rows);
  const removed = missing.filter((record) => !isNewerThanCloud(record, options));
  // The cloud has given these up: without room for the history, they go all the same.
  await archiveLocalRecoveryRecords({
    storeId: store,
    localStoreName: storeName,
    records: removed,
    source: "remote-reconcile-prune",
  }).catch(() => {});
  await writeInTurns(storeName, removed, async (transaction, record) => {
    const key = getCachedRecordKey(storeName, record);
    const stored = await transaction.get(storeName, key);
    if (!stored || isNewerThanCloud(stored, options)) return;
    await transaction.delete(storeName, key);
    report.pruned++;
  });

  await mergeCloudRows(storeName, store, rows, options);
  return { ...report, cached: keys.length, upserted: rows.length, preserved: missing.length - report.pruned };
}

/** For some of the cloud's rows, such as those that changed: the device's other records stay. */
export function mergeCloudRows(
  storeName: LocalStoreName,
  storeId: string,
  rows: LocalDbRecord[],
  options: ReconcileOptions = {},
): Promise<void> {
  return writeInTurns(storeName, rows, async (transaction, row) => {
    const stored = await transaction.get(storeName, getCachedRecordKey(storeName, row));
    const current = stored && isNewerThanCloud(stored, options) ? { ...row, ...stored } : row;
    await transaction.put(storeName, prepareRecord(storeName, current.storeId || storeId, current));
  });
}

function isNewerThanCloud(stored: object, { preserveLocalDirty = true, askedAt }: ReconcileOptions): boolean {
  const { updatedAtLocal = "" }: CachedRecordStamps = stored;
  return (preserveLocalDirty && isLocallyDirtyRecord(stored)) || (askedAt !== undefined && updatedAtLocal > askedAt);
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
  return missing.filter((record) => !isNewerThanCloud(record, options));
}

/** Compares names first, and reads only the records that are missing: most of a large store isn't. */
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
