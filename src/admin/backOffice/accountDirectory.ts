import {
  type DocumentSnapshot,
  getDocFromServer,
  getDocsFromServer,
  limit,
  orderBy,
  query,
  where,
} from "firebase/firestore";
import { developerClientDoc, developerClientsCollection, ownerCollection } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import type { DeveloperClientRecord } from "../../core/rules/accountRecords";
import { type Fields, isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import {
  buildStoresSummary,
  getDeveloperClientStoreId,
  listDeveloperClientStores,
  type StoreFields,
} from "../../core/rules/directoryRows";
import { asArray, toText } from "../../core/rules/text";
import { SIGN_IN_FIELDS } from "./accountRows";

/** The accounts of Quorvi's clients, updated while the back office is open. */
export interface AccountDirectory {
  accounts: readonly DeveloperClientRecord[];
  state: "loading" | "ready" | "failed";
}

export const MAX_ACCOUNTS = 120;

/**
 * Finds the clients that the list shows: first those who wait until somebody has looked at their photos, then the newest.
 * Whoever has no address isn't among them. Anybody gets such an account at once, and could fill the list with them.
 */
export function buildDirectoryQueries(rowLimit = MAX_ACCOUNTS) {
  const clients = query(developerClientsCollection(), where("email", ">", ""), limit(rowLimit));
  return [query(clients, where("awaitsReview", "==", true)), query(clients, orderBy("createdAt", "desc"))] as const;
}

/** Joins what these found. */
export function readDirectory(...found: readonly (readonly DocumentSnapshot[])[]): DeveloperClientRecord[] {
  const entries = new Map(found.flat().map((entry) => [entry.id, entry]));
  return [...entries.values()].map(toDirectoryRecord);
}

const MAX_STORES = 50;

const TEXTS = [
  ...["email", "ownerEmail", "adminEmail", "name", "storeName", "catalogVerificationStatus", "catalogStatus"],
  ...["createdAt", "updatedAt", ...SIGN_IN_FIELDS],
];
const STORE_IDS = ["storeId", "catalogVerificationStoreId", "primaryStoreId", "activeStoreId"];

/**
 * Reads an entry of the directory. Its document id identifies the account, whatever its fields say, because clients
 * write them. So a decision of Quorvi's staff can't affect another account, and no entry can break the page.
 */
function toDirectoryRecord(entry: DocumentSnapshot): DeveloperClientRecord {
  const fields: Fields = entry.data() ?? {};
  const texts = [...TEXTS, ...STORE_IDS].map((name) => [name, toText(fields[name])] as const);
  const isKnown = ([name, text]: readonly [string, string]) => !STORE_IDS.includes(name) || isValidDocumentId(text);
  const stores = asArray(fields.storesSummary ?? fields.storeSummaries).map(toFields);
  const mainStore = toFields(fields.store);
  return {
    ...Object.fromEntries(texts.filter(isKnown)),
    id: entry.id,
    uid: entry.id,
    isAnonymous: Boolean(fields.isAnonymous || fields.anonymous === true),
    catalogEnabled: fields.catalogEnabled === true,
    catalogAccessBlocked: fields.catalogAccessBlocked === true,
    premiumStoreConfig: toFields(fields.premiumStoreConfig),
    store: isValidDocumentId(mainStore.id) ? mainStore : {},
    storesSummary: stores.filter(({ id, storeId }) => isValidDocumentId(toText(id || storeId).trim())),
  };
}

/** Reads the directory again, with the current stores of each account. Rejects when the directory can't be read. */
export async function refreshDeveloperDirectory(rowLimit = MAX_ACCOUNTS): Promise<DeveloperClientRecord[]> {
  const queries = buildDirectoryQueries(Math.min(MAX_ACCOUNTS, Math.max(1, rowLimit)));
  const found = await awaitCloudWrite(() => Promise.all(queries.map((wanted) => getDocsFromServer(wanted))));
  return Promise.all(readDirectory(...found.map(({ docs }) => docs)).map(loadDeveloperClientStoreSummaries));
}

/**
 * Finds an account that isn't in the list, by its uid or by its owner's e-mail address. Resolves to null when there is
 * none.
 */
export async function findAccount(uidOrEmail: string): Promise<DeveloperClientRecord | null> {
  const wanted = uidOrEmail.trim();
  const [entry] = await awaitCloudWrite(async () => {
    if (!wanted.includes("@")) return [await getDocFromServer(developerClientDoc(wanted))];
    const ofEmail = query(developerClientsCollection(), where("email", "==", wanted.toLowerCase()), limit(1));
    return (await getDocsFromServer(ofEmail)).docs;
  });
  return entry?.exists() ? loadDeveloperClientStoreSummaries(toDirectoryRecord(entry)) : null;
}

/** Adds the account's current stores. If they can't be read, those in the directory's entry are used. */
export async function loadDeveloperClientStoreSummaries(record: DeveloperClientRecord): Promise<DeveloperClientRecord> {
  const stores = record.uid ? await readStores(record.uid).catch(() => []) : [];
  const storesSummary = buildStoresSummary(stores.length ? stores : listDeveloperClientStores(record));
  const completed = { ...record, storesSummary, storesCount: storesSummary.length };
  const [first] = storesSummary;
  if (!first || getDeveloperClientStoreId(record)) return completed;
  return { ...completed, storeId: first.storeId, primaryStoreId: first.storeId, storeName: first.name };
}

async function readStores(uid: string): Promise<StoreFields[]> {
  const { docs } = await getDocsFromServer(query(ownerCollection(uid, "stores"), limit(MAX_STORES)));
  return docs.map((store) => {
    const fields: StoreFields = store.data();
    return { ...fields, id: store.id, catalogEnabled: fields.catalogEnabled === true };
  });
}
