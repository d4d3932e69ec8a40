import type { DeveloperClientRecord } from "../../core/rules/accountRecords";
import {
  buildStoresSummary,
  expandDeveloperClientStoreRows,
  getDeveloperClientRowKey,
  isAccountDeletedRecord,
  listDeveloperClientStores,
} from "../../core/rules/directoryRows";
import { createSearchMatcher } from "../../core/rules/search";
import { toLowerText, toText } from "../../core/rules/text";

/**
 * Joins the accounts that are kept up to date with those that only a refresh has found. The former are never older than
 * a refresh, but of each store the newer row is used.
 */
export function joinAccounts(
  live: readonly DeveloperClientRecord[],
  refreshed: readonly DeveloperClientRecord[],
): DeveloperClientRecord[] {
  const found = new Map(refreshed.map((record) => [readUid(record), record]));
  const followed = new Map(live.map((record) => [readUid(record), record]));
  const accounts = new Map([...followed, ...found]);
  accounts.delete("");
  return [...accounts.keys()].map((uid) => {
    const records = [found.get(uid), followed.get(uid)].filter((record) => record !== undefined);
    const storesSummary = buildStoresSummary(records.flatMap(listDeveloperClientStores));
    const joined: DeveloperClientRecord = Object.assign({}, ...records);
    return storesSummary.length ? { ...joined, storesSummary, storesCount: storesSummary.length } : joined;
  });
}

const readUid = ({ uid, id }: DeveloperClientRecord) => toText(uid || id).trim();

export const SIGN_IN_FIELDS = ["authProvider", "signInProvider", "providerId", "provider", "loginProvider"];

/**
 * Returns true for accounts that Quorvi's staff can serve. Deleted ones aren't among them, nor those of visitors who
 * signed in without a name.
 */
export function isRealClientAccount(record: DeveloperClientRecord): boolean {
  if (!record.uid || isAccountDeletedRecord(record)) return false;
  const signIn = SIGN_IN_FIELDS.map((field) => toLowerText(record[field])).join(" ");
  if (record.isAnonymous || record.anonymous === true || signIn.includes("anonymous")) return false;
  return toText(record.email || record.ownerEmail || record.adminEmail).trim() !== "";
}

/** Returns a row for each store of each account that isn't deleted. */
export const listAccountRows = (accounts: readonly DeveloperClientRecord[]): DeveloperClientRecord[] =>
  expandDeveloperClientStoreRows(accounts.filter((account) => !isAccountDeletedRecord(account)));

/** Searches the rows for the panel's list. */
export function searchClients(rows: readonly DeveloperClientRecord[], query: string): DeveloperClientRecord[] {
  const matches = createSearchMatcher(query);
  return rows.filter((row) => {
    const { email, name, storeName, uid, storeId } = row;
    return isRealClientAccount(row) && matches([email, name, storeName, uid, storeId]);
  });
}

/** Finds a row by its key, or by an account's uid when that is all a conversation contains. */
export function findAccountRow(rows: readonly DeveloperClientRecord[], key: string): DeveloperClientRecord | undefined {
  if (!key) return undefined;
  return rows.find((row) => getDeveloperClientRowKey(row) === key) ?? rows.find(({ uid }) => uid === key);
}
