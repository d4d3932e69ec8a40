import type { RowChange } from "../draft";
import { type StoredDocument, tableCollection } from "./documents";

export interface DocumentChange {
  id: string;
  before: StoredDocument | undefined;
  after: StoredDocument | undefined;
}

/** What one write to disk changed, sorted by collection once for all listeners. */
export class Commit {
  private readonly changes = new Map<string, DocumentChange[]>();
  private readonly texts = new Map<string, string>();

  constructor(rowChanges: RowChange[]) {
    for (const { table, key, before, after } of rowChanges) {
      const collection = tableCollection(table);
      if (collection === undefined) continue;
      const change = { id: key, before, after } as DocumentChange;
      const others = this.changes.get(collection);
      if (others) others.push(change);
      else this.changes.set(collection, [change]);
    }
  }

  changesIn(collection: string): DocumentChange[] | undefined {
    return this.changes.get(collection);
  }

  /** Returns a document as JSON, which is made only once, however many listeners get it. */
  textOf = (name: string, document: StoredDocument): string => {
    const text = this.texts.get(name) ?? documentText(name, document);
    this.texts.set(name, text);
    return text;
  };
}

export function documentText(name: string, document: StoredDocument): string {
  return JSON.stringify({ name, ...document });
}
