import type { RowChange } from "./draft";
import { type FieldValue, readRowField, type Wanted } from "./rowFields";

/** Where the rows are that have certain values. Made when somebody first searches by these fields, and kept up to date since. */
export class RowIndex {
  /** By table, and by the names of the fields. */
  private readonly tables = new Map<string, Map<string, FieldIndex>>();

  find(table: string, rows: ReadonlyMap<string, object>, wanted: Wanted): Iterable<string> {
    const names = Object.keys(wanted).sort();
    const indexes = this.tables.get(table) ?? new Map<string, FieldIndex>();
    this.tables.set(table, indexes);
    const name = names.join("\n");
    const index = indexes.get(name) ?? new FieldIndex(table, names, rows);
    indexes.set(name, index);
    return index.find(wanted);
  }

  note({ table, key, before, after }: RowChange): void {
    for (const index of this.tables.get(table)?.values() ?? []) index.move(key, before, after);
  }
}

class FieldIndex {
  private readonly keys = new Map<string, Set<string>>();

  constructor(
    private readonly table: string,
    private readonly names: readonly string[],
    rows: ReadonlyMap<string, object>,
  ) {
    for (const [key, row] of rows) this.move(key, undefined, row);
  }

  find(wanted: Wanted): Iterable<string> {
    return this.keys.get(toText(this.names.map((name) => wanted[name]))) ?? [];
  }

  move(key: string, before: object | undefined, after: object | undefined): void {
    const [old, current] = [before, after].map((row) => row && this.describe(row));
    if (old === current) return;
    if (old !== undefined) this.remove(old, key);
    if (current !== undefined) this.keys.set(current, (this.keys.get(current) ?? new Set()).add(key));
  }

  private remove(values: string, key: string): void {
    const keys = this.keys.get(values);
    keys?.delete(key);
    if (keys?.size === 0) this.keys.delete(values);
  }

  /** Undefined for a row without one of the fields: no search by it finds that row. */
  private describe(row: object): string | undefined {
    const values = this.names.map((name) => readRowField(this.table, row, name));
    return values.includes(undefined) ? undefined : toText(values);
  }
}

const toText = (values: readonly (FieldValue | undefined)[]) => JSON.stringify(values);
