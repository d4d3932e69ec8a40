import { type DBSchema, type IDBPObjectStore, openDB } from "idb";
import type { WaitingDraft } from "./importDraft";

/*
 * The device keeps products that are waiting for review in a database of their own. Their photos can have hundreds of
 * megabytes, which nobody should have to load together with the store's records.
 */

const DRAFTS = "drafts";

interface DraftDatabase extends DBSchema {
  [DRAFTS]: { key: string; value: WaitingDraft };
}

type Drafts<Mode extends IDBTransactionMode> = IDBPObjectStore<DraftDatabase, [typeof DRAFTS], typeof DRAFTS, Mode>;

async function run<Mode extends "readonly" | "readwrite", Result>(
  mode: Mode,
  step: (drafts: Drafts<Mode>) => Promise<Result>,
): Promise<Result> {
  const database = await openDB<DraftDatabase>("quorvi-import-drafts", 1, {
    upgrade: (opened) => void opened.createObjectStore(DRAFTS, { keyPath: "key" }),
  });
  try {
    const transaction = database.transaction([DRAFTS], mode);
    const [result] = await Promise.all([step(transaction.objectStore(DRAFTS)), transaction.done]);
    return result;
  } finally {
    database.close();
  }
}

/** The range of a store's drafts, whose keys begin with the store's id. */
const ofStore = (storeId: string) => IDBKeyRange.bound(`${storeId}:`, `${storeId}:\uffff`);

export async function readKeptDrafts(storeId: string): Promise<WaitingDraft[]> {
  const drafts = await run("readonly", (kept) => kept.getAll(ofStore(storeId)));
  return drafts.sort((a, b) => b.receivedAt - a.receivedAt || a.place - b.place);
}

/** Saves all of the drafts or none. Rejects if the device has no room. */
export async function keepDrafts(drafts: readonly WaitingDraft[]): Promise<void> {
  await run("readwrite", (kept) => Promise.all(drafts.map((draft) => kept.put(draft))));
}

export async function forgetKeptDraft(key: string): Promise<void> {
  await run("readwrite", (kept) => kept.delete(key));
}

/** Deletes the drafts of a store that is deleted or emptied. */
export async function forgetKeptDrafts(storeId: string): Promise<void> {
  await run("readwrite", (kept) => kept.delete(ofStore(storeId)));
}
