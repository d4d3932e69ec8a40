import { parseJsonRecord } from "../exchange";
import { unpackBytes } from "../files/fileBytes";
import type { ReadFile } from "../files/readFile";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { isPublicFile } from "../rights/fileAccess";

/**
 * Returns the path of a catalog's file, as its store has written it. For a large catalog it is the file that names the
 * pieces, which has everything but the products.
 */
export const findCatalogFile = (catalog: PlainRecord) =>
  readText(catalog, "catalogJsonPath") || readText(catalog, "manifestPath");

/** Returns undefined for a file that buyers can't read. */
export async function readPublishedFile(readFile: ReadFile, name: string): Promise<PlainRecord | undefined> {
  const found = isPublicFile(name) ? await readFile(name) : undefined;
  return found && parseJsonRecord(new TextDecoder().decode(unpackBytes(found.file, found.bytes)));
}
