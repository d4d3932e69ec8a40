import { asArray, toLowerText, toText } from "../../core/rules/text";

/**
 * The account directory has one record an account, read by the account itself and by the makers' back office. An account
 * can own several stores, so its record carries a row for each.
 */
export interface DeveloperClientRecord extends CatalogState {
  id?: string;
  uid?: string;
  name?: string;
  storeName?: string;
  /** The account's main store, in this order of preference. */
  storeId?: string;
  catalogVerificationStoreId?: string;
  primaryStoreId?: string;
  activeStoreId?: string;
  store?: { id?: string; name?: string } | null;
  storesSummary?: StoreRecord[];
  /** As older versions named it. */
  storeSummaries?: StoreRecord[];
  /** Only in a record that stands for one of the account's stores in a list. */
  developerStoreRowKey?: string;
  developerStoreIndex?: number;
  developerStoreCount?: number;
}

interface CatalogState {
  catalogVerificationStatus?: string;
  catalogStatus?: string;
  catalogAccessBlocked?: boolean;
  createdAt?: string;
  updatedAt?: string;
}

export interface StoreSummaryRow extends Required<CatalogState> {
  storeId: string;
  name: string;
}

interface StoreRecord extends CatalogState {
  id?: string;
  storeId?: string;
  name?: string;
  storeName?: string;
}

const MAX_STORE_SUMMARIES = 50;
const ACCOUNT_DELETED_STATUS = "account_deleted";

const trim = (value: unknown) => toText(value).trim();

export function buildStoreSummaryRow(store: StoreRecord): StoreSummaryRow | null {
  const storeId = trim(store.id) || trim(store.storeId);
  if (!storeId) return null;
  const catalogStatus = trim(store.catalogStatus || "ready");
  return {
    storeId,
    name: trim(store.name || store.storeName) || "Tienda",
    catalogVerificationStatus: trim(store.catalogVerificationStatus || "not_submitted"),
    catalogStatus,
    catalogAccessBlocked: Boolean(store.catalogAccessBlocked) || catalogStatus === "blocked",
    createdAt: trim(store.createdAt),
    updatedAt: trim(store.updatedAt),
  };
}

/** What the directory record keeps of an account's stores. */
export function buildStoresSummary(stores: StoreRecord[]): StoreSummaryRow[] {
  return buildDistinctRows(stores).slice(0, MAX_STORE_SUMMARIES);
}

function buildDistinctRows(stores: StoreRecord[]): StoreSummaryRow[] {
  const rows = new Map<string, StoreSummaryRow>();
  for (const store of stores) {
    const row = buildStoreSummaryRow(store);
    if (row && !rows.has(row.storeId)) rows.set(row.storeId, row);
  }
  return [...rows.values()];
}

/** Every store that the record knows of, the main one last where its summary lacks it. */
export function listDeveloperClientStores(record: DeveloperClientRecord): StoreSummaryRow[] {
  const mainStore = {
    ...record,
    id: getDeveloperClientStoreId(record),
    storeId: "",
    name: record.storeName || record.store?.name || record.name,
  };
  return buildDistinctRows([...asArray(record.storesSummary ?? record.storeSummaries), mainStore]);
}

/** One record a store, for lists that show stores. An account without any stays as it is. */
export function expandDeveloperClientStoreRows(records: DeveloperClientRecord[]): DeveloperClientRecord[] {
  return records.flatMap((record) => {
    const stores = listDeveloperClientStores(record);
    const primaryStoreId = getDeveloperClientStoreId(record) || stores[0]?.storeId;
    if (!primaryStoreId) return [record];
    return stores.map(({ storeId, name, catalogVerificationStatus, catalogStatus, catalogAccessBlocked }, index) => ({
      ...record,
      id: `${record.id || record.uid || "account"}:${storeId}`,
      storeId,
      activeStoreId: storeId,
      catalogVerificationStoreId: storeId,
      primaryStoreId,
      storeName: name,
      catalogVerificationStatus,
      catalogStatus,
      catalogAccessBlocked: catalogAccessBlocked || Boolean(record.catalogAccessBlocked),
      developerStoreRowKey: buildRowKey(record, storeId),
      developerStoreIndex: index,
      developerStoreCount: stores.length,
    }));
  });
}

export function getDeveloperClientRowKey(row: DeveloperClientRecord): string {
  return row.developerStoreRowKey || buildRowKey(row, getDeveloperClientStoreId(row) || "sin-tienda");
}

function buildRowKey({ uid, id }: DeveloperClientRecord, storeId: string): string {
  return `${uid || id || "account"}:${storeId}`;
}

export function getDeveloperClientStoreId(record: DeveloperClientRecord): string {
  const { storeId, catalogVerificationStoreId, primaryStoreId, activeStoreId, store } = record;
  return [storeId, catalogVerificationStoreId, primaryStoreId, activeStoreId, store?.id].map(trim).find(Boolean) ?? "";
}

export function isAccountDeletedRecord(record: DeveloperClientRecord): boolean {
  return toLowerText(record.catalogVerificationStatus) === ACCOUNT_DELETED_STATUS;
}

export function developerClientListsStore(record: DeveloperClientRecord, storeId: string): boolean {
  const { primaryStoreId, activeStoreId, catalogVerificationStoreId } = record;
  const storeIds = [record.storeId, primaryStoreId, activeStoreId, catalogVerificationStoreId].map(trim);
  return trim(storeId) !== "" && storeIds.includes(trim(storeId));
}
