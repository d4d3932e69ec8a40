import { copyFileSync, existsSync, readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { ClassicLevel } from "classic-level";
import { inCurrency } from "../src/core/rules/money";
import { type ChangedBytes, isOver, MovedBytes, type RowChange, TableDraft, type TableReader } from "./draft";
import type { Wanted } from "./rowFields";
import { RowIndex } from "./rowIndex";
import { type Page, pickPage } from "./rowPages";
import { SecretBox } from "./secretBox";

/**
 * Everything that the backend remembers: rows of named tables, held in memory for reading and on disk for good,
 * and byte strings (uploaded files), held on disk only.
 *
 * A change is a synchronous function over a draft. It sees one consistent state, and all that it sets is kept or,
 * when it throws, none of it. Changes that arrive while the disk is busy go to it together. A change is visible to
 * others, and its promise settles, only once it is on disk.
 */

type Rows = Map<string, object>;

interface WaitingChange {
  decide(draft: TableDraft): unknown;
  resolve(result: unknown): void;
  reject(error: unknown): void;
}

const ROW_PREFIX = "row/";
const BYTES_PREFIX = "bytes/";
const ROW_COUNT_KEY = "row-count";
const TABLE_END = "\n";
const LOG_COPY_ENDING = ".copy";

export class Database implements TableReader {
  private readonly tables = new Map<string, Rows>();
  private readonly index = new RowIndex();
  private readonly bytesInMemory = new Map<string, Uint8Array>();
  private readonly listeners = new Set<(changes: RowChange[]) => void>();
  private waiting: WaitingChange[] = [];
  private writing: Promise<void> | undefined;
  private rowCount = 0;

  private constructor(
    private readonly disk: ClassicLevel<string, unknown> | undefined,
    /** Encrypts what must not be readable in the data folder. */
    readonly secrets: SecretBox,
  ) {}

  /** Opens the data folder. Without one, everything stays in memory and is gone at the end. */
  static async open(folder?: string, secretsKey?: string): Promise<Database> {
    const secrets = new SecretBox(secretsKey);
    if (!folder) return new Database(undefined, secrets);
    const isNew = !existsSync(folder) || readdirSync(folder).length === 0;
    // If the engine were always told to create what is missing, it would start afresh over a folder that lost only its
    // index.
    const disk = new ClassicLevel<string, unknown>(folder, { valueEncoding: "json", createIfMissing: isNew });
    const database = new Database(disk, secrets);
    const logCopies = isNew ? [] : copyLogs(folder);
    try {
      await disk.open();
      if (isNew) await disk.put(ROW_COUNT_KEY, 0, { sync: true });
      await database.load();
    } catch (error) {
      await disk.close().catch(() => undefined);
      const isLocked = causeOf(error)?.code === "LEVEL_LOCKED";
      if (isLocked) for (const copy of logCopies) rmSync(copy);
      throw new Error(describeOpenFailure(folder, error, isLocked), { cause: error });
    }
    for (const copy of logCopies) rmSync(copy);
    return database;
  }

  get<Row extends object>(table: string, key: string): Row | undefined {
    const row = this.tables.get(table)?.get(key) as Row | undefined;
    return row && !isOver(row) ? row : undefined;
  }

  find<Row extends object>(table: string, wanted: Wanted): [string, Row][] {
    const rows = (this.tables.get(table) ?? new Map()) as Map<string, Row>;
    return [...this.index.find(table, rows, wanted)].flatMap((key): [string, Row][] => {
      const row = rows.get(key);
      return row && !isOver(row) ? [[key, row]] : [];
    });
  }

  findPage<Row extends object>(table: string, wanted: Wanted, page: Page): [string, Row][] {
    if (page.newestBy ?? page.oldestBy) return pickPage(table, this.find<Row>(table, wanted), page);
    const rows = (this.tables.get(table) ?? new Map()) as Map<string, Row>;
    const found: [string, Row][] = [];
    for (const key of this.index.findAfter(table, rows, wanted, page.after?.key ?? "")) {
      if (found.length === page.limit) break;
      const row = rows.get(key);
      if (row && !isOver(row)) found.push([key, row]);
    }
    return found;
  }

  rows<Row extends object>(table: string): Iterable<[string, Row]> {
    return (this.tables.get(table) ?? new Map()) as Map<string, Row>;
  }

  tableNames(): Iterable<string> {
    return this.tables.keys();
  }

  async readBytes(key: string): Promise<Uint8Array | undefined> {
    if (!this.disk) return this.bytesInMemory.get(key);
    return this.disk.get<string, Uint8Array>(BYTES_PREFIX + key, { valueEncoding: "view" });
  }

  change<Result>(decide: (draft: TableDraft) => Result): Promise<Result> {
    return new Promise((resolve, reject) => {
      this.waiting.push({ decide, resolve: resolve as (result: unknown) => void, reject });
      this.writing ??= this.writeWaiting();
    });
  }

  /** Deletes the rows that have expired. Nobody can read them any more. */
  deleteOverdueRows(): Promise<void> {
    return this.change((draft) => {
      for (const table of draft.tableNames()) {
        for (const [key, row] of draft.rows(table)) if (isOver(row)) draft.delete(table, key);
      }
    });
  }

  /** Calls back after each write to disk, with every row that it changed. */
  subscribe(listener: (changes: RowChange[]) => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  async close(): Promise<void> {
    await this.writing;
    await this.disk?.close();
  }

  private async writeWaiting(): Promise<void> {
    while (this.waiting.length > 0) {
      const group = this.waiting;
      this.waiting = [];
      const together = new TableDraft(this);
      const settle: Array<() => void> = [];
      for (const { decide, resolve, reject } of group) {
        const draft = new TableDraft(together);
        try {
          // A change may set the currency of the store that it opens (see `storeMoney`). This ends with the change.
          const result = inCurrency(undefined, () => decide(draft));
          draft.moveTo(together);
          settle.push(() => resolve(result));
        } catch (error) {
          settle.push(() => reject(error));
        }
      }
      try {
        await this.keep(together);
        for (const answer of settle) answer();
      } catch (error) {
        for (const { reject } of group) reject(error);
      }
    }
    // Cleared in the same step in which the loop found nothing waiting, so that the next change starts a new round.
    this.writing = undefined;
  }

  private async keep(draft: TableDraft): Promise<void> {
    const changes: RowChange[] = [];
    for (const [table, rows] of draft.changed) {
      for (const [key, after] of rows) {
        const before = this.tables.get(table)?.get(key);
        if (before !== after) changes.push({ table, key, before, after });
      }
    }
    if (changes.length === 0 && draft.changedBytes.size === 0) return;
    const rowCount = changes.reduce(
      (count, { before, after }) => count + Number(after !== undefined) - Number(before !== undefined),
      this.rowCount,
    );
    const changedBytes = await this.readMovedBytes(draft.changedBytes);
    await this.writeToDisk(changes, changedBytes, rowCount);
    this.rowCount = rowCount;
    this.showChanges(changes);
    if (!this.disk) replaceEntries(this.bytesInMemory, changedBytes);
    for (const listener of this.listeners) {
      try {
        listener(changes);
      } catch (error) {
        // The change is already on disk. It must not fail now, or the caller would make it again.
        console.error(error);
      }
    }
  }

  private async readMovedBytes(
    changedBytes: ReadonlyMap<string, ChangedBytes>,
  ): Promise<Map<string, Uint8Array | undefined>> {
    const found = new Map<string, Uint8Array | undefined>();
    for (const [key, bytes] of changedBytes) {
      found.set(key, bytes instanceof MovedBytes ? await this.readBytes(bytes.from) : bytes);
    }
    return found;
  }

  private async writeToDisk(
    changes: RowChange[],
    changedBytes: ReadonlyMap<string, Uint8Array | undefined>,
    rowCount: number,
  ): Promise<void> {
    if (!this.disk) return;
    const batch = this.disk.batch();
    for (const { table, key, after } of changes) {
      const diskKey = ROW_PREFIX + table + TABLE_END + key;
      if (after) batch.put(diskKey, after);
      else batch.del(diskKey);
    }
    for (const [key, bytes] of changedBytes) {
      if (bytes) batch.put(BYTES_PREFIX + key, bytes, { valueEncoding: "view" });
      else batch.del(BYTES_PREFIX + key);
    }
    batch.put(ROW_COUNT_KEY, rowCount);
    await batch.write({ sync: true });
  }

  private showChanges(changes: RowChange[]): void {
    for (const change of changes) {
      const { table, key, after } = change;
      const rows = this.tables.get(table) ?? new Map<string, object>();
      if (after) rows.set(key, after);
      else rows.delete(key);
      if (rows.size > 0) this.tables.set(table, rows);
      else this.tables.delete(table);
      this.index.note(change);
    }
  }

  private async load(): Promise<void> {
    if (!this.disk) return;
    const iterator = this.disk.iterator({ gte: ROW_PREFIX, lt: `${ROW_PREFIX}\uffff` });
    for await (const [diskKey, row] of iterator) {
      const tableEnd = diskKey.indexOf(TABLE_END);
      const table = diskKey.slice(ROW_PREFIX.length, tableEnd);
      const rows = this.tables.get(table) ?? new Map<string, object>();
      this.tables.set(table, rows.set(diskKey.slice(tableEnd + 1), row as object));
      this.rowCount++;
    }
    // The engine skips log records that it can't read. The row count shows that rows went missing with them.
    const written = await this.disk.get(ROW_COUNT_KEY);
    if (this.rowCount !== written) throw new Error(`${written ?? "more"} rows were written, ${this.rowCount} are left`);
  }
}

function replaceEntries<Value>(target: Map<string, Value>, changed: ReadonlyMap<string, Value | undefined>): void {
  for (const [key, value] of changed) {
    if (value === undefined) target.delete(key);
    else target.set(key, value);
  }
}

/**
 * Copies the logs before the folder is opened. The engine deletes a log once it has read it, including the parts that
 * it couldn't read. The copies are kept if the folder turns out to be damaged.
 */
function copyLogs(folder: string): string[] {
  const logs = readdirSync(folder).filter((name) => name.endsWith(".log"));
  return logs.map((name) => {
    const copy = join(folder, name + LOG_COPY_ENDING);
    copyFileSync(join(folder, name), copy);
    return copy;
  });
}

function causeOf(error: unknown): (Error & { code?: string }) | undefined {
  if (!(error instanceof Error)) return undefined;
  return error.cause instanceof Error ? error.cause : error;
}

function describeOpenFailure(folder: string, error: unknown, isLocked: boolean): string {
  if (isLocked) return `Another server is using the data folder ${folder}. Stop it, or choose another folder.`;
  const reason = causeOf(error)?.message ?? String(error);
  return `The data folder ${folder} is damaged; nothing in it was deleted. Move it away to start afresh. (${reason})`;
}
