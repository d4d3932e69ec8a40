import type { DeveloperClientRecord } from "../../core/rules/accountRecords";
import {
  buildStoresSummary,
  expandDeveloperClientStoreRows,
  getDeveloperClientRowKey,
  getDeveloperClientStoreId,
  isAccountDeletedRecord,
  listDeveloperClientStores,
} from "../../core/rules/directoryRows";
import { createSearchMatcher } from "../../core/rules/search";
import { toLowerText, toText } from "../../core/rules/text";

/**
 * The accounts that are followed, and then those that only a refresh has found. What is followed is never older than a refresh;
 * of each store the newer row counts.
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

/** Whom the makers can serve: neither somebody who only looks around without a name, nor an account that is gone. */
export function isRealClientAccount(record: DeveloperClientRecord): boolean {
  if (!record.uid || isAccountDeletedRecord(record)) return false;
  const signIn = SIGN_IN_FIELDS.map((field) => toLowerText(record[field])).join(" ");
  if (record.isAnonymous || record.anonymous === true || signIn.includes("anonymous")) return false;
  const email = record.email || record.ownerEmail || record.adminEmail;
  return toText(email).trim() !== "" || getDeveloperClientStoreId(record) !== "";
}

/** A row for each store of each account that is still there. */
export const listAccountRows = (accounts: readonly DeveloperClientRecord[]): DeveloperClientRecord[] =>
  expandDeveloperClientStoreRows(accounts.filter((account) => !isAccountDeletedRecord(account)));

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
