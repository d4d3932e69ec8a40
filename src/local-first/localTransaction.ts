import { readProductLists } from "../core/rules/productLists";
import { PageLeft } from "../core/runtime/leftPage";
import { beginOnDevice, runOnDevice } from "./deviceDatabase";
import { type LocalStoreName, requireStore } from "./localDatabaseSchema";
import type { LocalTransaction, LocalWork } from "./localWork";
import { runInMemory } from "./memoryDatabase";
import { LOCAL_SUMMARIES_STORE_NAME } from "./periodSummaries/summaryIdentity";
import { announceUncountedChanges, isCountedStore, noteUncountedChanges } from "./periodSummaries/uncountedChanges";
import { reportStorageProblem, settleStorageProblems } from "./storageHealth";

/**
 * One commit over several stores: all that the work writes is kept, or nothing of it. The browser closes a transaction
 * that has nothing to do, so the work awaits its transaction and nothing else. A signal calls it off, with nothing kept;
 * what the device is finishing by then can't be called off, and its outcome is waited for.
 */
export async function writeLocalDb<Result>(
  storeNames: LocalStoreName[],
  work: LocalWork<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  if (!storeNames.some(isCountedStore)) return runTransaction(storeNames, "readwrite", work, signal);
  const withSummaries = [...new Set<LocalStoreName>([...storeNames, LOCAL_SUMMARIES_STORE_NAME])];
  const noted = new Set<string>();
  const result = await runTransaction(withSummaries, "readwrite", noteUncountedChanges(work, noted), signal);
  if (noted.size > 0) announceUncountedChanges(noted.size);
  return result;
}

/** Reads again what somebody left the page over, as soon as they are back. */
export async function readLocalDb<Result>(storeNames: LocalStoreName[], work: LocalWork<Result>): Promise<Result> {
  try {
    return await runTransaction(storeNames, "readonly", work);
  } catch (error) {
    if (!(error instanceof PageLeft)) throw error;
    return readLocalDb(storeNames, work);
  }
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

const READ_TURN_SIZE = 50;

/** Many large records, some at a time: neither a tap nor a sale that wants to be saved waits for them all. */
export async function readInTurns<Row extends object, Result>(
  storeName: LocalStoreName,
  keys: readonly string[],
  take: (record: Row) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  for (let start = 0; start < keys.length; start += READ_TURN_SIZE) {
    const turn = keys.slice(start, start + READ_TURN_SIZE);
    const records = await readLocalDb([storeName], (transaction) =>
      Promise.all(turn.map((key) => transaction.get<Row>(storeName, key))),
    );
    for (const record of records) if (record) results.push(take(record));
  }
  return results;
}

async function runTransaction<Result>(
  storeNames: LocalStoreName[],
  mode: "readonly" | "readwrite",
  work: LocalWork<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  for (const storeName of storeNames) requireStore(storeName);
  const ownWork = storeNames.includes("inventory") ? withSoundProducts(work) : work;
  const transaction = await leaveWhenAborted(beginOnDevice(storeNames, mode), signal);
  if (!transaction) return runInMemory(storeNames, ownWork);
  try {
    const result = await runOnDevice(transaction, ownWork, signal);
    if (mode === "readwrite") settleStorageProblems("full");
    return result;
  } catch (error) {
    if (error instanceof DOMException && error.name === "QuotaExceededError") reportStorageProblem("full", error);
    throw signal?.aborted ? signal.reason : error;
  }
}

/** The same work, which never meets a damaged product: earlier versions may have stored some. */
function withSoundProducts<Result>(work: LocalWork<Result>): LocalWork<Result> {
  const read = <Row extends object>(storeName: LocalStoreName, records: Row[]) =>
    storeName === "inventory" ? records.map(readProductLists) : records;
  return (transaction) =>
    work({
      ...transaction,
      async get<Row extends object>(storeName: LocalStoreName, key: string) {
        const record = await transaction.get<Row>(storeName, key);
        return record && read(storeName, [record])[0];
      },
      list: async (storeName, field, value) => read(storeName, await transaction.list(storeName, field, value)),
      listBetween: async (storeName, firstKey, lastKey) =>
        read(storeName, await transaction.listBetween(storeName, firstKey, lastKey)),
    });
}

/**
 * Stops waiting when the signal says so, also for a database that never opens. Should the transaction begin later, it
 * has nothing to do and ends by itself.
 */
function leaveWhenAborted<Result>(opening: Promise<Result>, signal: AbortSignal | undefined): Promise<Result> {
  if (!signal) return opening;
  const leaving = new Promise<never>((_, leave) => {
    signal.addEventListener("abort", () => leave(signal.reason));
  });
  return Promise.race([opening, leaving]);
}
