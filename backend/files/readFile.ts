import { localWebConfig } from "../../src/core/settings/localProject";
import type { Database } from "../database";
import { bytesKey, getStoredFile, type StoredFile } from "./storedFiles";

/**
 * Returns one of the application's files with its bytes, wherever they are stored. The caller has to check who may have
 * it.
 */
export type ReadFile = (name: string) => Promise<{ file: StoredFile; bytes: Uint8Array } | undefined>;

export function readFilesOf(database: Database): ReadFile {
  return async (name) => {
    const place = { bucket: localWebConfig.storageBucket, name };
    const bytes = await database.readBytes(bytesKey(place));
    const file = getStoredFile(database, place);
    return file && bytes && { file, bytes };
  };
}
