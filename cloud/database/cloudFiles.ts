import type { TableDraft } from "../../backend/draft";
import type { Page } from "../../backend/rowPages";

/**
 * Files lie in Cloud Storage, and so do their descriptions, which the local backend has as rows: clients upload past the functions, and
 * nobody has to keep a second list of what they sent.
 */
export interface CloudFiles {
  /** Whether the table's rows are files' descriptions. */
  has(table: string): boolean;
  get(table: string, name: string): Promise<object | undefined>;
  /** By their names, after the last one. */
  findPage(table: string, page: Page): Promise<[name: string, file: object][]>;
  /** Does to the bucket what a change has said, once Firestore has kept the rest. */
  keep(written: TableDraft): Promise<void>;
}
