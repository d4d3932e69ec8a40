import { toText } from "../core/rules/text";
import { forgetCollectionSyncStates } from "./collectionSyncState";
import {
  deleteLocalDbRecord,
  type LocalDbRecord,
  listLocalDbRecords,
  listLocalDbRecordsByIndex,
  putLocalDbRecord,
  putLocalDbRecords,
} from "./localDatabase";
import { LOCAL_FIRST_STORE_ID_INDEXES, LOCAL_FIRST_STORE_KEY_PATHS, type LocalStoreName } from "./localDatabaseSchema";
import { readLocalDb, writeInTurns } from "./localTransaction";
import { LOCAL_SUMMARIES_STORE_NAME } from "./periodSummaries/summaryIdentity";
import { type CachedRecordStamps, markRecordStale, stampRecord } from "./recordStamps";

/** The device's copy of a shop's collections. */
export async function cacheStoreScopedRecord<Row extends object>(
  storeName: LocalStoreName,
  storeId: string,
  record: Row,
): Promise<Row & CachedRecordStamps> {
  return putLocalDbRecord(storeName, prepareRecord(storeName, storeId || Reflect.get(record, "storeId"), record));
}

/** The whole list, or nothing of it. A record that names its shop keeps it. */
export async function cacheStoreScopedRecords<Row extends object>(
  storeName: LocalStoreName,
  storeId: string,
  records: Row[],
): Promise<(Row & CachedRecordStamps)[]> {
  const prepare = (record: Row) => prepareRecord(storeName, Reflect.get(record, "storeId") || storeId, record);
  return putLocalDbRecords(storeName, records.map(prepare));
}

export function prepareRecord<Row extends object>(
  storeName: LocalStoreName,
  storeId: unknown,
  record: Row,
): Row & CachedRecordStamps {
  const store = toText(storeId).trim();
  if (!store) throw new Error("local-first-store-id-required");
  const key = getCachedRecordKey(storeName, record);
  if (!key) throw new Error("local-first-record-id-required");
  return stampRecord({ ...record, [LOCAL_FIRST_STORE_KEY_PATHS[storeName]]: key, storeId: store });
}

/** Rows from the cloud have an `id`, also where the device's store names them by another field. */
export function getCachedRecordKey(storeName: LocalStoreName, record: object): string {
  const { [LOCAL_FIRST_STORE_KEY_PATHS[storeName]]: ownKey, id, key } = record as LocalDbRecord;
  return toText(ownKey || id || key).trim();
}

/** Of one shop, or of all. */
export function listCachedStoreScopedRecords<Row extends object = LocalDbRecord>(
  storeName: LocalStoreName,
  storeId: string,
): Promise<Row[]> {
  return storeId ? listLocalDbRecordsByIndex(storeName, "storeId", storeId) : listLocalDbRecords(storeName);
}

const READ_AT_ONCE = 1_000;

/**
 * The same for lists of ten thousands: the browser unpacks some at a time, and a tap in between is answered. What changes
 * meanwhile can be there as it was before. Whoever needs little of each record, or none of some, keeps only that in memory.
 */
export async function listCachedRecordsInTurns<Row extends { storeId?: string }>(
  storeName: LocalStoreName,
  storeId: string,
  shorten: (record: Row) => Row | undefined = (record) => record,
): Promise<Row[]> {
  const keys = await listCachedKeys(storeName, storeId);
  const readTurn = async (start: number): Promise<Row[]> => {
    const [firstKey, ...others] = keys.slice(start, start + READ_AT_ONCE);
    if (firstKey === undefined) return [];
    const lastKey = others.at(-1) ?? firstKey;
    return readLocalDb([storeName], (transaction) => transaction.listBetween(storeName, firstKey, lastKey));
  };
  const records: Row[] = [];
  // The next records are read from the disk while the browser unpacks these.
  let upcoming = readTurn(0);
  for (let start = 0; start < keys.length; start += READ_AT_ONCE) {
    const turn = upcoming;
    upcoming = readTurn(start + READ_AT_ONCE);
    // If this turn fails, nobody awaits the next one any more, and its failure must not count as unhandled.
    upcoming.catch(() => {});
    for (const record of await turn) {
      const kept = record.storeId === storeId && shorten(record);
      if (kept) records.push(kept);
    }
  }
  return records;
}

interface StaleMarks {
  storeName: LocalStoreName;
  storeId: string;
  count: number;
}

export async function markStoreScopedRecordsStale(
  storeName: LocalStoreName,
  storeId: string,
  reason = "manual",
): Promise<StaleMarks> {
  const keys = await listCachedKeys(storeName, storeId);
  await writeInTurns(storeName, keys, async (transaction, key) => {
    const stored = await transaction.get(storeName, key);
    if (stored) await transaction.put(storeName, markRecordStale(stored, reason));
  });
  return { storeName, storeId, count: keys.length };
}

export function listCachedKeys(storeName: LocalStoreName, storeId: string): Promise<string[]> {
  return readLocalDb([storeName], (transaction) => transaction.listKeys(storeName, storeId));
}

interface PurgeOptions {
  includeStoreSnapshot?: boolean;
  storeNames?: LocalStoreName[];
}

interface PurgeReport {
  storeId: string;
  deleted: number;
  stores: { storeName: LocalStoreName; count: number }[];
}

/** Removes all that the device holds of a shop, or the named parts of it: also what the cloud hasn't learned. */
export async function purgeCachedStoreScopedRecords(
  storeId: string,
  { includeStoreSnapshot = true, storeNames = [] }: PurgeOptions = {},
): Promise<PurgeReport> {
  const report: PurgeReport = { storeId: storeId.trim(), deleted: 0, stores: [] };
  if (!report.storeId) return report;
  const note = (storeName: LocalStoreName, count: number) => {
    if (count > 0) report.stores.push({ storeName, count });
    report.deleted += count;
  };

  await forgetCollectionSyncStates(report.storeId);
  const isNamed = (storeName: LocalStoreName) => storeNames.length === 0 || storeNames.includes(storeName);
  // The summaries go first: as long as they are there, each record that is deleted is noted for them.
  const isSums = (storeName: LocalStoreName) => Number(storeName === LOCAL_SUMMARIES_STORE_NAME);
  const named = LOCAL_FIRST_STORE_ID_INDEXES.filter(isNamed).sort((one, other) => isSums(other) - isSums(one));
  for (const storeName of named) {
    const keys = await listCachedKeys(storeName, report.storeId);
    await writeInTurns(storeName, keys, (transaction, key) => transaction.delete(storeName, key));
    note(storeName, keys.length);
  }
  if (includeStoreSnapshot) {
    const isDeleted = await deleteLocalDbRecord("storeSnapshot", report.storeId, (snapshot) => Boolean(snapshot));
    note("storeSnapshot", isDeleted ? 1 : 0);
  }
  return report;
}
