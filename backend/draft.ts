import { type Chance, drawAnew } from "./chance";
import { readRowField, type Wanted } from "./rowFields";
import { type Page, pickPage } from "./rowPages";

/** Rows of named tables, as functions read them wherever they run. */
export interface RowReader {
  get<Row extends object>(table: string, key: string): Row | undefined;
  /** The rows whose fields have all of these values, in no certain order. It takes as long as they are many. */
  find<Row extends object>(table: string, wanted: Wanted): [key: string, row: Row][];
  /** Some of them, in order: for what grows with every day of a store. */
  findPage<Row extends object>(table: string, wanted: Wanted, page: Page): [key: string, row: Row][];
}

/** Whole tables, for the local backend's own services. A store's can be long. */
export interface TableReader extends RowReader {
  /** Also those whose time is over, until they are deleted. */
  rows<Row extends object>(table: string): Iterable<[key: string, row: Row]>;
  /** The names of those that may have rows. */
  tableNames(): Iterable<string>;
}

export interface RowChange {
  table: string;
  key: string;
  before: object | undefined;
  after: object | undefined;
}

/**
 * A state that is not decided yet, for a change: a synchronous function that reads and sets rows here, and touches nothing else.
 * It may run several times before it counts, and draws the same each time.
 */
export interface Draft extends RowReader, Chance {
  readonly changed: ReadonlyMap<string, ReadonlyMap<string, object | undefined>>;
  /**
   * The row belongs to the database from here on: whoever wants to change it sets a new one. Nobody sees it any more from `until`
   * on, an ISO time, and it is deleted at some time after.
   */
  set(table: string, key: string, row: object, life?: { until: string }): void;
  delete(table: string, key: string): void;
  setBytes(key: string, bytes: Uint8Array): void;
  /** Whatever lies under the new key gives way. */
  moveBytes(from: string, to: string): void;
  deleteBytes(key: string): void;
}

/** One change of the data, which is kept when it returns. */
export type RunChange = <Result>(decide: (draft: Draft) => Result) => Promise<Result>;

/** For work whose time is limited: what is left at its end waits for the next one. */
export const changeUntil =
  (signal: AbortSignal, change: RunChange): RunChange =>
  async (decide) => {
    signal.throwIfAborted();
    return change(decide);
  };

/** Bytes that lie under another key until this change is kept: nobody reads them for it. */
export class MovedBytes {
  constructor(readonly from: string) {}
}

/** Undefined where there are to be none. */
export type ChangedBytes = Uint8Array | MovedBytes | undefined;

/** What was changed here, over what stands below. */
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
    // As many as were changed here can be missing from what lies below.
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

  /** Hands everything changed here to the draft below. */
  moveTo(target: TableDraft): void {
    for (const [table, rows] of this.changed) {
      for (const [key, row] of rows) target.put(table, key, row);
    }
    const changedBytes = [...this.changedBytes].map(([key, bytes]) => [key, target.findBytes(bytes)] as const);
    for (const [key, bytes] of changedBytes) target.changedBytes.set(key, bytes);
  }

  /** What this draft has moved or changed itself isn't where it was. */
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

/** A row that was set with an end is over from then on. Documents, which clients read too, have none. */
export function isOver(row: { until?: unknown }): boolean {
  return typeof row.until === "string" && row.until <= new Date().toISOString();
}

function hasFields(table: string, row: object, wanted: Wanted): boolean {
  return Object.entries(wanted).every(([name, value]) => readRowField(table, row, name) === value);
}
