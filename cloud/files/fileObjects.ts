import type { FileMetadata } from "@google-cloud/storage";
import type { StoredFile } from "../../backend/files/storedFiles";
import { isPublicFile } from "../../backend/rights/fileAccess";

/**
 * The field in which Cloud Storage looks for the tokens that open a file by its address. They are separated by commas.
 */
export const TOKENS = "firebaseStorageDownloadTokens";

/**
 * The field for the tokens of a public file in a deleted account's backup. Nobody can open the file there, and its old
 * address works again once the file is restored.
 */
const LAID_BY_TOKENS = "laidByDownloadTokens";

/** Reads a file as Cloud Storage describes it. */
export function readObject({ metadata: described, ...object }: FileMetadata): StoredFile {
  const { contentType, cacheControl, contentDisposition, contentEncoding, contentLanguage } = object;
  const { [TOKENS]: tokens, [LAID_BY_TOKENS]: laidBy, ...others } = described ?? {};
  const metadata = Object.fromEntries(Object.entries(others).map(([name, value]) => [name, String(value ?? "")]));
  return {
    headers: { contentType, cacheControl, contentDisposition, contentEncoding, contentLanguage },
    metadata,
    // The rules make sure that whoever sent the file may say so, and that nobody has said anything else since.
    ownerUid: metadata.ownerUid ?? "",
    size: Number(object.size),
    md5Hash: object.md5Hash ?? "",
    downloadToken: String(tokens ?? laidBy ?? ""),
    generation: String(object.generation),
    metageneration: Number(object.metageneration),
    timeCreated: object.timeCreated ?? "",
    updated: object.updated ?? "",
  };
}

/**
 * Returns what Cloud Storage has to store about a file. The tokens of a public file are also kept in a deleted
 * account's backup.
 */
export function writeObject({ name, isLaidBy }: { name: string; isLaidBy: boolean }, file: StoredFile) {
  const { headers, metadata, downloadToken } = file;
  const hasAddress = isPublicFile(name) && downloadToken !== "";
  const tokenName = isLaidBy ? LAID_BY_TOKENS : TOKENS;
  return { ...headers, metadata: hasAddress ? { ...metadata, [tokenName]: downloadToken } : metadata };
}
