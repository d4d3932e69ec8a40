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

/** What the device knew when it asked the cloud. Whatever changes here until the answer comes, counts more. */
interface KnownImports {
  /** When each was last changed. */
  times: Map<string, string>;
  /** Those that the cloud has had. */
  syncedIds: string[];
  /** Those with a change that the cloud doesn't know yet, also when they are deleted. */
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
 * Takes over all that the cloud has of a store, given what was known before it was asked. An import that the cloud had and no
 * longer has was deleted on another device, and goes here too.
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
    if (id && !waitingIds.has(id)) await saveCloudImportLocally(cloudRecord, storeId, { isNew: !times.has(id) });
  }
  for (const id of syncedIds) {
    if (!cloudIds.has(id) && !waitingIds.has(id)) await forgetImport(storeId, id, times.get(id));
  }
  return listImports(storeId);
}

/** Unless somebody changes it right now. */
function forgetImport(storeId: string, id: string, knownTime: string | undefined): Promise<void> {
  return writeLocalDb(importStoreNames, async (transaction) => {
    const stored = await transaction.get<ImportRecord>("imports", buildImportRowKey(storeId, id));
    if (stored?.updatedAt === knownTime) await deleteImportLocally(transaction, storeId, id);
  });
}

/**
 * A copy from the cloud, as old as it is there, with the photos that never left this device. Null where the device has a newer
 * one, or has deleted it meanwhile.
 */
export function saveCloudImportLocally(
  cloudRecord: Fields,
  storeId: string,
  { isNew = true } = {},
): Promise<LocalImportRecord | null> {
  return writeLocalDb(importStoreNames, async (transaction) => {
    const key = buildImportRowKey(storeId, firstText(cloudRecord.id));
    const stored = await transaction.get<LocalImportRecord>("imports", key);
    if (stored ? getChangeTime(stored) > getChangeTime(cloudRecord) : !isNew) return null;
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
