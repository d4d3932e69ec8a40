import type { DeveloperClientRecord } from "../../core/rules/accountRecords";
import {
  buildStoresSummary,
  getDeveloperClientRowKey,
  getDeveloperClientStoreId,
  isAccountDeletedRecord,
  listDeveloperClientStores,
} from "../../core/rules/directoryRows";
import { createSearchMatcher } from "../../core/rules/search";
import { toLowerText, toText } from "../../core/rules/text";

/** One account, from the list that is followed and from the last refresh: of each store the newer row counts. */
export function joinAccounts(
  live: readonly DeveloperClientRecord[],
  refreshed: readonly DeveloperClientRecord[],
): DeveloperClientRecord[] {
  const accounts = new Map<string, DeveloperClientRecord>();
  for (const record of [...live, ...refreshed]) {
    const key = toText(record.uid || record.id).trim();
    if (!key) continue;
    const known = accounts.get(key) ?? {};
    const stores = [known, record].flatMap(listDeveloperClientStores);
    const storesSummary = buildStoresSummary(stores);
    const joined = { ...known, ...record };
    accounts.set(key, stores.length ? { ...joined, storesSummary, storesCount: storesSummary.length } : joined);
  }
  return [...accounts.values()];
}

const SIGN_IN_FIELDS = ["authProvider", "signInProvider", "providerId", "provider", "loginProvider"];

/** Whom the makers can serve: neither somebody who only looks around without a name, nor an account that is gone. */
export function isRealClientAccount(record: DeveloperClientRecord): boolean {
  if (!record.uid || isAccountDeletedRecord(record)) return false;
  const signIn = SIGN_IN_FIELDS.map((field) => toLowerText(record[field])).join(" ");
  if (record.isAnonymous || record.anonymous === true || signIn.includes("anonymous")) return false;
  const email = record.email || record.ownerEmail || record.adminEmail;
  return toText(email).trim() !== "" || getDeveloperClientStoreId(record) !== "";
}

/** The panel's list, from a row for each store of each account. */
export function searchClients(rows: readonly DeveloperClientRecord[], query: string): DeveloperClientRecord[] {
  const matches = createSearchMatcher(query);
  return rows.filter((row) => {
    const { email, name, storeName, uid, storeId } = row;
    return isRealClientAccount(row) && matches([email, name, storeName, uid, storeId]);
  });
}

/** By a row's key, or by an account's uid: a conversation knows nothing else of it. */
export function findAccountRow(rows: readonly DeveloperClientRecord[], key: string): DeveloperClientRecord | undefined {
  if (!key) return undefined;
  return rows.find((row) => getDeveloperClientRowKey(row) === key) ?? rows.find(({ uid }) => uid === key);
}

export const isCatalogBlocked = ({ catalogAccessBlocked, catalogStatus }: DeveloperClientRecord): boolean =>
  Boolean(catalogAccessBlocked) || catalogStatus === "blocked";
