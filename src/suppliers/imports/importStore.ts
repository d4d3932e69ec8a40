import { getCloudTime } from "../../core/backend/cloudTime";
import { toFields } from "../../core/rules/cloudValues";
import { drawRandomCharacters } from "../../core/rules/codes";
import { firstText } from "../../core/rules/text";
import { listLocalDbRecordsByIndex } from "../../local-first/localDatabase";
import type { LocalStoreName } from "../../local-first/localDatabaseSchema";
import type { LocalTransaction } from "../../local-first/localWork";
import type { CachedRecordStamps } from "../../local-first/recordStamps";
import type { ImportActivityLog, ImportReceipt, ImportRecord } from "./importRecord";
import { joinEdits } from "./joinEdits";
import { type ImportRecordInput, normalizeImportRecord } from "./normalizeImport";

/** The device's tables for imports. The parts of an import and its history have tables of their own. */
const IMPORT_LOCAL_STORES = Object.freeze({
  IMPORTS: "imports",
  ITEMS: "import_items",
  COSTS: "import_costs",
  QUOTES: "import_quotes",
  DOCUMENTS: "import_documents",
  RECEIPTS: "import_receipts",
  ACTIVITY_LOGS: "import_activity_logs",
} as const satisfies Record<string, LocalStoreName>);

/**
 * The tables for a transaction that changes imports. Every function with a `transaction` parameter, here and in the
 * files beside, writes only to these.
 */
export const importStoreNames: LocalStoreName[] = Object.values(IMPORT_LOCAL_STORES);

export interface LocalImportRecord extends ImportRecord, CachedRecordStamps {
  key: string;
}

export interface ImportActivity {
  type?: string;
  label?: string;
  metadata?: object;
}

export const buildImportRowKey = (storeId: string, importId: string) => `${storeId}:${importId}`;

export function createImportId(prefix: "import" | "import-log" | "import-quote" | "import-receipt"): string {
  return `${prefix}-${globalThis.crypto?.randomUUID?.() ?? `${Date.now()}-${drawRandomCharacters(12)}`}`;
}

/**
 * Prepares an import for the device. A copy from the cloud keeps its time. A local change gets a newer one, by which
 * the devices recognise the latest version.
 */
export function toLocalImportRecord(
  given: ImportRecordInput,
  storeId: string,
  { isLocalChange = true } = {},
): LocalImportRecord {
  const cachedAtLocal = new Date().toISOString();
  const editedAt = firstText(given.updatedAt, given.createdAt);
  const updatedAt = isLocalChange ? getTimeAfter(editedAt) : editedAt || cachedAtLocal;
  const id = firstText(given.id) || createImportId("import");
  const importRecord = normalizeImportRecord({ ...given, id, storeId: firstText(given.storeId, storeId), updatedAt });
  return {
    ...importRecord,
    key: buildImportRowKey(importRecord.storeId, importRecord.id),
    cachedAtLocal,
    updatedAtLocal: isLocalChange ? updatedAt : "",
    localForceStale: false,
  };
}

/** Returns the current time, or one just after `time` if that came from a device whose clock is ahead. */
function getTimeAfter(time: string): string {
  const last = Date.parse(time) || 0;
  const now = getCloudTime();
  return Date.parse(now) > last ? now : new Date(last + 1).toISOString();
}

const SAVED: ImportActivity = { type: "import_saved", label: "Importacion guardada localmente" };

/**
 * Saves an edited import and adds the activities to its history. `opened` is the version that somebody has edited here:
 * what other devices have changed since stays. The state of the inventory entries is always the device's own.
 */
export async function saveImportLocally(
  transaction: LocalTransaction,
  given: ImportRecordInput,
  storeId: string,
  opened: ImportRecord | null = null,
  ...activities: ImportActivity[]
): Promise<LocalImportRecord> {
  const key = buildImportRowKey(firstText(given.storeId, storeId), firstText(given.id));
  const stored = await transaction.get<ImportRecord>("imports", key);
  const { inventoryTransfer, updatedAt, syncMode } = stored ?? given;
  const isOutdated = opened && stored && getChangeTime(opened) < getChangeTime(stored);
  const edited = isOutdated ? joinEdits(normalizeImportRecord(given), opened, normalizeImportRecord(stored)) : given;
  return writeChangedImport(transaction, { ...edited, inventoryTransfer, updatedAt, syncMode }, storeId, ...activities);
}

