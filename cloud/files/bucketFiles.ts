import type { TableDraft } from "../../backend/draft";
import { fileTable } from "../../backend/files/storedFiles";
import type { CloudFiles } from "../database/cloudFiles";

/** The project's bucket. */
export const bucketFiles: CloudFiles = {
  has: (table) => table.startsWith(fileTable("")),
  get: notConnected,
  findPage: notConnected,
  async keep({ changedBytes }: TableDraft) {
    if (changedBytes.size > 0) await notConnected();
  },
};

async function notConnected(): Promise<never> {
  throw new Error("Functions don't reach the project's files yet.");
}
