import { type IDBPTransaction, unwrap } from "idb";
import { isCalledOff, onCalledOff, PageLeft, waitForReturn } from "../core/runtime/leftPage";
import { forgetConnection, isDatabaseLost, openLocalDb } from "./localDatabaseConnection";
import { getDurability, getRecordKey, type LocalStoreName } from "./localDatabaseSchema";
import type { LocalTransaction, LocalWork } from "./localWork";
import { reportStorageProblem } from "./storageHealth";

type IDBRange = IDBKeyRange | string;

/** Reading work calls nothing that writes, so one type serves both. */
type DeviceTransaction = IDBPTransaction<unknown, LocalStoreName[], "readwrite">;

/**
 * Null where the browser has no database. Phones close the connection of a sleeping page, and don't always tell it.
 * Beginning a transaction fails then, before anything was written, and the database is opened again.
 */
export async function beginOnDevice(
  storeNames: LocalStoreName[],
  mode: "readonly" | "readwrite",
): Promise<DeviceTransaction | null> {
  const begin = async () => {
    await waitForReturn();
    const database = await openLocalDb();
    return database?.transaction(storeNames, mode as "readwrite", { durability: getDurability(storeNames) }) ?? null;
  };
  try {
    return await begin();
  } catch (error) {
    if (!(error instanceof DOMException) || error.name !== "InvalidStateError") throw error;
    forgetConnection();
    return begin();
  }
}

/**
 * What writing a record returns at once. Nobody needs to wait for one record: if it can't be written, the whole
 * transaction ends and reports why. A fault that is known beforehand, such as a missing key, is thrown immediately,
 * since a rejected promise that nobody awaits would let the other records be kept without this one.
 */
const WRITTEN = Promise.resolve();

export async function runOnDevice<Result>(
  transaction: DeviceTransaction,
  work: LocalWork<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  // The browser's own requests, without the library's promises around them: a sale makes dozens.
  const device = unwrap(transaction);
  const isGivenUp = new Promise<never>((_, leave) => {
    onCalledOff(device, leave);
    // The browser may never answer that either, while it waits for other transactions.
    const giveUp = () => abort(transaction) && leave(signal?.reason);
    if (signal?.aborted) giveUp();
    signal?.addEventListener("abort", giveUp);
  });
  const read = (storeName: LocalStoreName, key: IDBValidKey) =>
    readIfPossible(device.objectStore(storeName).get(key), (error) => {
      reportStorageProblem("damaged-record", { storeName, key, error });
      if (isLostForGood(error)) forgetLostRecord(transaction.db, storeName, key).catch(() => {});
    });

  const readAll = async (storeName: LocalStoreName, source: IDBObjectStore | IDBIndex, range?: IDBRange) => {
    const records = await readIfPossible(source.getAll(range));
    if (records) return records;
    const keys = (await readIfPossible(source.getAllKeys(range))) ?? [];
    const readable = await Promise.all(keys.map((key) => read(storeName, key)));
    return readable.filter((record) => record !== undefined);
  };

  const access: LocalTransaction = {
    get: read,
    async list(storeName, field = "", value) {
      const store = device.objectStore(storeName);
      const isIndexed = store.indexNames.contains(field);
      const records = await readAll(storeName, isIndexed ? store.index(field) : store, isIndexed ? value : undefined);
      return records.filter((record) => !field || record[field] === value);
    },
    listBetween: (storeName, firstKey, lastKey) =>
      readAll(storeName, device.objectStore(storeName), IDBKeyRange.bound(firstKey, lastKey)),
    async listKeys(storeName, storeId) {
      const store = device.objectStore(storeName);
      // A store without this index holds one record for each shop, with the shop's id as its key.
      const hasIndex = storeId && store.indexNames.contains("storeId");
      const keys = await readIfPossible((hasIndex ? store.index("storeId") : store).getAllKeys(storeId || undefined));
      return (keys ?? []) as string[];
    },
    async findKeys(storeName, field, start) {
      const range = IDBKeyRange.bound(start, `${start}\uffff`);
      const keys = await readIfPossible(device.objectStore(storeName).index(field).getAllKeys(range));
      return (keys ?? []) as string[];
    },
    put(storeName, record) {
      getRecordKey(storeName, record);
      device.objectStore(storeName).put(record);
      return WRITTEN;
    },
    delete(storeName, key) {
      device.objectStore(storeName).delete(key);
      return WRITTEN;
    },
  };
  const startWork = async () => work(access);
  const working = startWork().then(
    (result) => {
      commit(transaction);
      return result;
    },
    (error) => {
      abort(transaction);
      throw error;
    },
  );
  // What was read is right even when a damaged record makes the browser end the transaction.
  const committed = transaction.mode === "readwrite" ? transaction.done : transaction.done.catch(() => {});
  try {
    const [result] = await Promise.race([Promise.all([working, committed]), isGivenUp]);
    return result;
  } catch (error) {
    if (!isCalledOff(device)) throw error;
    await waitForReturn();
    throw new PageLeft();
  }
}

const isLostForGood = ({ name }: DOMException) => name === "NotReadableError";

/**
 * Deletes a damaged record, which would otherwise end every transaction that reads it. Looks again before, since it may
 * have been written anew meanwhile.
 */
async function forgetLostRecord(database: DeviceTransaction["db"], storeName: LocalStoreName, key: IDBValidKey) {
  const store = unwrap(database.transaction(storeName, "readwrite")).objectStore(storeName);
  await readIfPossible(store.get(key), (error) => isLostForGood(error) && store.delete(key));
}

/** Undefined for what can't be read any more: a damaged record hides no other, and can be written anew. */
function readIfPossible<Value>(
  request: IDBRequest<Value>,
  onDamage: (error: DOMException) => unknown = () => {},
): Promise<Value | undefined> {
  return new Promise((resolve, reject) => {
    // Some browsers give null for what they can't read, others fail.
    request.onsuccess = () => resolve(request.result ?? undefined);
    request.onerror = (event) => {
      const { error } = request;
      // A lost database says nothing about its records: they must not pass for missing.
      if (!error || error.name === "AbortError" || isDatabaseLost(error)) return reject(error);
      event.preventDefault();
      event.stopPropagation();
      onDamage(error);
      resolve(undefined);
    };
  });
}

/** Without it the browser first reports every written record, and only then begins to keep them. */
function commit(transaction: { commit(): void }): void {
  try {
    transaction.commit();
  } catch {
    // It has begun by itself, or was called off.
  }
}

/** False for what the browser has ended already, or is writing. */
function abort(transaction: { abort(): void }): boolean {
  try {
    transaction.abort();
    return true;
  } catch {
    return false;
  }
}
