import type { RowReader, TableReader } from "./draft";

/**
 * What still reads whole tables, by its function. On Firestore that takes longer and costs more with every record of every store.
 * Whoever reads by `get` and `find` instead leaves this list; nobody new comes into it.
 */
export type WholeTableReader = "forgetCatalogAnalytics" | "forgetStoreShipping" | "listBelongings";

export function readWholeTable<Row extends object>(
  reader: RowReader,
  table: string,
  _for: WholeTableReader,
): Iterable<[key: string, row: Row]> {
  return (reader as TableReader).rows<Row>(table);
}

export function listTables(reader: RowReader, _for: WholeTableReader): Iterable<string> {
  return (reader as TableReader).tableNames();
}
