import { FieldPath, type Firestore, type Query, type Transaction } from "firebase-admin/firestore";
import { isOver, type TableDraft, type TableReader } from "../../backend/draft";
import { CLOCK_TABLE } from "../../backend/firestore/documents";
import type { Wanted } from "../../backend/rowFields";
import type { Page } from "../../backend/rowPages";
import type { CloudFiles } from "./cloudFiles";
import { collectionPath, documentId, isPlace, keyOf, readRow, type Version } from "./places";
import { nameSearch, type RowMemory, type RowSearch, type Search } from "./rowMemory";

type FoundRow = [key: string, row: object];

/** The rows that a change sets. */
type ChangedRows = TableDraft["changed"];

/**
 * What a transaction has read. Anything else is guessed, and noted: a run that guessed isn't valid, and is repeated
 * once everything that it asked for is there. Firestore locks what a transaction reads until the transaction ends, so
 * two that sell the same product would wait for each other until one gives up. Rows that will be written are therefore
 * read without a lock, and written only if they are still the same.
 */
export class TransactionRows implements TableReader {
  private readonly single = new Map<string, object | undefined>();
  private readonly several = new Map<string, FoundRow[]>();
  private readonly unheld = new Map<string, { search: RowSearch; version: Version }>();
  private guessed = new Map<string, Search>();
  /** The number of rows that came from Firestore. */
  reads = 0;

  constructor(
    private readonly firestore: Firestore,
    private readonly transaction: Transaction,
    private readonly memory: RowMemory,
    private readonly files: CloudFiles,
  ) {}

  get<Row extends object>(table: string, key: string): Row | undefined {
    if (table === CLOCK_TABLE || !isPlace(table, key)) return undefined;
    const search = { table, key };
    const name = nameSearch(search);
    const isRead = this.single.has(name);
    if (!isRead) this.guessed.set(name, search);
    const row = (isRead ? this.single.get(name) : this.memory.get(search)) as Row | undefined;
    return row && !isOver(row) ? row : undefined;
  }

  find<Row extends object>(table: string, wanted: Wanted): [string, Row][] {
    return this.search<Row>({ table, wanted });
  }

  findPage<Row extends object>(table: string, wanted: Wanted, page: Page): [string, Row][] {
    return this.search<Row>({ table, wanted, page });
  }

  rows(table: string): never {
    throw new Error(`No function may go through all of ${table}.`);
  }

  tableNames(): never {
    throw new Error("No function may go through all tables.");
  }

  /** Returns a row as it was before this change. Undefined if it doesn't exist, or if nobody has asked for it. */
  peek(table: string, key: string): object | undefined {
    return this.single.get(nameSearch({ table, key }));
  }

  hasRead(table: string, key: string): boolean {
    return this.single.has(nameSearch({ table, key }));
  }

  /** Returns the version of a row that was read without a lock. */
  versionOf(table: string, key: string): Version | undefined {
    return this.unheld.get(nameSearch({ table, key }))?.version;
  }

  /**
   * Lists the rows that were read without a lock and aren't written either. They may have changed since, so a refusal
   * could be based on something that was never true.
   */
  listUnsure(isWritten: (search: RowSearch) => boolean): RowSearch[] {
    return [...this.unheld.values()].map(({ search }) => search).filter((search) => !isWritten(search));
  }

  /** Returns what the last run had to guess. */
  takeGuessed(): Search[] {
    const guessed = [...this.guessed.values()];
    this.guessed = new Map();
    return guessed;
  }

  /** Fetches the results of all searches together, which takes one trip to Firestore and back. */
  async fetch(searches: readonly Search[], changed: ChangedRows = new Map()): Promise<void> {
    const inFiles = searches.filter(({ table }) => this.files.has(table));
    const inFirestore = searches.filter(({ table }) => !this.files.has(table));
    const single = inFirestore.filter((search): search is RowSearch => search.key !== undefined);
    const isChanged = ({ table, key }: RowSearch) => changed.get(table)?.has(key) ?? false;
    await Promise.all([
      ...inFiles.map((search) => this.fetchFiles(search)),
      this.fetchRows(
        single.filter((search) => !isChanged(search)),
        true,
      ),
      this.fetchRows(single.filter(isChanged), false),
      ...inFirestore.filter(({ key }) => key === undefined).map((search) => this.fetchSeveral(search)),
    ]);
  }

