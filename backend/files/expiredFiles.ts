import { goThroughRows } from "../deletion/rowsInPieces";
import type { RunChange } from "../draft";
import { bytesKey, fileTable, type StoredFile } from "./storedFiles";

const ORIGINALS = "invoiceScannerSources/";

/** The originals of invoices say until when they are kept. On a real project a rule of the bucket deletes them. */
export async function deleteExpiredFiles(change: RunChange, bucket: string): Promise<void> {
  const table = fileTable(bucket);
  await goThroughRows<StoredFile, void>(change, { table, prefix: ORIGINALS }, (draft, name, { metadata }) => {
    const end = Date.parse(metadata.retentionExpiresAt ?? "");
    if (!(end <= Date.parse(draft.now))) return;
    draft.delete(table, name);
    draft.deleteBytes(bytesKey({ bucket, name }));
  });
}
