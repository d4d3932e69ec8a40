import { saveBlobFileToDownloads } from "../../core/native/nativeFileDownloads";

/** Also in the Android shell, where a browser's download leads nowhere. */
export async function downloadTextFile(filename: string, content: string, mimeType: string): Promise<void> {
  await saveBlobFileToDownloads({ filename, blob: new Blob([content], { type: mimeType }), mimeType });
}
