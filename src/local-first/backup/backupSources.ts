import { toText } from "../../core/rules/text";
import { type LocalDbRecord, listLocalDbRecords } from "../localDatabase";
import { LOCAL_FIRST_STORE_ID_INDEXES, type LocalStoreName } from "../localDatabaseSchema";
import { listCachedRecordsInTurns } from "../recordCache";
import { getCachedStoreSnapshot } from "../storeSnapshots";
import { readFinanceDebtsBackupSource } from "./financeDebts";

export type BackupSource = Exclude<LocalStoreName, "local_backups"> | "finance_debts";

/** All that a device holds of a store, in the order in which it is read and restored. */
export const LOCAL_BACKUP_STORES = Object.freeze([
  ...([
    "appMeta",
    "storeSnapshot",
    "inventory",
    "categories",
    "customers",
    "carts",
    "orders",
    "ordersPending",
  ] as const),
  ...(["sales", "salesPending", "finances", "discount_requests", "shifts", "authorization_logs", "layaways"] as const),
  ...(["support_chats", "internal_chats", "suppliers", "supplier_purchases", "supplier_payables"] as const),
  ...(["supplier_payments", "imports", "import_items", "import_costs", "import_quotes", "import_documents"] as const),
  ...(["import_receipts", "import_activity_logs", "finance_debts", "local_summaries", "settings", "outbox"] as const),
  ...(["syncLogs", "recovery_history", "inventory_media_cache"] as const),
]) satisfies readonly BackupSource[];

/** What concerns the device and its work with the cloud: no collection of the store. */
const OPERATIONAL_SOURCES: readonly BackupSource[] = [
  ...(["appMeta", "storeSnapshot", "settings", "outbox", "syncLogs", "recovery_history"] as const),
];

const OTHER_COLLECTION_NAMES: Partial<Record<BackupSource, string>> = {
  carts: "saved_carts",
  ordersPending: "orders",
  salesPending: "sales",
};

/** The cloud's collection for the records of each source. */
export const BACKUP_COLLECTION_BY_LOCAL_STORE: ReadonlyMap<BackupSource, string> = new Map(
  LOCAL_BACKUP_STORES.filter((source) => !OPERATIONAL_SOURCES.includes(source)).map((source) => [
    source,
    OTHER_COLLECTION_NAMES[source] ?? source,
  ]),
);

/** A store is whole without them: the device makes them anew, or only looks back at them. */
const DISPENSABLE_SOURCES: readonly BackupSource[] = [
  ...(["appMeta", "settings", "local_summaries", "syncLogs", "recovery_history", "inventory_media_cache"] as const),
];

/** Fails for records that nobody could bring back: a copy without the sales that still wait here mustn't pass for one. */
export async function readBackupStoreRecords(source: BackupSource, storeId: string): Promise<LocalDbRecord[]> {
  try {
    return await readSource(source, storeId);
  } catch (error) {
    if (!DISPENSABLE_SOURCES.includes(source)) throw new Error("backup-source-unreadable", { cause: error });
    console.warn(`The backup goes without ${source}:`, error);
    return [];
  }
}

async function readSource(source: BackupSource, storeId: string): Promise<LocalDbRecord[]> {
  const isOfStore = (record: LocalDbRecord) => record.storeId === storeId;
  if (source === "finance_debts") {
    return readFinanceDebtsBackupSource(storeId)
      .map((debt) => ({ ...debt, storeId: debt.storeId || storeId }))
      .filter(isOfStore);
  }
  if (source === "storeSnapshot") {
    const snapshot = await getCachedStoreSnapshot(storeId);
    return snapshot ? [snapshot] : [];
  }
  if (source === "appMeta" || source === "settings") {
    const ownKeys = source === "appMeta" ? ["schema", "app-version"] : [storeId];
    const isNamedAfterStore = (key: string) =>
      ownKeys.includes(key) || key.includes(`:${storeId}`) || key.includes(`${storeId}:`);
    return listLocalDbRecords(source, (record) =>
      record.storeId ? isOfStore(record) : isNamedAfterStore(toText(record.key)),
    );
  }
  return LOCAL_FIRST_STORE_ID_INDEXES.includes(source) ? listCachedRecordsInTurns(source, storeId) : [];
}
