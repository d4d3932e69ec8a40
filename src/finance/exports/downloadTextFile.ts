/*
 * Wraps the text in a Blob and turns the answer `saved: false` into an exception, so callers have
 * a single way to notice a failure.
 */
import { saveBlobFileToDownloads } from "../../core/native/nativeFileDownloads";

/** Rejects when the file wasn't really saved. */
export async function downloadTextFile(filename: string, content: string, mimeType: string): Promise<void> {
  const { saved } = await saveBlobFileToDownloads({
    filename,
    blob: new Blob([content], { type: mimeType }),
    mimeType,
  });
  if (!saved) throw new Error("finance-file-not-saved");
}
