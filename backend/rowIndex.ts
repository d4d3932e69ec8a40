import type { RowChange } from "./draft";
import { type FieldValue, readRowField, type Wanted } from "./rowFields";

/**
 * Finds the rows that have certain values. An index is built when these fields are first searched, and kept up to date
 * from then on.
 */
export class RowIndex {
  /** The indexes by table, and by the names of their fields. */
  private readonly tables = new Map<string, Map<string, FieldIndex>>();

  find(table: string, rows: ReadonlyMap<string, object>, wanted: Wanted): Iterable<string> {
    return this.open(table, rows, wanted).find(wanted);
  }

  /** Finds the keys that come after a given one, in order. */
  findAfter(table: string, rows: ReadonlyMap<string, object>, wanted: Wanted, key: string): Iterable<string> {
    return this.open(table, rows, wanted).findAfter(wanted, key);
  }

  note({ table, key, before, after }: RowChange): void {
    for (const index of this.tables.get(table)?.values() ?? []) index.move(key, before, after);
  }

  private open(table: string, rows: ReadonlyMap<string, object>, wanted: Wanted): FieldIndex {
    const names = Object.keys(wanted).sort();
    const indexes = this.tables.get(table) ?? new Map<string, FieldIndex>();
    this.tables.set(table, indexes);
    const name = names.join("\n");
    const index = indexes.get(name) ?? new FieldIndex(table, names, rows);
    indexes.set(name, index);
    return index;
  }
}

class FieldIndex {
  private readonly keys = new Map<string, Set<string>>();
  /**
   * The same keys in order, for values that were searched in order. Deleted keys stay in these lists until a key is
   * added.
   */
  private readonly ordered = new Map<string, string[]>();

  constructor(
    private readonly table: string,
    private readonly names: readonly string[],
    rows: ReadonlyMap<string, object>,
  ) {
    for (const [key, row] of rows) this.move(key, undefined, row);
  }

  find(wanted: Wanted): Iterable<string> {
    return this.keys.get(this.describeWanted(wanted)) ?? [];
  }

  *findAfter(wanted: Wanted, key: string): Iterable<string> {
    const values = this.describeWanted(wanted);
    const keys = this.keys.get(values);
    if (!keys) return;
    const ordered = this.ordered.get(values) ?? [...keys].sort();
    this.ordered.set(values, ordered);
    for (let place = findPlaceAfter(ordered, key); place < ordered.length; place++) {
      const next = ordered[place];
      if (next !== undefined && keys.has(next)) yield next;
    }
  }

  move(key: string, before: object | undefined, after: object | undefined): void {
    const [old, current] = [before, after].map((row) => row && this.describe(row));
    if (old === current) return;
    if (old !== undefined) this.remove(old, key);
    if (current === undefined) return;
    this.keys.set(current, (this.keys.get(current) ?? new Set()).add(key));
    this.ordered.delete(current);
  }

  private remove(values: string, key: string): void {
    const keys = this.keys.get(values);
    keys?.delete(key);
    if (keys?.size !== 0) return;
    this.keys.delete(values);
    this.ordered.delete(values);
  }

  private describeWanted(wanted: Wanted): string {
    return toText(this.names.map((name) => wanted[name]));
  }

  /** Returns undefined for a row that lacks one of the fields, since no search by these fields finds it. */
  private describe(row: object): string | undefined {
    const values = this.names.map((name) => readRowField(this.table, row, name));
    return values.includes(undefined) ? undefined : toText(values);
  }
}

const toText = (values: readonly (FieldValue | undefined)[]) => JSON.stringify(values);

/** Returns the position of the first text that comes after the given one. */
function findPlaceAfter(ordered: readonly string[], text: string): number {
  let [start, end] = [0, ordered.length];
  while (start < end) {
    const middle = (start + end) >> 1;
    if ((ordered[middle] ?? "") > text) end = middle;
    else start = middle + 1;
  }
  return start;
}
