import { isPublicFile } from "../accessRules";
import { parseJsonRecord } from "../exchange";
import { unpackBytes } from "../files/fileBytes";
import type { ReadFile } from "../files/readFile";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";

/** Of a large one the file that names its pieces, which has all but the products. Its store has written where it lies. */
export const findCatalogFile = (catalog: PlainRecord) =>
  readText(catalog, "catalogJsonPath") || readText(catalog, "manifestPath");

/** Undefined for what buyers can't read. */
export async function readPublishedFile(readFile: ReadFile, name: string): Promise<PlainRecord | undefined> {
  const found = isPublicFile(name) ? await readFile(name) : undefined;
  return found && parseJsonRecord(new TextDecoder().decode(unpackBytes(found.file, found.bytes)));
}
