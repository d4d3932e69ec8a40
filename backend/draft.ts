import { type Chance, drawAnew } from "./chance";
import { readRowField, type Wanted } from "./rowFields";
import { type Page, pickPage } from "./rowPages";

/** Reads rows of named tables. Functions use this interface wherever they run. */
export interface RowReader {
  get<Row extends object>(table: string, key: string): Row | undefined;
  /**
   * Returns the rows whose fields have all of these values, in no particular order. The time that this takes grows with
   * their number.
   */
  find<Row extends object>(table: string, wanted: Wanted): [key: string, row: Row][];
  /** Returns one page of these rows, in order. Meant for tables that grow with every day of a store. */
  findPage<Row extends object>(table: string, wanted: Wanted, page: Page): [key: string, row: Row][];
}

/** Reads whole tables too, for the local backend's own services. A store's tables can be long. */
export interface TableReader extends RowReader {
  /** Includes expired rows that aren't deleted yet. */
  rows<Row extends object>(table: string): Iterable<[key: string, row: Row]>;
  /** The names of all tables that may have rows. */
  tableNames(): Iterable<string>;
}

export interface RowChange {
  table: string;
  key: string;
  before: object | undefined;
  after: object | undefined;
}

/**
 * The state that a change works on before it is saved. A change is a synchronous function that reads and sets rows
 * here, and has no other effect. It may run several times before it is saved, and draws the same ids and random values
 * each time.
 */
export interface Draft extends RowReader, Chance {
  readonly changed: ReadonlyMap<string, ReadonlyMap<string, object | undefined>>;
  /**
   * Sets a row. The object belongs to the database from then on: to change the row, set a new object. With `until`, an
   * ISO time, the row expires: nobody can read it from that time on, and it is deleted some time later.
   */
  set(table: string, key: string, row: object, life?: { until: string }): void;
  delete(table: string, key: string): void;
  setBytes(key: string, bytes: Uint8Array): void;
  /** Moves bytes to another key and replaces what was stored there. */
  moveBytes(from: string, to: string): void;
  deleteBytes(key: string): void;
}

/** Runs one change of the data, which is saved when the function returns. */
export type RunChange = <Result>(decide: (draft: Draft) => Result) => Promise<Result>;

/** Refuses further changes once the time for some work is over. The next run does what is left. */
export const changeUntil =
  (signal: AbortSignal, change: RunChange): RunChange =>
  async (decide) => {
    signal.throwIfAborted();
    return change(decide);
  };

/**
 * Stands for bytes that are stored under another key until the change is saved. Moving them in a draft needs no
 * reading.
 */
export class MovedBytes {
  constructor(readonly from: string) {}
}

/** Undefined when the bytes are deleted. */
export type ChangedBytes = Uint8Array | MovedBytes | undefined;

/** Holds the changes made in this draft, on top of the state below it. */
export class TableDraft implements Draft, TableReader {
  readonly changed = new Map<string, Map<string, object | undefined>>();
  readonly changedBytes = new Map<string, ChangedBytes>();

  constructor(
    private readonly below: TableReader,
    private readonly chance: Chance = drawAnew(),
  ) {}

  get now(): string {
    return this.chance.now;
  }

  newId(): string {
    return this.chance.newId();
  }

  draw(byteCount: number): Buffer {
    return this.chance.draw(byteCount);
  }

  get<Row extends object>(table: string, key: string): Row | undefined {
    const changed = this.changed.get(table);
    if (!changed?.has(key)) return this.below.get<Row>(table, key);
    const row = changed.get(key) as Row | undefined;
    return row && !isOver(row) ? row : undefined;
  }

  find<Row extends object>(table: string, wanted: Wanted): [string, Row][] {
    return this.addChanged(table, wanted, this.below.find<Row>(table, wanted));
  }

  findPage<Row extends object>(table: string, wanted: Wanted, page: Page): [string, Row][] {
    // Some of the rows below may have been changed here and drop out, so more rows are read by that number.
    const limit = page.limit + (this.changed.get(table)?.size ?? 0);
    const below = this.below.findPage<Row>(table, wanted, { ...page, limit });
    return pickPage(table, this.addChanged(table, wanted, below), page);
  }

  *rows<Row extends object>(table: string): Iterable<[string, Row]> {
    const changed = this.changed.get(table);
    for (const entry of this.below.rows<Row>(table)) {
      if (!changed?.has(entry[0])) yield entry;
    }
    for (const [key, row] of changed ?? []) {
      if (row) yield [key, row as Row];
    }
  }

  tableNames(): Iterable<string> {
    return new Set([...this.below.tableNames(), ...this.changed.keys()]);
  }

  set(table: string, key: string, row: object, life?: { until: string }): void {
    this.put(table, key, life ? { ...row, until: life.until } : row);
  }

  delete(table: string, key: string): void {
    this.put(table, key, undefined);
  }

  setBytes(key: string, bytes: Uint8Array): void {
    this.changedBytes.set(key, bytes);
  }

  moveBytes(from: string, to: string): void {
    const bytes = this.findBytes(new MovedBytes(from));
    this.changedBytes.set(from, undefined);
    this.changedBytes.set(to, bytes);
  }

  deleteBytes(key: string): void {
    this.changedBytes.set(key, undefined);
  }

  /** Passes all changes of this draft on to the draft below. */
  moveTo(target: TableDraft): void {
    for (const [table, rows] of this.changed) {
      for (const [key, row] of rows) target.put(table, key, row);
    }
    const changedBytes = [...this.changedBytes].map(([key, bytes]) => [key, target.findBytes(bytes)] as const);
    for (const [key, bytes] of changedBytes) target.changedBytes.set(key, bytes);
  }

  /** Finds bytes that this draft has already moved or changed. They are no longer where they were below. */
  private findBytes(bytes: ChangedBytes): ChangedBytes {
    const isHere = bytes instanceof MovedBytes && this.changedBytes.has(bytes.from);
    return isHere ? this.changedBytes.get(bytes.from) : bytes;
  }

  private addChanged<Row extends object>(table: string, wanted: Wanted, below: [string, Row][]): [string, Row][] {
    const changed = this.changed.get(table);
    if (!changed) return below;
    const set = [...changed].filter((entry): entry is [string, Row] => {
      const [, row] = entry;
      return row !== undefined && !isOver(row) && hasFields(table, row, wanted);
    });
    return [...below.filter(([key]) => !changed.has(key)), ...set];
  }

  private put(table: string, key: string, row: object | undefined): void {
    const rows = this.changed.get(table) ?? new Map<string, object | undefined>();
    this.changed.set(table, rows.set(key, row));
  }
}

/** Returns whether a row has expired. Documents, which clients read too, never expire. */
export function isOver(row: { until?: unknown }): boolean {
  return typeof row.until === "string" && row.until <= new Date().toISOString();
}

function hasFields(table: string, row: object, wanted: Wanted): boolean {
  return Object.entries(wanted).every(([name, value]) => readRowField(table, row, name) === value);
}
