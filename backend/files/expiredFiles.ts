import { localWebConfig } from "../../src/core/settings/localProject";
import type { Database } from "../database";
import { bytesKey, fileTable, type StoredFile } from "./storedFiles";

/** The originals of invoices say until when they are kept. On a real project a rule of the bucket deletes them. */
export function deleteExpiredFiles(database: Database): Promise<void> {
  const bucket = localWebConfig.storageBucket;
  return database.change((draft) => {
    for (const [name, { metadata }] of draft.rows<StoredFile>(fileTable(bucket))) {
      const end = Date.parse(metadata.retentionExpiresAt ?? "");
      if (!(end <= Date.parse(draft.now))) continue;
      draft.delete(fileTable(bucket), name);
      draft.deleteBytes(bytesKey({ bucket, name }));
    }
  });
}
