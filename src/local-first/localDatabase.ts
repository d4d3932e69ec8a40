import type { LocalStoreName } from "./localDatabaseSchema";
import { readLocalDb, writeLocalDb } from "./localTransaction";

/** The records of one store of the device's database. Nobody shares an object with it: what goes in and out is copied. */
export type LocalDbRecord = Record<string, unknown>;

export async function putLocalDbRecord<Row extends object>(storeName: LocalStoreName, record: Row): Promise<Row> {
  const [stored] = await putLocalDbRecords(storeName, [record]);
  return stored as Row;
}

/** The whole list, or nothing of it. */
export async function putLocalDbRecords<Row extends object>(storeName: LocalStoreName, records: Row[]): Promise<Row[]> {
  if (records.length === 0) return [];
  const copies = structuredClone(records);
  await writeLocalDb([storeName], (transaction) =>
    Promise.all(copies.map((record) => transaction.put(storeName, record))),
  );
  return copies;
}

export async function getLocalDbRecord<Row extends object = LocalDbRecord>(
  storeName: LocalStoreName,
  key: string,
): Promise<Row | null> {
  if (!key) return null;
  return (await readLocalDb([storeName], (transaction) => transaction.get<Row>(storeName, key))) ?? null;
}

/** False when there is no key, or when the condition on the stored record doesn't hold. */
export async function deleteLocalDbRecord<Row extends object = LocalDbRecord>(
  storeName: LocalStoreName,
  key: string,
  mayDelete?: (stored: Row | undefined) => boolean,
): Promise<boolean> {
  if (!key) return false;
  return writeLocalDb([storeName], async (transaction) => {
    if (mayDelete && !mayDelete(await transaction.get<Row>(storeName, key))) return false;
    await transaction.delete(storeName, key);
    return true;
  });
}

/** Changes a stored record, or leaves it when the update gives null. Nobody else can write between its read and write. */
export async function updateLocalDbRecord<Row extends object = LocalDbRecord>(
  storeName: LocalStoreName,
  key: string,
  update: (stored: Row) => Row | null,
): Promise<Row | null> {
  if (!key) return null;
  return writeLocalDb([storeName], async (transaction) => {
    const stored = await transaction.get<Row>(storeName, key);
    const updated = stored && update(stored);
    if (!updated) return null;
    await transaction.put(storeName, updated);
    return updated;
  });
}

export async function listLocalDbRecords<Row extends object = LocalDbRecord>(
  storeName: LocalStoreName,
  isWanted: (record: Row) => boolean = () => true,
): Promise<Row[]> {
  const records = await readLocalDb([storeName], (transaction) => transaction.list<Row>(storeName));
  return records.filter(isWanted);
}

export async function listLocalDbRecordsByIndex<Row extends object = LocalDbRecord>(
  storeName: LocalStoreName,
  field: string,
  value: string,
): Promise<Row[]> {
  if (!field.trim()) return [];
  return readLocalDb([storeName], (transaction) => transaction.list<Row>(storeName, field.trim(), value));
}
