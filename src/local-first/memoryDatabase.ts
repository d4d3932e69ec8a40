import { toText } from "../core/rules/text";
import { getRecordKey, type LocalStoreName } from "./localDatabaseSchema";
import type { LocalWork } from "./localWork";

/**
 * Stands in for the database where the browser has none, until the page closes. Work runs one after the other on copies
 * of its tables, which take their place when it succeeds.
 */
type Table = Map<string, object>;

const tables = new Map<LocalStoreName, Table>();
let lastWork: Promise<unknown> = Promise.resolve();

export function runInMemory<Result>(storeNames: LocalStoreName[], work: LocalWork<Result>): Promise<Result> {
  const result = lastWork.then(() => commit(storeNames, work));
  lastWork = result.catch(() => {});
  return result;
}

async function commit<Result>(storeNames: LocalStoreName[], work: LocalWork<Result>): Promise<Result> {
  const copies = new Map(storeNames.map((storeName) => [storeName, new Map(tables.get(storeName))]));
  const open = (storeName: LocalStoreName): Table => {
    const table = copies.get(storeName);
    if (!table) throw new Error(`local-first-store-not-in-transaction:${storeName}`);
    return table;
  };
  const find = (storeName: LocalStoreName, field?: string, value?: string) =>
    [...open(storeName)].filter(([, record]) => !field || Reflect.get(record, field) === value);

  const result = await work({
    get: async <Row extends object>(storeName: LocalStoreName, key: string) =>
      structuredClone(open(storeName).get(key)) as Row | undefined,
    list: async <Row extends object>(storeName: LocalStoreName, field?: string, value?: string) =>
      find(storeName, field, value).map(([, record]) => structuredClone(record) as Row),
    listBetween: async <Row extends object>(storeName: LocalStoreName, firstKey: string, lastKey: string) =>
      find(storeName).flatMap(([key, record]) =>
        key >= firstKey && key <= lastKey ? [structuredClone(record) as Row] : [],
      ),
    listKeys: async (storeName, storeId) => find(storeName, storeId && "storeId", storeId).map(([key]) => key),
    findKeys: async (storeName, field, start) =>
      find(storeName).flatMap(([key, record]) => (toText(Reflect.get(record, field)).startsWith(start) ? [key] : [])),
    // Throws at once, as the device's database does.
    put(storeName, record) {
      open(storeName).set(getRecordKey(storeName, record), structuredClone(record));
      return Promise.resolve();
    },
    delete: async (storeName, key) => open(storeName).delete(key),
  });
  for (const [storeName, table] of copies) tables.set(storeName, table);
  return result;
}
