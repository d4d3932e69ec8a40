import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import { listLocalDbRecordsByIndex } from "../../local-first/localDatabase";
import { writeLocalDb } from "../../local-first/localTransaction";
import { listQueuedChanges } from "../../local-first/outboxQueue";
import { isRestoredCopy, isSameRecord } from "../../local-first/recordStamps";
import type { ImportRecord } from "./importRecord";
import {
  buildImportRowKey,
  deleteImportLocally,
  getChangeTime,
  importStoreNames,
  type LocalImportRecord,
  listImports,
  toLocalImportRecord,
  writeImportRows,
} from "./importStore";

/**
 * What the device knew when it asked the cloud. Changes made here before the answer arrives take precedence over it.
 */
interface KnownImports {
  /** The time of each import's last change, by id. */
  times: Map<string, string>;
  /** The ids of imports that the cloud has had. */
  syncedIds: string[];
  /** The ids of imports with a change, or a deletion, that the cloud doesn't know yet. */
  waitingIds: Set<string>;
}

export async function readKnownImports(storeId: string): Promise<KnownImports> {
  const rows = await listLocalDbRecordsByIndex<LocalImportRecord>("imports", "storeId", storeId);
  const queue = await listQueuedChanges(storeId);
  const waiting = queue.filter(({ entityType }) => entityType === "import");
  const synced = rows.filter((row) => row.syncMode === "cloud" && !isRestoredCopy(row));
  return {
    times: new Map(rows.map(({ id, updatedAt }) => [id, updatedAt])),
    syncedIds: synced.map(({ id }) => id),
    waitingIds: new Set(waiting.flatMap(({ recordIds }) => recordIds)),
  };
}

/**
 * Takes over all imports that the cloud has of a store. `known` is what the device knew before it asked. An import that
 * the cloud had and no longer has was deleted on another device, so it is deleted here too.
 */
export async function mergeCloudImportsIntoLocal(
  cloudRecords: readonly Fields[],
  storeId: string,
  known?: KnownImports,
): Promise<ImportRecord[]> {
  if (!storeId) return [];
  const { times, syncedIds, waitingIds } = known ?? (await readKnownImports(storeId));
  const cloudIds = new Set(cloudRecords.map(({ id }) => firstText(id)));
  for (const cloudRecord of cloudRecords) {
    const id = firstText(cloudRecord.id);
    if (id && !waitingIds.has(id)) await saveCloudImportLocally(cloudRecord, storeId, times.get(id));
  }
  for (const id of syncedIds) {
    if (!cloudIds.has(id) && !waitingIds.has(id)) await forgetImport(storeId, id, times.get(id));
  }
  return listImports(storeId);
}

/** Deletes an import from the device, unless it has been changed since `knownTime`. */
function forgetImport(storeId: string, id: string, knownTime: string | undefined): Promise<void> {
  return writeLocalDb(importStoreNames, async (transaction) => {
    const stored = await transaction.get<ImportRecord>("imports", buildImportRowKey(storeId, id));
    if (stored?.updatedAt === knownTime) await deleteImportLocally(transaction, storeId, id);
  });
}

/**
 * Saves a copy from the cloud with the cloud's own time, and with the photos that never left this device. Returns null
 * when the device has a newer version, or has changed or deleted the import since `knownTime`.
 */
export function saveCloudImportLocally(
  cloudRecord: Fields,
  storeId: string,
  knownTime: string | undefined,
): Promise<LocalImportRecord | null> {
  return writeLocalDb(importStoreNames, async (transaction) => {
    const key = buildImportRowKey(storeId, firstText(cloudRecord.id));
    const stored = await transaction.get<LocalImportRecord>("imports", key);
    if (stored?.updatedAt !== knownTime) return null;
    if (stored && getChangeTime(stored) > getChangeTime(cloudRecord)) return null;
    const photos = new Map(stored?.items.map(({ id, imageAsset }) => [id, imageAsset]));
    const items = asArray(cloudRecord.items)
      .map(toFields)
      .map((item) => ({ ...item, imageAsset: item.imageAsset || photos.get(toText(item.id)) }));
    const copy = { ...cloudRecord, items, storeId, syncMode: "cloud" };
    const saved = toLocalImportRecord(copy, storeId, { isLocalChange: false });
    if (!stored || !isSameRecord(stored, saved)) await writeImportRows(transaction, saved);
    return saved;
  });
}
