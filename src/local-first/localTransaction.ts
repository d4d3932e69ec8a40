import { beginOnDevice, runOnDevice } from "./deviceDatabase";
import { type LocalStoreName, requireStore } from "./localDatabaseSchema";
import { runInMemory } from "./memoryDatabase";
import { reportStorageProblem, settleStorageProblems } from "./storageHealth";

/** What can be done inside one transaction. */
export interface LocalTransaction {
  get<Row extends object>(storeName: LocalStoreName, key: string): Promise<Row | undefined>;
  /** All records, or those whose field has this value: at once where the field has an index. */
  list<Row extends object>(storeName: LocalStoreName, field?: string, value?: string): Promise<Row[]>;
  /** The names of all records, or of one shop's, without reading them. */
  listKeys(storeName: LocalStoreName, storeId?: string): Promise<string[]>;
  put(storeName: LocalStoreName, record: object): Promise<unknown>;
  delete(storeName: LocalStoreName, key: string): Promise<unknown>;
}

export type LocalWork<Result> = (transaction: LocalTransaction) => Promise<Result>;

/**
 * One commit over several stores: all that the work writes is kept, or nothing of it. The browser closes a transaction
 * that has nothing to do, so the work awaits its transaction and nothing else.
 */
export function writeLocalDb<Result>(storeNames: LocalStoreName[], work: LocalWork<Result>): Promise<Result> {
  return runTransaction(storeNames, "readwrite", work);
}

export function readLocalDb<Result>(storeNames: LocalStoreName[], work: LocalWork<Result>): Promise<Result> {
  return runTransaction(storeNames, "readonly", work);
}

const TURN_SIZE = 500;

/** Work on many records, some hundreds to a commit: a sale that wants to be saved meanwhile doesn't wait for them all. */
export async function writeInTurns<Item>(
  storeName: LocalStoreName,
  items: Item[],
  write: (transaction: LocalTransaction, item: Item) => Promise<unknown>,
): Promise<void> {
  for (let start = 0; start < items.length; start += TURN_SIZE) {
    const turn = items.slice(start, start + TURN_SIZE);
    await writeLocalDb([storeName], (transaction) => Promise.all(turn.map((item) => write(transaction, item))));
  }
}

async function runTransaction<Result>(
  storeNames: LocalStoreName[],
  mode: "readonly" | "readwrite",
  work: LocalWork<Result>,
): Promise<Result> {
  for (const storeName of storeNames) requireStore(storeName);
  const transaction = await beginOnDevice(storeNames, mode);
  if (!transaction) return runInMemory(storeNames, work);
  try {
    const result = await runOnDevice(transaction, work);
    if (mode === "readwrite") settleStorageProblems("full");
    return result;
  } catch (error) {
    if (error instanceof DOMException && error.name === "QuotaExceededError") reportStorageProblem("full", error);
    throw error;
  }
}