/** Does the same as `saveImportLocally`, but takes the state of the inventory entries from the given import. */
export async function writeChangedImport(
  transaction: LocalTransaction,
  given: ImportRecordInput,
  storeId: string,
  ...activities: ImportActivity[]
): Promise<LocalImportRecord> {
  const saved = toLocalImportRecord(given, storeId);
  const said = activities.length ? activities : [SAVED];
  const logs = said.map((activity, position) => {
    // The times differ by a millisecond, so that the entries keep their order.
    const createdAt = new Date(Date.parse(saved.updatedAt) + position).toISOString();
    return { ...activity, storeId: saved.storeId, importId: saved.id, createdAt };
  });
  await Promise.all([
    writeImportRows(transaction, saved),
    ...logs.map((activity) => logImportActivity(transaction, activity)),
  ]);
  return saved;
}

export async function writeImportRows(transaction: LocalTransaction, saved: LocalImportRecord): Promise<void> {
  const { key, storeId, id: importId, updatedAt } = saved;
  const ofImport = { storeId, importId, updatedAt };
  await Promise.all([
    transaction.put("imports", saved),
    transaction.put("import_costs", { ...saved.costs, ...ofImport, key: `${key}:costs` }),
    ...saved.items.map((item) =>
      transaction.put("import_items", { ...item, ...ofImport, key: `${key}:item:${item.id}` }),
    ),
  ]);
}

interface ImportActivityInput extends ImportActivity {
  storeId: string;
  importId: string;
  createdAt?: string;
}

function buildImportActivityLog(given: ImportActivityInput): ImportActivityLog {
  const id = createImportId("import-log");
  const [storeId, importId] = [firstText(given.storeId), firstText(given.importId)];
  return {
    id,
    key: `${buildImportRowKey(storeId, importId)}:log:${Date.now()}:${id}`,
    storeId,
    importId,
    type: firstText(given.type, "activity"),
    label: firstText(given.label, "Actividad registrada"),
    metadata: toFields(given.metadata),
    createdAt: given.createdAt || new Date().toISOString(),
  };
}

export async function logImportActivity(
  transaction: LocalTransaction,
  activity: ImportActivityInput,
): Promise<ImportActivityLog> {
  const log = buildImportActivityLog(activity);
  await transaction.put("import_activity_logs", log);
  return log;
}

/** Deletes an import from the device, with everything that belongs to it. */
export async function deleteImportLocally(
  transaction: LocalTransaction,
  storeId: string,
  importId: string,
): Promise<void> {
  const deleteRowsOf = async (storeName: LocalStoreName) => {
    const rows = await transaction.list<{ key: string; importId?: string }>(storeName, "storeId", storeId);
    const ownRows = rows.filter((row) => row.importId === importId);
    await Promise.all(ownRows.map(({ key }) => transaction.delete(storeName, key)));
  };
  const { IMPORTS, ...others } = IMPORT_LOCAL_STORES;
  await transaction.delete(IMPORTS, buildImportRowKey(storeId, importId));
  await Promise.all(Object.values(others).map(deleteRowsOf));
}

/** Lists the imports, newest first. */
export async function listImports(storeId: string): Promise<ImportRecord[]> {
  const rows = await listRows<ImportRecord>("imports", storeId);
  return sortNewestFirst(rows.map((row) => normalizeImportRecord(row)));
}

/** Lists the history of an import, newest first. */
export async function listImportActivity(storeId: string, importId: string): Promise<ImportActivityLog[]> {
  const logs = await listRows<ImportActivityLog>("import_activity_logs", storeId);
  return logs
    .filter((log) => log.importId === importId)
    .sort((one, other) => Date.parse(other.createdAt) - Date.parse(one.createdAt));
}

/** Lists the receipts of an import, the last changed first. */
export async function listImportReceipts(storeId: string, importId: string): Promise<ImportReceipt[]> {
  const receipts = await listRows<ImportReceipt>("import_receipts", storeId);
  return sortNewestFirst(receipts.filter((receipt) => receipt.importId === importId));
}

/** Returns an empty list when the device can't read the rows. */
async function listRows<Row extends object>(storeName: LocalStoreName, storeId: string): Promise<Row[]> {
  if (!storeId) return [];
  return listLocalDbRecordsByIndex<Row>(storeName, "storeId", storeId).catch(() => []);
}

interface Dated {
  updatedAt?: unknown;
  createdAt?: unknown;
}

/** Returns the time of the last change in milliseconds. */
export const getChangeTime = ({ updatedAt, createdAt }: Dated) => Date.parse(String(updatedAt || createdAt)) || 0;

const sortNewestFirst = <Row extends Dated>(rows: Row[]) =>
  rows.sort((one, other) => getChangeTime(other) - getChangeTime(one));
