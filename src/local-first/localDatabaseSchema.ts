import type { IDBPDatabase, IDBPTransaction } from "idb";
import { toText } from "../core/rules/text";

export const LOCAL_FIRST_DB_NAME = "quorvi-local-first";
export const LOCAL_FIRST_DB_VERSION = 9;

/** The stores of the device's database, each with the field that names a record. */
export const LOCAL_FIRST_STORE_KEY_PATHS = {
  appMeta: "key",
  storeSnapshot: "key",
  inventory: "id",
  customers: "id",
  sales: "id",
  finances: "id",
  discount_requests: "id",
  orders: "id",
  ordersPending: "id",
  salesPending: "id",
  carts: "id",
  categories: "id",
  shifts: "id",
  authorization_logs: "id",
  layaways: "id",
  support_chats: "id",
  internal_chats: "id",
  suppliers: "id",
  supplier_purchases: "id",
  supplier_payables: "id",
  supplier_payments: "id",
  imports: "key",
  import_items: "key",
  import_costs: "key",
  import_quotes: "key",
  import_documents: "key",
  import_receipts: "key",
  import_activity_logs: "key",
  local_summaries: "key",
  settings: "key",
  outbox: "clientMutationId",
  syncLogs: "id",
  local_backups: "id",
  recovery_history: "id",
  inventory_media_cache: "id",
} as const;

export type LocalStoreName = keyof typeof LOCAL_FIRST_STORE_KEY_PATHS;

const LOCAL_FIRST_STORE_NAMES = Object.keys(LOCAL_FIRST_STORE_KEY_PATHS) as LocalStoreName[];

/** Stores with a second copy of each new sale and order, kept until the cloud has it. */
export const WAITING_COPIES: Partial<Record<LocalStoreName, LocalStoreName>> = {
  sales: "salesPending",
  orders: "ordersPending",
};

const DEVICE_WIDE_STORES: LocalStoreName[] = ["appMeta", "storeSnapshot", "settings"];

/** The stores whose records each belong to one shop, and are found by its `storeId`. */
export const LOCAL_FIRST_STORE_ID_INDEXES = LOCAL_FIRST_STORE_NAMES.filter(
  (storeName) => !DEVICE_WIDE_STORES.includes(storeName),
);

/** Refuses an unknown name: some are read from stored records, which may be wrong. */
export function requireStore(storeName: LocalStoreName): void {
  if (!LOCAL_FIRST_STORE_NAMES.includes(storeName)) throw new Error(`local-first-store-not-supported:${storeName}`);
}

export function getRecordKey(storeName: LocalStoreName, record: object): string {
  const keyPath = LOCAL_FIRST_STORE_KEY_PATHS[storeName];
  const key = toText(Reflect.get(record, keyPath));
  if (!key) throw new Error(`local-first-record-missing-key:${storeName}:${keyPath}`);
  return key;
}

/** Money, stock and what the cloud hasn't learned: written through to the disk before anybody is told "saved". */
const STRICT_STORES: LocalStoreName[] = [
  "inventory",
  "sales",
  "salesPending",
  "orders",
  "ordersPending",
  "finances",
  "layaways",
  "shifts",
  "supplier_purchases",
  "supplier_payables",
  "supplier_payments",
  "outbox",
];

export function getDurability(storeNames: LocalStoreName[]): IDBTransactionDurability {
  return storeNames.some((storeName) => STRICT_STORES.includes(storeName)) ? "strict" : "relaxed";
}

/** Adds what an older database lacks. What is there keeps its form and its records. */
export function createMissingStores(
  database: IDBPDatabase,
  upgrade: IDBPTransaction<unknown, string[], "versionchange">,
): void {
  for (const storeName of LOCAL_FIRST_STORE_NAMES) {
    const store = database.objectStoreNames.contains(storeName)
      ? upgrade.objectStore(storeName)
      : database.createObjectStore(storeName, { keyPath: LOCAL_FIRST_STORE_KEY_PATHS[storeName] });
    for (const field of listIndexes(storeName)) {
      if (!store.indexNames.contains(field)) store.createIndex(field, field);
    }
  }
}

function listIndexes(storeName: LocalStoreName): string[] {
  if (storeName === "outbox") return ["storeId", "status", "idempotencyKey"];
  return LOCAL_FIRST_STORE_ID_INDEXES.includes(storeName) ? ["storeId"] : [];
}
