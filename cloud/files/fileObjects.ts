import type { FileMetadata } from "@google-cloud/storage";
import { isPublicFile } from "../../backend/accessRules";
import type { StoredFile } from "../../backend/files/storedFiles";

/** By this name Cloud Storage finds the tokens that open a file by its address, with commas between them. */
export const TOKENS = "firebaseStorageDownloadTokens";

/** Of a public file in a deleted account's backup: nobody opens it there, and its old address holds again once it is back. */
const LAID_BY_TOKENS = "laidByDownloadTokens";

/** A file as Cloud Storage describes it. */
export function readObject({ metadata: described, ...object }: FileMetadata): StoredFile {
  const { contentType, cacheControl, contentDisposition, contentEncoding, contentLanguage } = object;
  const { [TOKENS]: tokens, [LAID_BY_TOKENS]: laidBy, ...others } = described ?? {};
  const metadata = Object.fromEntries(Object.entries(others).map(([name, value]) => [name, String(value ?? "")]));
  return {
    headers: { contentType, cacheControl, contentDisposition, contentEncoding, contentLanguage },
    metadata,
    // The rules have seen to it that who sent the file may say so, and that nobody says otherwise since.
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

/** What Cloud Storage is to say of a file: of a public one also where it lies in a deleted account's backup. */
export function writeObject({ name, isLaidBy }: { name: string; isLaidBy: boolean }, file: StoredFile) {
  const { headers, metadata, downloadToken } = file;
  const hasAddress = isPublicFile(name) && downloadToken !== "";
  const tokenName = isLaidBy ? LAID_BY_TOKENS : TOKENS;
  return { ...headers, metadata: hasAddress ? { ...metadata, [tokenName]: downloadToken } : metadata };
}
