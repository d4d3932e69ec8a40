import type { LocalStoreName } from "./localDatabaseSchema";
import { readLocalDb } from "./localTransaction";
import { reportStorageProblem } from "./storageHealth";

/** All records, or those whose field has this value. One that the browser can't read any more doesn't hide the others. */
export async function listReadableRecords<Row extends object>(
  storeName: LocalStoreName,
  field?: string,
  value?: string,
): Promise<Row[]> {
  try {
    const records = await readLocalDb([storeName], (transaction) => transaction.list<Row>(storeName, field, value));
    // Some browsers give nothing in the place of a damaged record, others fail.
    return records.filter(Boolean);
  } catch {
    const keys = await readLocalDb([storeName], (transaction) => transaction.listKeys(storeName));
    const records = await readAroundDamage<Row>(storeName, keys);
    return field ? records.filter((record) => Reflect.get(record, field) === value) : records;
  }
}

/** Halves what can't be read together, until the damaged record stands alone. */
async function readAroundDamage<Row extends object>(storeName: LocalStoreName, keys: string[]): Promise<Row[]> {
  try {
    const records = await readLocalDb([storeName], (transaction) =>
      Promise.all(keys.map((key) => transaction.get<Row>(storeName, key))),
    );
    return records.filter((record) => record !== undefined);
  } catch (error) {
    if (keys.length <= 1) {
      reportStorageProblem("damaged-record", { storeName, error });
      return [];
    }
    const middle = Math.ceil(keys.length / 2);
    const firstHalf = await readAroundDamage<Row>(storeName, keys.slice(0, middle));
    return [...firstHalf, ...(await readAroundDamage<Row>(storeName, keys.slice(middle)))];
  }
}
