import { saveBlobFileToDownloads } from "../../core/native/nativeFileDownloads";

/** Rejects unless the file is really there. */
export async function downloadTextFile(filename: string, content: string, mimeType: string): Promise<void> {
  const { saved } = await saveBlobFileToDownloads({
    filename,
    blob: new Blob([content], { type: mimeType }),
    mimeType,
  });
  if (!saved) throw new Error("finance-file-not-saved");
}
