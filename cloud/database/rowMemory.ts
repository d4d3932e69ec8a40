import type { Wanted } from "../../backend/rowFields";
import type { Page } from "../../backend/rowPages";

/** A row, or without a key some of a table. */
export interface Search {
  table: string;
  key?: string;
  wanted?: Wanted;
  page?: Page;
}

export const nameSearch = ({ table, key, wanted = {}, page }: Search) =>
  key === undefined ? JSON.stringify([table, page, ...Object.entries(wanted).sort()]) : `${table}\n${key}`;

/** What this instance has seen of late. It only ever guesses what a function will ask for: nothing is decided by it. */
export class RowMemory {
  private readonly entries = new Map<string, unknown>();
  constructor(private readonly size = 50_000) {}

  get<Value>(search: Search): Value | undefined {
    return this.entries.get(nameSearch(search)) as Value | undefined;
  }

  set(search: Search, value: unknown): void {
    const name = nameSearch(search);
    this.entries.delete(name);
    this.entries.set(name, value);
    if (this.entries.size > this.size) this.entries.delete(this.entries.keys().next().value as string);
  }
}
