import type { TableDraft } from "../../backend/draft";
import type { Page } from "../../backend/rowPages";

/**
 * Files and their descriptions, which are both in Cloud Storage. The local backend has the descriptions as rows. Here
 * clients upload without calling a function, and nobody has to keep a second list of what they sent.
 */
export interface CloudFiles {
  /** Returns true if the table's rows are descriptions of files. */
  has(table: string): boolean;
  get(table: string, name: string): Promise<object | undefined>;
  /** Lists files by their names, starting after the last one of the previous page. */
  findPage(table: string, page: Page): Promise<[name: string, file: object][]>;
  /** Applies a change to the files in the bucket, once Firestore has saved the rest of it. */
  keep(written: TableDraft): Promise<void>;
}
