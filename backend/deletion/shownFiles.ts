import type { Draft, RunChange } from "../draft";
import { listShownFiles, searchAccountDocuments } from "./belongings";
import { findFilled, goThroughRows } from "./rowsInPieces";

/** How far a deletion has looked, and which of its store's files it has found. */
interface Look {
  table: string;
  key: string;
  shown: string[];
}

const LOOK_TABLE = "shown-files";

interface FileSearch {
  /** The deletion's. */
  id: string;
  ownerUid: string;
  /** How the names of the store's files begin. */
  folders: readonly string[];
}

/**
 * Products and designs that another store took over show the pictures of the first one. All that the account has may say so: to read
 * years of sales takes longer than one answer may, and costs money. So it is read once, whoever goes on with it.
 */
export async function findShownFiles(
  change: RunChange,
  { id, ownerUid, folders }: FileSearch,
): Promise<ReadonlySet<string>> {
  const findLook = (draft: Draft) => draft.get<Look>(LOOK_TABLE, id);
  const last = await change(findLook);
  const searches = searchAccountDocuments(ownerUid);
  const begun = searches.findIndex(({ table }) => table === last?.table);
  for (const search of await findFilled(change, searches.slice(Math.max(begun, 0)))) {
    const { table } = search;
    const after = table === last?.table ? last.key : "";
    await goThroughRows(change, { ...search, after }, (draft, key, row) => {
      const known = findLook(draft)?.shown ?? [];
      const names = listShownFiles(row).filter((name) => folders.some((folder) => name.startsWith(folder)));
      const shown = names.length > 0 ? [...new Set([...known, ...names])] : known;
      draft.set(LOOK_TABLE, id, { table, key, shown } satisfies Look);
    });
  }
  return new Set((await change(findLook))?.shown);
}

export const forgetShownFiles = (draft: Draft, id: string): void => draft.delete(LOOK_TABLE, id);
