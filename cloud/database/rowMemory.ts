import type { Wanted } from "../../backend/rowFields";
import type { Page } from "../../backend/rowPages";

/** A search for one row, or without a key for several rows of a table. */
export interface Search {
  table: string;
  key?: string;
  wanted?: Wanted;
  page?: Page;
}

export interface RowSearch extends Search {
  key: string;
}

export const nameSearch = ({ table, key, wanted = {}, page }: Search) =>
  key === undefined ? JSON.stringify([table, page, ...Object.entries(wanted).sort()]) : `${table}\n${key}`;

/**
 * The most that is remembered, measured as texts. In memory they take some five times as much, and an instance has half
 * a gigabyte.
 */
const MOST_BYTES = 20_000_000;

/**
 * Remembers what this instance has read lately. This only helps to guess what a function will ask for, and nothing is
 * decided by it.
 */
export class RowMemory {
  private readonly entries = new Map<string, { value: unknown; size: number }>();
  private size = 0;

  constructor(private readonly mostBytes = MOST_BYTES) {}

  get<Row extends object>(search: RowSearch): Row | undefined {
    return this.entries.get(nameSearch(search))?.value as Row | undefined;
  }

  find<Row extends object>(search: Search): [key: string, row: Row][] {
    const keys = (this.entries.get(nameSearch(search))?.value ?? []) as string[];
    return keys.flatMap((key): [string, Row][] => {
      const row = this.get<Row>({ table: search.table, key });
      return row ? [[key, row]] : [];
    });
  }

  set(search: RowSearch, row: object | undefined): void {
    this.keep(nameSearch(search), row);
  }

  setFound(search: Search, keys: readonly string[]): void {
    this.keep(nameSearch(search), keys);
  }

  /** Rows that don't exist aren't stored: an empty memory says the same. */
  private keep(name: string, value: object | undefined): void {
    this.forget(name);
    if (!value) return;
    const size = name.length + JSON.stringify(value).length;
    this.entries.set(name, { value, size });
    this.size += size;
    for (const oldest of this.entries.keys()) {
      if (this.size <= this.mostBytes) break;
      this.forget(oldest);
    }
  }

  private forget(name: string): void {
    this.size -= this.entries.get(name)?.size ?? 0;
    this.entries.delete(name);
  }
}
