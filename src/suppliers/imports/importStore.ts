import { listLocalDbRecordsByIndex } from "../../local-first/localDatabase";
import type { LocalStoreName } from "../../local-first/localDatabaseSchema";
import { writeLocalDb } from "../../local-first/localTransaction";
import type { ImportActivityLog, ImportReceipt, ImportRecord } from "./importRecord";
import {
  deleteImportRows,
  type ImportActivity,
  type ImportActivityInput,
  importStoreNames,
  type LocalImportRecord,
  writeImport,
  writeImportActivity,
} from "./importRows";
import { type ImportRecordInput, normalizeImportRecord } from "./normalizeImport";

/** Imports live on the device first. Each change is kept whole, or not at all. */
export function saveImportLocally(
  importRecord: ImportRecordInput,
  storeId: string,
  ...activities: ImportActivity[]
): Promise<LocalImportRecord> {
  return writeLocalDb(importStoreNames, (transaction) =>
    writeImport(transaction, importRecord, storeId, ...activities),
  );
}

/** Newest first. */
export async function listImports(storeId: string): Promise<ImportRecord[]> {
  const rows = await listRows<ImportRecord>("imports", storeId);
  return sortNewestFirst(rows.map((row) => normalizeImportRecord(row)));
}

export async function deleteImportLocally(storeId: string, importId: string): Promise<boolean> {
  if (!storeId || !importId) return false;
  await writeLocalDb(importStoreNames, (transaction) => deleteImportRows(transaction, storeId, importId));
  return true;
}

export async function logImportActivity(activity: ImportActivityInput): Promise<ImportActivityLog | null> {
  if (!activity.storeId || !activity.importId) return null;
  return writeLocalDb(["import_activity_logs"], (transaction) => writeImportActivity(transaction, activity));
}

/** What happened to an import, the last first. */
export async function listImportActivity(storeId: string, importId: string): Promise<ImportActivityLog[]> {
  const logs = await listRows<ImportActivityLog>("import_activity_logs", storeId);
  return logs
    .filter((log) => log.importId === importId)
    .sort((one, other) => Date.parse(other.createdAt) - Date.parse(one.createdAt));
}

/** The last that was worked on first. */
export async function listImportReceipts(storeId: string, importId: string): Promise<ImportReceipt[]> {
  const receipts = await listRows<ImportReceipt>("import_receipts", storeId);
  return sortNewestFirst(receipts.filter((receipt) => receipt.importId === importId));
}

/** None where the device can't read them. */
async function listRows<Row extends object>(storeName: LocalStoreName, storeId: string): Promise<Row[]> {
  if (!storeId) return [];
  return listLocalDbRecordsByIndex<Row>(storeName, "storeId", storeId).catch(() => []);
}

interface Dated {
  updatedAt?: unknown;
  createdAt?: unknown;
}

/** When it was last changed, in milliseconds. */
export const getChangeTime = ({ updatedAt, createdAt }: Dated) => Date.parse(String(updatedAt || createdAt)) || 0;

const sortNewestFirst = <Row extends Dated>(rows: Row[]) =>
  rows.sort((one, other) => getChangeTime(other) - getChangeTime(one));
