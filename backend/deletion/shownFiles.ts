import type { Draft, RunChange } from "../draft";
import { listShownFiles, searchAccountDocuments } from "./belongings";
import { findFilled, goThroughRows } from "./rowsInPieces";

/** How far a deletion has searched, and which of its store's files it has found to be shown. */
interface Look {
  table: string;
  key: string;
  shown: string[];
}

const LOOK_TABLE = "shown-files";

interface FileSearch {
  /** The id of the deletion. */
  id: string;
  ownerUid: string;
  /** The beginnings of the names of the store's files. */
  folders: readonly string[];
}

/**
 * Finds the files of a deleted store that are still shown elsewhere: products and designs that another store took over
 * show the pictures of the first one. Any record of the account may do so. Reading years of sales takes longer than one
 * answer may, and costs money. So everything is read only once, and each call continues where the last one stopped.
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
