import type { TableReader } from "../draft";
import { mayFindFile } from "../rights/fileAccess";
import type { Visitor } from "../rights/storeAccess";
import { fileTable, permissionDenied, type StoredFile } from "./storedFiles";

const MAX_PAGE_SIZE = 1000;

/**
 * Lists the files of a bucket whose names begin with `prefix`, sorted by name, as far as the visitor may use them. With
 * a `delimiter`, files that have one after the prefix are listed as a folder, whose name ends there.
 */
export function listFiles(
  visitor: Visitor & { reader: TableReader },
  bucket: string,
  parameters: URLSearchParams,
): object {
  if (!visitor.caller) throw permissionDenied();
  const prefix = parameters.get("prefix") ?? "";
  const delimiter = parameters.get("delimiter") ?? "";
  const pageToken = parameters.get("pageToken") ?? "";
  const pageSize = Math.min(Math.max(1, Number(parameters.get("maxResults") ?? MAX_PAGE_SIZE) || 1), MAX_PAGE_SIZE);

  const entries = new Map<string, "folder" | "file">();
  for (const [name, file] of visitor.reader.rows<StoredFile>(fileTable(bucket))) {
    if (!name.startsWith(prefix) || !mayFindFile(visitor, name, file.ownerUid)) continue;
    const folderEnd = delimiter ? name.indexOf(delimiter, prefix.length) : -1;
    if (folderEnd < 0) entries.set(name, "file");
    else entries.set(name.slice(0, folderEnd + delimiter.length), "folder");
  }
  // A page begins after the last entry of the one before, whatever was added or deleted since.
  const left = [...entries].filter(([name]) => name > pageToken).sort(([a], [b]) => (a < b ? -1 : 1));
  const page = left.slice(0, pageSize);
  return {
    prefixes: page.filter(([, kind]) => kind === "folder").map(([name]) => name),
    items: page.filter(([, kind]) => kind === "file").map(([name]) => ({ bucket, name })),
    ...(left.length > page.length ? { nextPageToken: page.at(-1)?.[0] } : {}),
  };
}
