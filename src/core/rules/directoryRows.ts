import type { DeveloperClientRecord } from "./accountRecords";
import { asArray, toLowerText, toText } from "./text";

/**
 * The account directory has one record an account. An account can own several stores, so its record carries a row for
 * each, and lists that show stores take it apart again.
 */
export interface StoreSummaryRow {
  storeId: string;
  name: string;
  catalogVerificationStatus: string;
  catalogStatus: string;
  catalogAccessBlocked: boolean;
  /** Null in older rows: the account's own entry has it then. */
  catalogEnabled: boolean | null;
  createdAt: string;
  updatedAt: string;
}

/** A store's own record, or an older row of it. */
export type StoreFields = { [Field in keyof StoreSummaryRow | "id" | "storeName"]?: unknown };

const MAX_STORE_SUMMARIES = 50;
const ACCOUNT_DELETED_STATUS = "account_deleted";

const trim = (value: unknown) => toText(value).trim();

function buildStoreSummaryRow(store: StoreFields): StoreSummaryRow | null {
  const storeId = trim(store.id) || trim(store.storeId);
  if (!storeId) return null;
  const catalogStatus = trim(store.catalogStatus || "ready");
  return {
    storeId,
    name: trim(store.name || store.storeName) || "Tienda",
    catalogVerificationStatus: trim(store.catalogVerificationStatus || "not_submitted"),
    catalogStatus,
    catalogAccessBlocked: Boolean(store.catalogAccessBlocked) || catalogStatus === "blocked",
    catalogEnabled: typeof store.catalogEnabled === "boolean" ? store.catalogEnabled : null,
    createdAt: trim(store.createdAt),
    updatedAt: trim(store.updatedAt),
  };
}

/** What the directory record keeps of an account's stores. Of two rows of one store the newer counts. */
export function buildStoresSummary(stores: StoreFields[]): StoreSummaryRow[] {
  return buildDistinctRows(stores).slice(0, MAX_STORE_SUMMARIES);
}

/** Whether the store waits until one of the makers has looked at its owner's photos. */
export const isReviewAwaited = ({ catalogVerificationStatus }: StoreFields) =>
  catalogVerificationStatus === "pending_review";

/** What the directory record says of the account's stores. */
export function describeStores(stores: StoreFields[]) {
  const storesSummary = buildStoresSummary(stores);
  return { storesSummary, storesCount: storesSummary.length, awaitsReview: storesSummary.some(isReviewAwaited) };
}

function buildDistinctRows(stores: StoreFields[]): StoreSummaryRow[] {
  const rows = new Map<string, StoreSummaryRow>();
  for (const store of stores) {
    const row = buildStoreSummaryRow(store);
    const known = row && rows.get(row.storeId);
    if (row && (!known || row.updatedAt > known.updatedAt)) rows.set(row.storeId, row);
  }
  return [...rows.values()];
}

/** Every store that the record knows of, the main one last where its summary lacks it. */
export function listDeveloperClientStores(record: DeveloperClientRecord): StoreSummaryRow[] {
  const mainStore = {
    ...record,
    id: getDeveloperClientStoreId(record),
    storeId: "",
    // The account's own date rises with each visit, and says nothing of its store.
    updatedAt: "",
    name: record.storeName || readMainStore(record).name || record.name,
  };
  const summary = asArray(record.storesSummary ?? record.storeSummaries) as StoreFields[];
  return buildDistinctRows([...summary, mainStore]);
}

function readMainStore({ store }: DeveloperClientRecord): StoreFields {
  return store ?? {};
}

/** One record for each store, for lists that show stores. An account without any store keeps its record. */
export function expandDeveloperClientStoreRows(records: DeveloperClientRecord[]): DeveloperClientRecord[] {
  return records.flatMap((record) => {
    const stores = listDeveloperClientStores(record);
    const primaryStoreId = getDeveloperClientStoreId(record) || stores[0]?.storeId;
    if (!primaryStoreId) return [record];
    return stores.map(({ storeId, name, catalogEnabled, catalogAccessBlocked, ...catalog }, index) => ({
      ...record,
      id: `${record.id || record.uid || "account"}:${storeId}`,
      storeId,
      activeStoreId: storeId,
      catalogVerificationStoreId: storeId,
      primaryStoreId,
      storeName: name,
      catalogVerificationStatus: catalog.catalogVerificationStatus,
      catalogStatus: catalog.catalogStatus,
      catalogEnabled: catalogEnabled ?? record.catalogEnabled === true,
      // A row that says all of its store isn't closed by what was decided on another.
      catalogAccessBlocked: catalogAccessBlocked || (catalogEnabled === null && Boolean(record.catalogAccessBlocked)),
      developerStoreRowKey: buildRowKey(record, storeId),
      developerStoreIndex: index,
      developerStoreCount: stores.length,
    }));
  });
}

export function getDeveloperClientRowKey(row: DeveloperClientRecord): string {
  return toText(row.developerStoreRowKey) || buildRowKey(row, getDeveloperClientStoreId(row) || "sin-tienda");
}

function buildRowKey({ uid, id }: DeveloperClientRecord, storeId: string): string {
  return `${uid || id || "account"}:${storeId}`;
}

export function getDeveloperClientStoreId(record: DeveloperClientRecord): string {
  const { storeId, catalogVerificationStoreId, primaryStoreId, activeStoreId } = record;
  const storeIds = [storeId, catalogVerificationStoreId, primaryStoreId, activeStoreId, readMainStore(record).id];
  return storeIds.map(trim).find(Boolean) ?? "";
}

export function isAccountDeletedRecord(record: DeveloperClientRecord): boolean {
  return toLowerText(record.catalogVerificationStatus) === ACCOUNT_DELETED_STATUS;
}
