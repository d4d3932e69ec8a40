import { decodePathSegment } from "../../src/core/settings/storeAddresses";
import type { Draft, RunChange } from "../draft";
import { fileTable } from "../files/storedFiles";
import { collectionTable, commitTime, tableCollection } from "../firestore/documents";
import { readText } from "../plainData";
import { accountDataPath, accountTable, PlainDocuments } from "../plainDocuments";
import { readRowField } from "../rowFields";
import type { ScheduleSurroundings } from "../runSchedules";
import {
  type AccountTrash,
  findTrash,
  getBytesKey,
  getTrashEnd,
  getTrashTable,
  isFileTable,
  MARK_TABLE,
  TRASH_TABLE,
} from "./accountTrash";
import { STORE_TABLES, searchAccountDocuments } from "./belongings";
import { liftStoreDeletion } from "./deletedStores";
import { noteStores } from "./directoryEntry";
import { findFilled, goThroughRows, workOnEach, workWhile } from "./rowsInPieces";

/**
 * Begins to restore a deleted account. This goes piece by piece, and continues wherever an earlier attempt was
 * interrupted. The account's stores stay closed until everything that they have is back, and buyers see them last.
 */
export function beginReturn(draft: Draft, trashId: string): void {
  const trash = findTrash(draft, trashId);
  if (trash) draft.set(TRASH_TABLE, trashId, { ...trash, isReturning: true } satisfies AccountTrash);
}

export const isReturning = (draft: Draft, ownerUid: string): boolean => findReturns(draft, ownerUid).length > 0;

const findReturns = (draft: Draft, ownerUid: string) =>
  draft.find<AccountTrash>(TRASH_TABLE, { ownerUid, isReturning: true });

/** Finishes the restorations that were begun for an account. Its unfinished deletions have to be finished before. */
export async function finishReturns(change: RunChange, ownerUid: string, bucket: string): Promise<void> {
  for (const [trashId] of await change((draft) => findReturns(draft, ownerUid))) {
    const isUnfinished = (draft: Draft) => findTrash(draft, trashId) !== undefined;
    await workWhile(change, isUnfinished, async (changeTrash) => {
      for (const { table: keptTable, from: table } of await findKept(changeTrash, { trashId, ownerUid, bucket })) {
        const kept = { table: keptTable, mostRows: MOST_ROWS };
        await goThroughRows(changeTrash, kept, (draft, key, row) => {
          draft.delete(keptTable, key);
          if (table === MARK_TABLE) liftStoreDeletion(draft, { ownerUid, storeId: key });
          else putBack(draft, { ownerUid, trashId, table, key, row });
        });
      }
      await changeTrash((draft) => endReturn(draft, trashId));
    });
  }
}

/** The most rows in one change. They are fewer than usual, since each is compared with what is in its place now. */
const MOST_ROWS = 150;

function listTables(ownerUid: string, bucket: string): string[] {
  const [profiles = "", users = "", stores = ""] = ["profiles", "users", "stores"].map((name) =>
    accountTable(ownerUid, name),
  );
  const last = [profiles, users, MARK_TABLE, stores, collectionTable("public_catalogs")];
  const documents = searchAccountDocuments(ownerUid).map(({ table }) => table);
  const first = [...documents, ...STORE_TABLES, fileTable(bucket)].filter((table) => !last.includes(table));
  return [...first, ...last];
}

interface TrashPlace {
  trashId: string;
  ownerUid: string;
  bucket: string;
}

/** Lists the backup's tables in the order in which they are restored, each with the table that its rows came from. */
const findKept = (change: RunChange, { trashId, ownerUid, bucket }: TrashPlace) =>
  findFilled(
    change,
    listTables(ownerUid, bucket).map((from) => ({ table: getTrashTable(trashId, from), from })),
  );

interface KeptRow {
  ownerUid: string;
  trashId: string;
  table: string;
  key: string;
  row: object;
}

/**
 * Puts a row back. Somebody else may have taken a catalog's name since, or a file's name in a folder that stores share.
 * Then it stays theirs.
 */
function putBack(draft: Draft, { ownerUid, trashId, table, key, row }: KeptRow): void {
  const isTaken = isOfOthers(draft, ownerUid, table, key);
  if (isFileTable(table)) {
    const bytes = getBytesKey(table, key);
    const kept = getTrashTable(trashId, bytes);
    if (isTaken) draft.deleteBytes(kept);
    else draft.moveBytes(kept, bytes);
  }
  if (isTaken) return;
  // With the new time, devices find the record when they ask for what is new.
  const isDocument = tableCollection(table) !== undefined;
  draft.set(table, key, isDocument ? { ...row, updateTime: commitTime(draft) } : row);
}

function isOfOthers(draft: Draft, ownerUid: string, table: string, key: string): boolean {
  const [folder, catalogId = ""] = key.split("/");
  const catalogs = collectionTable("public_catalogs");
  const places = [[table, key] as const];
  if (isFileTable(table) && folder === "catalog-snapshots") places.push([catalogs, decodePathSegment(catalogId)]);
  return places.some(([place, name]) => {
    const present = draft.get(place, name);
    const owner = present && readRowField(place, present, "ownerUid");
    return owner !== undefined && owner !== ownerUid;
  });
}

function endReturn(draft: Draft, trashId: string): void {
  const trash = findTrash(draft, trashId);
  draft.delete(TRASH_TABLE, trashId);
  if (!trash) return;
  const { ownerUid, verification } = trash;
  const account = new PlainDocuments(draft, accountDataPath(ownerUid));
  const [firstStore] = account.list("stores");
  const storeId = readText(account.get("users", ownerUid) ?? {}, "storeId") || firstStore?.[0] || "";
  noteStores(draft, ownerUid, storeId, { catalogVerificationStatus: verification || "not_submitted" });
}

/** The most backups that one run deletes. The next run continues. */
const MOST_AT_ONCE = 20;

/** Finishes restorations that nobody waits for any more, and deletes backups that have been kept long enough. */
export async function tendTrash(change: RunChange, { bucket, signal }: ScheduleSurroundings): Promise<void> {
  const { returning, over } = await change((draft) => ({
    returning: draft.find<AccountTrash>(TRASH_TABLE, { isReturning: true }),
    over: draft
      .findPage<AccountTrash>(TRASH_TABLE, {}, { oldestBy: "deletedAt", limit: MOST_AT_ONCE })
      .filter(([, trash]) => !trash.isReturning && getTrashEnd(trash) <= draft.now),
  }));
  const owners = new Set(returning.map(([, { ownerUid }]) => ownerUid));
  await workOnEach(owners, signal, (ownerUid) => finishReturns(change, ownerUid, bucket));
  await workOnEach(over, signal, ([trashId, { ownerUid }]) => emptyTrash(change, { trashId, ownerUid, bucket }));
}

async function emptyTrash(change: RunChange, place: TrashPlace): Promise<void> {
  const { trashId } = place;
  for (const { table, from } of await findKept(change, place)) {
    await goThroughRows(change, { table }, (draft, key) => {
      draft.delete(table, key);
      if (isFileTable(from)) draft.deleteBytes(getTrashTable(trashId, getBytesKey(from, key)));
    });
  }
  await change((draft) => draft.delete(TRASH_TABLE, trashId));
}
