import type { TableReader } from "../draft";
import type { DocumentChange } from "./commit";
import { readDocument, type StoredDocument, splitDocumentPath } from "./documents";
import { findMatches, matchDocument, type Query } from "./query";

export interface LiveResult {
  /** Returns the whole result as it is now. */
  read(): ResultChange[];
  /** Returns what a commit in the collection changes in the result. */
  follow(changes: DocumentChange[]): ResultChange[];
}

/** A document that is new, changed or deleted, and whether it belongs to the result now. */
export interface ResultChange {
  id: string;
  /** Undefined when the document no longer exists. */
  document: StoredDocument | undefined;
  belongs: boolean;
}

export function liveDocument(reader: TableReader, path: string): LiveResult {
  const [, ownId] = splitDocumentPath(path);
  const describe = (document: StoredDocument | undefined): ResultChange => {
    return { id: ownId, document, belongs: document !== undefined };
  };
  return {
    read: () => [describe(readDocument(reader, path))],
    follow: (changes) => changes.filter(({ id }) => id === ownId).map(({ after }) => describe(after)),
  };
}

/**
 * Follows a query without a limit. Each document belongs to the result or not by itself, so nothing has to be
 * remembered.
 */
export function liveQuery(reader: TableReader, query: Query): LiveResult {
  const belongs = (id: string, document: StoredDocument | undefined): boolean => {
    return document !== undefined && matchDocument(query, id, document) !== undefined;
  };
  return {
    read: () => Array.from(findMatches(reader, query), ({ id, document }) => ({ id, document, belongs: true })),
    follow: (changes) =>
      changes
        .map(({ id, before, after }) => ({
          id,
          document: after,
          belongs: belongs(id, after),
          belonged: belongs(id, before),
        }))
        .filter((change) => change.belongs || change.belonged),
  };
}