  private async fetchRows(searches: readonly RowSearch[], isHeld: boolean): Promise<void> {
    if (searches.length === 0) return;
    const references = searches.map(({ table, key }) =>
      this.firestore.collection(collectionPath(table)).doc(documentId(table, key)),
    );
    const snapshots = await (isHeld ? this.transaction : this.firestore).getAll(...references);
    this.reads += snapshots.length;
    for (const [place, snapshot] of snapshots.entries()) {
      const search = searches[place] as RowSearch;
      this.keep(search, readRow(search.table, snapshot));
      if (!isHeld) this.unheld.set(nameSearch(search), { search, version: snapshot.updateTime ?? "missing" });
    }
  }

  /**
   * Fetches several rows. Expired ones stay in Firestore for a day or so. They don't fill a page: the next rows are
   * read in their place.
   */
  private async fetchSeveral(search: Search): Promise<void> {
    const { table, page } = search;
    const found: FoundRow[] = [];
    let query = toQuery(this.firestore, search);
    for (;;) {
      const { docs } = await this.transaction.get(query);
      // An empty answer is billed, too.
      this.reads += Math.max(1, docs.length);
      found.push(...docs.map((snapshot): FoundRow => [keyOf(table, snapshot.id), readRow(table, snapshot) as object]));
      const last = docs.at(-1);
      const isWhole = !page || !last || docs.length < page.limit;
      if (isWhole || found.filter(([, row]) => !isOver(row)).length >= page.limit) break;
      query = query.startAfter(last);
    }
    this.keepSeveral(search, found);
  }

  private async fetchFiles(search: Search): Promise<void> {
    const { table, key, page } = search;
    if (key !== undefined) this.keep({ table, key }, await this.files.get(table, key));
    else if (page) this.keepSeveral(search, await this.files.findPage(table, page));
    else throw new Error(`Files come by pages alone, in ${table}.`);
  }

  private keep(place: RowSearch, row: object | undefined): void {
    this.single.set(nameSearch(place), row);
    this.unheld.delete(nameSearch(place));
    this.memory.set(place, row);
  }

  private keepSeveral(search: Search, found: readonly FoundRow[]): void {
    for (const [key, row] of found) this.keep({ table: search.table, key }, row);
    const current = found.filter(([, row]) => !isOver(row)).slice(0, search.page?.limit);
    this.several.set(nameSearch(search), current);
    this.memory.setFound(
      search,
      current.map(([key]) => key),
    );
  }

  private search<Row extends object>(search: Search): [string, Row][] {
    if (!isPlace(search.table)) return [];
    const name = nameSearch(search);
    const found = this.several.get(name);
    if (!found) this.guessed.set(name, search);
    return (found ?? this.memory.find<Row>(search)) as [string, Row][];
  }
}

function toQuery(firestore: Firestore, { table, wanted = {}, page }: Search): Query {
  let query: Query = firestore.collection(collectionPath(table));
  for (const [field, value] of Object.entries(wanted)) query = query.where(field, "==", value);
  if (!page) return query;
  const { newestBy, oldestBy, after, limit } = page;
  const timeField = newestBy ?? oldestBy;
  const direction = newestBy ? "desc" : "asc";
  if (timeField) query = query.orderBy(timeField, direction);
  query = query.orderBy(FieldPath.documentId(), direction);
  const id = after && documentId(table, after.key);
  // A page before the first key has no row to start after.
  if (after && id) query = query.startAfter(...(timeField ? [after.time ?? ""] : []), id);
  return query.limit(limit);
}
