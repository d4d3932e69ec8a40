import { unpackBytes } from "../files/fileBytes";
import type { StoredFile } from "../files/storedFiles";
import type { PlainRecord } from "../firestore/values";
import { PlainDocuments } from "../plainDocuments";
import type { Backend } from "../startBackend";

type Cloud = Pick<Backend, "database">;

/** Returns the small documents by which buyers find the catalogs of all stores. */
export function readCatalogDocuments({ database }: Cloud): Promise<Record<string, PlainRecord>> {
  return database.change((draft) => Object.fromEntries(new PlainDocuments(draft, "").list("public_catalogs")));
}

/** Returns the description of each file in the cloud, photos included. */
export function readFileDescriptions({ database }: Cloud): Record<string, unknown> {
  const tables = [...database.tableNames()].filter((table) => table.startsWith("files/"));
  return Object.fromEntries(tables.flatMap((table) => [...database.rows(table)]));
}

/** Returns the text of every file in which a catalog was published, by its path. */
export async function readCatalogFiles({ database }: Cloud): Promise<Record<string, string>> {
  const files: Record<string, string> = {};
  for (const table of database.tableNames()) {
    if (!table.startsWith("files/")) continue;
    for (const [name, file] of database.rows<StoredFile>(table)) {
      const bytes = name.startsWith("catalog-snapshots/") && (await database.readBytes(`${table}/${name}`));
      if (bytes) files[name] = new TextDecoder().decode(unpackBytes(file, bytes));
    }
  }
  return files;
}
