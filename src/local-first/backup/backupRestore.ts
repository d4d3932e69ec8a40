import { isRecord } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { type LocalDbRecord, putLocalDbRecord } from "../localDatabase";
import { LOCAL_FIRST_STORE_KEY_PATHS, type LocalStoreName } from "../localDatabaseSchema";
import { writeInTurns } from "../localTransaction";
import { isRestoredCopy, markRestored } from "../recordStamps";
import { slugifyBackupName } from "./backupFile";
import { listBackupRows, type ParsedBackup, previewLocalBackup } from "./backupPreview";
import { redactBackupPayload } from "./backupRedaction";
import { type BackupSource, LOCAL_BACKUP_STORES } from "./backupSources";
import { readFinanceDebtsBackupSource, saveFinanceDebts } from "./financeDebts";

/** Old changes aren't among them: sent a second time, they would undo what has happened since. */
const LOCAL_BACKUP_RESTORE_STORES = Object.freeze(LOCAL_BACKUP_STORES.filter((source) => source !== "outbox"));

export interface BackupRestoreResult {
  id: string;
  storeId: string;
  createdAt: string;
  type: "backup-restore-merge-add-only";
  backupId: string;
  /** How many records each source got. */
  restored: Record<string, number>;
  skipped: { outbox: number; existing: Record<string, number>; invalid: Record<string, number> };
  /** For which the device had no room. Once it has some, another merge brings them. */
  unsavedDebts: number;
  warnings: string[];
}

interface RestoreOptions {
  targetStoreId?: string;
  stores?: readonly BackupSource[];
  /** Whether the store has deleted the record on purpose since the file was written: then it doesn't come back. */
  isOutdated?: (source: BackupSource, row: LocalDbRecord) => boolean;
  /** Gets the records that the device's database has now besides. */
  onRestored?: (storeName: LocalStoreName, records: readonly LocalDbRecord[]) => void;
}

/** Adds what the device lacks, and changes nothing of what it has. What is added stays on this device. */
export async function restoreLocalBackupMerge(
  backup: ParsedBackup,
  {
    targetStoreId = "",
    stores = LOCAL_BACKUP_RESTORE_STORES,
    isOutdated = () => false,
    onRestored = () => {},
  }: RestoreOptions = {},
): Promise<BackupRestoreResult> {
  const preview = await previewLocalBackup(backup);
  const storeId = targetStoreId.trim() || preview.storeId;
  if (!storeId) throw new Error("restore-store-id-required");
  const token = createRestoreToken(preview.id);
  const result: BackupRestoreResult = {
    id: `restore-${token}`,
    storeId,
    createdAt: new Date().toISOString(),
    type: "backup-restore-merge-add-only",
    backupId: preview.id,
    restored: {},
    skipped: { outbox: listBackupRows(backup.localData, "outbox").length, existing: {}, invalid: {} },
    unsavedDebts: 0,
    warnings: preview.warnings,
  };
  for (const source of stores) {
    if (source === "outbox") continue;
    const rows = listBackupRows(backup.localData, source).filter((row) => !isOutdated(source, row));
    const {
      restored,
      skippedExisting,
      skippedInvalid,
      unsaved = 0,
    } = source === "finance_debts"
      ? restoreFinanceDebtsFromBackup(rows, storeId, token)
      : await restoreRows(source, rows, { storeId, token, onRestored });
    result.restored[source] = restored;
    result.unsavedDebts += unsaved;
    if (skippedExisting) result.skipped.existing[source] = skippedExisting;
    if (skippedInvalid) result.skipped.invalid[source] = skippedInvalid;
  }
  await putLocalDbRecord("syncLogs", result).catch(() => {});
  return result;
}

/** The time at its end tells two merges of one backup apart. */
const createRestoreToken = (backupId: string) =>
  `${slugifyBackupName(backupId || "backup").slice(0, 18)}-${Date.now()}`;

type StoredSource = Exclude<BackupSource, "finance_debts">;

interface RestoreCounts {
  restored: number;
  skippedExisting: number;
  skippedInvalid: number;
  unsaved?: number;
}

