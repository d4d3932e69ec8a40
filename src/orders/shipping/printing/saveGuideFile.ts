import {
  type BlobToSave,
  type FileSaveResult,
  saveBlobFileToDownloads,
} from "../../../core/native/nativeFileDownloads";

/** Throws `failure` unless the file is there: what a device says of a full disk is for nobody to read. */
export async function saveGuideFile(file: BlobToSave, failure: string): Promise<FileSaveResult> {
  let cause: unknown;
  const saved = await saveBlobFileToDownloads({ ...file, mimeType: "application/pdf" }).catch((error: unknown) => {
    cause = error;
  });
  if (saved?.saved) return saved;
  throw new Error(failure, { cause });
}
