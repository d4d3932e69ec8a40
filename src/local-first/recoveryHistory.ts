import { getLocalStoreNameForCollection, syncedCollections } from "../core/backend/collectionSettings";
import { drawRandomCharacters } from "../core/rules/codes";
import { slugifyKeepingCase, toText } from "../core/rules/text";
import {
  deleteLocalDbRecord,
  getLocalDbRecord,
  type LocalDbRecord,
  listLocalDbRecords,
  listLocalDbRecordsByIndex,
} from "./localDatabase";
import { getRecordKey, type LocalStoreName } from "./localDatabaseSchema";
import { writeLocalDb } from "./localTransaction";
import { isRestoredCopy, markRecordStale, markRestored } from "./recordStamps";

/** A record that left the device, kept for a person who wants it back. */
export interface LocalRecoveryEntry {
  id: string;
  storeId: string;
  collectionName: string;
  localStoreName: LocalStoreName;
  label: string;
  recordId: string;
  record: LocalDbRecord;
  source: string;
  deletedAtLocal: string;
  /** Empty until then. */
  restoredAtLocal: string;
}

export const MAX_ENTRIES_PER_STORE = 120;
const MAX_SLUG_LENGTH = 48;

interface RemovedRecords {
  storeId: string;
  localStoreName: LocalStoreName;
  /** The cloud's name for them, where it differs. */
  collectionName?: string;
  label?: string;
  records: LocalDbRecord[];
  source?: string;
}

export async function archiveLocalRecoveryRecords(removed: RemovedRecords): Promise<LocalRecoveryEntry[]> {
  const entries = buildEntries(removed);
  if (!removed.storeId || entries.length === 0) return [];
  await writeLocalDb(["recovery_history"], async (transaction) => {
    await Promise.all(entries.map((entry) => transaction.put("recovery_history", entry)));
    const history = await transaction.list<LocalRecoveryEntry>("recovery_history", "storeId", removed.storeId);
    const surplus = history.sort(newestFirst).slice(MAX_ENTRIES_PER_STORE);
    await Promise.all(surplus.map(({ id }) => transaction.delete("recovery_history", id)));
  });
  return entries;
}

function buildEntries(removed: RemovedRecords): LocalRecoveryEntry[] {
  const { storeId, localStoreName, collectionName = localStoreName, label = collectionName, records, source } = removed;
  const deletedAtLocal = new Date().toISOString();
  return records
    .map((record) => ({ record, recordId: toText(record.id || record.key) }))
    .filter(({ recordId }) => recordId !== "")
    .slice(0, MAX_ENTRIES_PER_STORE)
    .map(({ record, recordId }) => ({
      id: [...[storeId, localStoreName, recordId].map(toSlug), Date.now(), drawRandomCharacters(6)].join(":"),
      storeId,
      collectionName,
      localStoreName,
      label,
      recordId,
      record,
      source: source?.trim() || "remote-delete-sync",
      deletedAtLocal,
      restoredAtLocal: "",
    }));
}

const toSlug = (text: string) => slugifyKeepingCase(text, MAX_SLUG_LENGTH) || "item";

const newestFirst = (one: LocalRecoveryEntry, other: LocalRecoveryEntry) =>
  other.deletedAtLocal.localeCompare(one.deletedAtLocal);

/** Of one store, or of all. A history that can't be read is empty. */
export async function listLocalRecoveryHistory(
  storeId: string,
  { includeRestored = false, limit = 80 } = {},
): Promise<LocalRecoveryEntry[]> {
  const reading = storeId
    ? listLocalDbRecordsByIndex<LocalRecoveryEntry>("recovery_history", "storeId", storeId)
    : listLocalDbRecords<LocalRecoveryEntry>("recovery_history");
  const entries = await reading.catch(() => []);
  return entries
    .filter(({ restoredAtLocal }) => includeRestored || !restoredAtLocal)
    .sort(newestFirst)
    .slice(0, limit || 80);
}

/**
 * The record comes back marked as old, so that the next look at its collection asks the cloud what became of it. It stays
 * when the cloud doesn't have it. One that is there again is newer, and stays as it is.
 */
export async function restoreLocalRecoveryHistoryEntry(
  entryId: string,
): Promise<{ entry: LocalRecoveryEntry; record: LocalDbRecord }> {
  if (!entryId.trim()) throw new Error("recovery-entry-id-required");
  const archived = await getLocalDbRecord<LocalRecoveryEntry>("recovery_history", entryId.trim());
  // The history can come from a backup that somebody wrote by hand: nothing of it may pass for a change to be sent.
  const isOfCollection = syncedCollections.some(
    (name) => getLocalStoreNameForCollection(name) === archived?.localStoreName,
  );
  if (!archived?.record || !isOfCollection) throw new Error("recovery-entry-not-found");

  const { localStoreName, storeId } = archived;
  const now = new Date().toISOString();
  const restored = {
    ...markRestored(markRecordStale(archived.record, "recovered-from-local-history")),
    storeId: archived.record.storeId || storeId,
    recoveredFromLocalHistoryAt: now,
  };
  const entry = { ...archived, restoredAtLocal: now };
  const record = await writeLocalDb([localStoreName, "recovery_history"], async (transaction) => {
    await transaction.put("recovery_history", entry);
    const current = await transaction.get<LocalDbRecord>(localStoreName, getRecordKey(localStoreName, restored));
    if (current && !isRestoredCopy(current)) return current;
    await transaction.put(localStoreName, restored);
    return restored;
  });
  return { entry, record };
}

export function clearLocalRecoveryHistoryEntry(entryId: string): Promise<boolean> {
  return deleteLocalDbRecord("recovery_history", entryId.trim());
}
