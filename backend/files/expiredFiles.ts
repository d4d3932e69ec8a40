import { goThroughRows } from "../deletion/rowsInPieces";
import type { RunChange } from "../draft";
import { bytesKey, fileTable, type StoredFile } from "./storedFiles";

const ORIGINALS = "invoiceScannerSources/";

/** Deletes the originals of invoices that have been kept long enough. Their metadata says until when they are kept. */
export async function deleteExpiredFiles(change: RunChange, bucket: string): Promise<void> {
  const originals = { table: fileTable(bucket), prefix: ORIGINALS, mostFileBytes: Number.POSITIVE_INFINITY };
  await goThroughRows<StoredFile, void>(change, originals, (draft, name, { metadata }) => {
    const end = Date.parse(metadata.retentionExpiresAt ?? "");
    if (!(end <= Date.parse(draft.now))) return;
    draft.delete(originals.table, name);
    draft.deleteBytes(bytesKey({ bucket, name }));
  });
}
