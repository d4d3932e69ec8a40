import { isFileOnDevice, saveBlobFileToDownloads } from "../../core/native/nativeFileDownloads";

/** Also in the Android shell, where a browser's download leads nowhere. Rejects unless the file is really there. */
export async function downloadTextFile(filename: string, content: string, mimeType: string): Promise<void> {
  const result = await saveBlobFileToDownloads({ filename, blob: new Blob([content], { type: mimeType }), mimeType });
  if (!isFileOnDevice(result)) throw new Error("finance-file-not-saved");
}
