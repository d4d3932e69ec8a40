import { type IDBPTransaction, unwrap } from "idb";
import { forgetConnection, openLocalDb } from "./localDatabaseConnection";
import { getDurability, getRecordKey, type LocalStoreName } from "./localDatabaseSchema";
import type { LocalWork } from "./localTransaction";
import { reportStorageProblem } from "./storageHealth";

/** Reading work calls nothing that writes, so one type serves both. */
type DeviceTransaction = IDBPTransaction<unknown, LocalStoreName[], "readwrite">;

/**
 * Null where the browser has no database. Phones close the connection of a page that slept, and don't always say so:
 * nothing has begun then, and it is opened again.
 */
export async function beginOnDevice(
  storeNames: LocalStoreName[],
  mode: "readonly" | "readwrite",
): Promise<DeviceTransaction | null> {
  const begin = async () => {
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

export async function runOnDevice<Result>(transaction: DeviceTransaction, work: LocalWork<Result>): Promise<Result> {
  const read = (storeName: LocalStoreName, key: IDBValidKey) =>
    readIfPossible(transaction.objectStore(storeName).get(key), (error) => {
      reportStorageProblem("damaged-record", { storeName, key, error });
      // The browser's word for what is lost for good: left there, it would end each transaction that meets it.
      if (error.name === "NotReadableError") transaction.db.delete(storeName, key).catch(() => {});
    });

  const working = work({
    get: read,
    async list(storeName, field = "", value) {
      const store = transaction.objectStore(storeName);
      const index = store.indexNames.contains(field) ? store.index(field) : null;
      let records = await readIfPossible(index ? index.getAll(value) : store.getAll());
      if (!records) {
        const keys = await (index ? index.getAllKeys(value) : store.getAllKeys());
        records = await Promise.all(keys.map((key) => read(storeName, key)));
      }
      return records.filter((record) => record && (!field || record[field] === value));
    },
    async listKeys(storeName, storeId) {
      const store = transaction.objectStore(storeName);
      // Without the index it is a shop's own record, which has the shop's id for its name.
      const hasIndex = storeId && store.indexNames.contains("storeId");
      return (await (hasIndex ? store.index("storeId") : store).getAllKeys(storeId || undefined)) as string[];
    },
    async put(storeName, record) {
      getRecordKey(storeName, record);
      await transaction.objectStore(storeName).put(record);
    },
    delete: (storeName, key) => transaction.objectStore(storeName).delete(key),
  }).catch((error) => {
    abort(transaction);
    throw error;
  });
  // What was read is right, also where the browser ends the transaction because of a damaged record beside it.
  const committed = transaction.mode === "readwrite" ? transaction.done : transaction.done.catch(() => {});
  const [result] = await Promise.all([working, committed]);
  return result;
}

/** Undefined for what can't be read any more: a damaged record hides no other, and can be written anew. */
async function readIfPossible<Value>(
  reading: Promise<Value>,
  onDamage: (error: DOMException) => void = () => {},
): Promise<Value | undefined> {
  unwrap(reading).addEventListener("error", (event) => {
    event.preventDefault();
    event.stopPropagation();
  });
  try {
    // Some browsers give null for what they can't read, others fail.
    return (await reading) ?? undefined;
  } catch (error) {
    if (!(error instanceof DOMException) || error.name === "AbortError") throw error;
    onDamage(error);
    return undefined;
  }
}

function abort(transaction: { abort(): void }): void {
  try {
    transaction.abort();
  } catch {
    // The browser has ended it already.
  }
}