/**
 * Each record is looked for in the commit that writes it: a sale made meanwhile isn't painted over. What an earlier merge
 * had brought before the device was full is reported with the rest, since no page has shown it yet.
 */
async function restoreRows(
  source: StoredSource,
  rows: LocalDbRecord[],
  { storeId, token, onRestored }: Required<Pick<RestoreOptions, "onRestored">> & { storeId: string; token: string },
): Promise<RestoreCounts> {
  const counts = { skippedExisting: 0, skippedInvalid: 0 };
  const restored: LocalDbRecord[] = [];
  const broughtBefore: LocalDbRecord[] = [];
  await writeInTurns(source, rows, async (transaction, row) => {
    const prepared = prepareRestoredRow(source, row, storeId, token);
    const key = toText(prepared?.[LOCAL_FIRST_STORE_KEY_PATHS[source]]);
    const stored = prepared && key ? await transaction.get<LocalDbRecord>(source, key) : undefined;
    if (!prepared || !key) counts.skippedInvalid++;
    else if (stored) {
      counts.skippedExisting++;
      if (isRestoredCopy(stored)) broughtBefore.push(stored);
    } else {
      await transaction.put(source, prepared);
      restored.push(prepared);
    }
  });
  const shown = [...broughtBefore, ...restored];
  if (shown.length > 0) onRestored(source, shown);
  return { ...counts, restored: restored.length };
}

/**
 * Settings that concern one device alone and aren't restored: how far it has read the cloud, what it still has to
 * delete there, its safety copies of debts, and how it starts. A restored deletion would take the record from
 * everybody, and profiles, which a backup keeps without their PINs, would open to anybody.
 */
const DEVICE_NOTE = /^(boot|collection-sync|local-sync-modules|pending-deletion|kept-debt):/;

const isDeviceNote = (source: StoredSource, { key }: LocalDbRecord) =>
  (source === "appMeta" || source === "settings") && DEVICE_NOTE.test(toText(key));

/** Null for what has no name, and for what concerns one device alone. */
function prepareRestoredRow(
  source: StoredSource,
  row: LocalDbRecord,
  storeId: string,
  token: string,
): LocalDbRecord | null {
  const key = isRecord(row) ? getBackupRestoreKey(source, row) : "";
  if (!key || isDeviceNote(source, row)) return null;
  return markRestoredRow(
    {
      ...row,
      ...(source === "local_summaries" ? { key } : { id: key }),
      ...(source === "storeSnapshot" && { key: storeId }),
    },
    storeId,
    token,
  );
}

function getBackupRestoreKey(source: BackupSource, { id, key }: LocalDbRecord): string {
  return toText(source === "local_summaries" ? key || id : id || key).trim();
}

/** A file may have been written by hand: what it names as a secret stays out of the device as well. */
function markRestoredRow(row: LocalDbRecord, storeId: string, token: string): LocalDbRecord {
  const restoredAtLocal = new Date().toISOString();
  const marked = { ...markRestored(row), storeId, restoredFromBackupId: token, restoredAtLocal };
  return redactBackupPayload(marked, "backup").value;
}

function restoreFinanceDebtsFromBackup(rows: LocalDbRecord[], storeId: string, token: string): RestoreCounts {
  const known = storeId ? readFinanceDebtsBackupSource(storeId) : [];
  const ids = new Set(known.map(({ id }) => toText(id).trim()));
  const added: LocalDbRecord[] = [];
  let skippedInvalid = 0;
  for (const row of rows) {
    const id = storeId && isRecord(row) ? toText(row.id).trim() : "";
    if (!id) skippedInvalid++;
    else if (!ids.has(id)) {
      ids.add(id);
      added.push(markRestoredRow({ ...row, cloudUpdatedAt: "", cloudSyncPending: true }, storeId, token));
    }
  }
  const skippedExisting = rows.length - skippedInvalid - added.length;
  const isSaved = added.length === 0 || saveFinanceDebts(storeId, [...known, ...added]);
  const counts = isSaved ? { restored: added.length } : { restored: 0, unsaved: added.length };
  return { ...counts, skippedExisting, skippedInvalid };
}
