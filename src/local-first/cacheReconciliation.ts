import type { LocalDbRecord } from "./localDatabase";
import type { LocalStoreName } from "./localDatabaseSchema";
import { readLocalDb, writeInTurns } from "./localTransaction";
import { getCachedRecordKey, listCachedKeys, prepareRecord } from "./recordCache";
import { isLocallyDirtyRecord } from "./recordStamps";
import { archiveLocalRecoveryRecords } from "./recoveryHistory";

interface ReconcileOptions {
  /** Changes that the cloud hasn't confirmed win over what it sends. */
  preserveLocalDirty?: boolean;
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
  { preserveLocalDirty = true }: ReconcileOptions = {},
): Promise<ReconcileReport> {
  const store = storeId.trim();
  const report: ReconcileReport = { storeName, storeId: store, cached: 0, upserted: 0, pruned: 0, preserved: 0 };
  if (!store) return report;
  const rows = remoteRows.filter(({ id, key }) => id || key);
  const mustStay = (stored: object) => preserveLocalDirty && isLocallyDirtyRecord(stored);

  const { keys, missing } = await findMissing(storeName, store, rows);
  const removed = missing.filter((record) => !mustStay(record));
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
    if (!stored || mustStay(stored)) return;
    await transaction.delete(storeName, key);
    report.pruned++;
  });

  await writeInTurns(storeName, rows, async (transaction, row) => {
    const stored = await transaction.get(storeName, getCachedRecordKey(storeName, row));
    const current = stored && mustStay(stored) ? { ...row, ...stored } : row;
    await transaction.put(storeName, prepareRecord(storeName, current.storeId || store, current));
  });
  return { ...report, cached: keys.length, upserted: rows.length, preserved: missing.length - report.pruned };
}

/** What the device holds and the cloud lacks, without the changes that still have to get there. */
export async function findCachedStoreScopedRecordsMissingFromRemote(
  storeName: LocalStoreName,
  storeId: string,
  remoteRows: LocalDbRecord[],
  { preserveLocalDirty = true }: ReconcileOptions = {},
): Promise<LocalDbRecord[]> {
  if (!storeId.trim()) return [];
  const { missing } = await findMissing(storeName, storeId.trim(), remoteRows);
  return missing.filter((record) => !(preserveLocalDirty && isLocallyDirtyRecord(record)));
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
