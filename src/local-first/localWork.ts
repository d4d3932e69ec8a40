import type { LocalStoreName } from "./localDatabaseSchema";

/** What can be done inside one transaction. */
export interface LocalTransaction {
  get<Row extends object>(storeName: LocalStoreName, key: string): Promise<Row | undefined>;
  /** All records, or those whose field has this value: at once where the field has an index. */
  list<Row extends object>(storeName: LocalStoreName, field?: string, value?: string): Promise<Row[]>;
  /** The records from one name to another, in their order. */
  listBetween<Row extends object>(storeName: LocalStoreName, firstKey: string, lastKey: string): Promise<Row[]>;
  /** The names of all records, or of one shop's, without reading them. */
  listKeys(storeName: LocalStoreName, storeId?: string): Promise<string[]>;
  /** The names of those whose indexed field begins with this text. */
  findKeys(storeName: LocalStoreName, field: string, start: string): Promise<string[]>;
  put(storeName: LocalStoreName, record: object): Promise<unknown>;
  delete(storeName: LocalStoreName, key: string): Promise<unknown>;
}

export type LocalWork<Result> = (transaction: LocalTransaction) => Promise<Result>;
