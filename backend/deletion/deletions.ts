import { decodeFields } from "../../src/core/backend/documentValues";
import { forgetPaymentAccounts } from "../catalogPayments/paymentAccounts";
import { closeStoreToDevices } from "../deviceAccess/closeStore";
import type { Draft, RunChange } from "../draft";
import { fileTable, type StoredFile } from "../files/storedFiles";
import {
  collectionTable,
  deleteDocument,
  isValidName,
  type StoredDocument,
  tableCollection,
} from "../firestore/documents";
import { accountTable, PlainDocuments } from "../plainDocuments";
import { findDocumentPlace } from "../rights/guardedRecord";
import type { ScheduleSurroundings } from "../runSchedules";
import { forgetCarrier } from "../shipping/carrierAccounts";
import { forgetConnectors } from "../shipping/connectorAccounts";
import { type StorePlace, toStoreKey } from "../storePlace";
import { finishReturns, isReturning } from "./accountReturns";
import { findTrash, getTrashTable, MARK_TABLE, openTrash, removeRow, TRASH_TABLE } from "./accountTrash";
import { listFileFolders, STORE_TABLES, searchAccountDocuments, searchStoreDocuments } from "./belongings";
import { isStoreDeleted, noteStoreDeleted } from "./deletedStores";
import { findFilled, goThroughRows, refuseUnfinished, workOnEach, workWhile } from "./rowsInPieces";
import { findShownFiles, forgetShownFiles } from "./shownFiles";

/**
 * A store that is being deleted or, with an empty `storeId`, the records of a whole account. The change that begins the
 * deletion closes the store. What the store has is too much for one change, so it is deleted in pieces. This row stays
 * until nothing is left: whoever finds it continues where the last attempt was interrupted.
 */
interface Deletion extends StorePlace {
  /** The names under which buyers found the store's catalog. */
  catalogIds: string[];
  /** The backup that takes the rows. Empty when there is none. */
  trashId: string;
}

interface UnfinishedDeletion extends Deletion {
  id: string;
  /** When the deletion began. Whatever was written later belongs to somebody who started over. */
  startedAt: string;
}

/**
 * Deletions are kept as documents, though no client reads them: this way their times come from the same clock as those
 * of the records that they delete.
 */
const DELETIONS = "unfinished_deletions";
export const DELETION_TABLE = collectionTable(DELETIONS);

/** Begins to delete a store. From now on nobody can work there, get in, buy, or find the store in a list. */
export function beginStoreDeletion(draft: Draft, { ownerUid, storeId }: StorePlace, trashId = ""): void {
  const place = { ownerUid, storeId };
  closeStoreToDevices(draft, place);
  forgetPaymentAccounts(draft, place);
  forgetCarrier(draft, place);
  forgetConnectors(draft, place);
  noteStoreDeleted(draft, place);
  if (trashId) draft.set(getTrashTable(trashId, MARK_TABLE), storeId, place);

  const remove = (table: string, rows: [string, object][]) => {
    for (const [key, row] of rows) removeRow(draft, table, key, row, trashId);
  };
  const [stores, profiles] = [accountTable(ownerUid, "stores"), accountTable(ownerUid, "profiles")];
  const store = draft.get(stores, storeId);
  if (store) remove(stores, [[storeId, store]]);
  remove(profiles, draft.find(profiles, { storeId }));
  const catalogs = collectionTable("public_catalogs");
  const shown = draft.find(catalogs, place);
  remove(catalogs, shown);
  keepDeletion(draft, { ...place, catalogIds: shown.map(([id]) => id), trashId });
}

/**
 * Begins to delete an account's data. The person can sign in again at once and start over. If the owner asks for this,
 * `email` is the address of their session.
 */
export function beginAccountDeletion(draft: Draft, ownerUid: string, email = ""): void {
  requireSettledAccount(draft, ownerUid);
  const storeIds = draft.find(accountTable(ownerUid, "stores"), {}).map(([id]) => id);
  const trashId = openTrash(draft, ownerUid, email);
  for (const storeId of storeIds) beginStoreDeletion(draft, { ownerUid, storeId }, trashId);
  const users = accountTable(ownerUid, "users");
  for (const [key, row] of draft.find(users, {})) removeRow(draft, users, key, row, trashId);
  keepDeletion(draft, { ownerUid, storeId: "", catalogIds: [], trashId });
}

/**
 * Refuses while an earlier deletion or restoration is unfinished. An account that is split between two backups could
 * never be put together again.
 */
function requireSettledAccount(draft: Draft, ownerUid: string): void {
  const isUnfinished = isDeletionUnfinished(draft, ownerUid);
  if (!isUnfinished && !isReturning(draft, ownerUid)) return;
  throw refuseUnfinished(isUnfinished ? "store_deletion_in_progress" : "account_restoration_in_progress");
}

export const isDeletionUnfinished = (draft: Draft, ownerUid: string): boolean =>
  findNext(draft, ownerUid) !== undefined;

function keepDeletion(draft: Draft, deletion: Deletion): void {
  new PlainDocuments(draft, "").set(DELETIONS, draft.newId(), { ...deletion });
}

/** Finishes every deletion and restoration of an account that was begun and interrupted. */
export async function settleAccount(change: RunChange, ownerUid: string, bucket: string): Promise<void> {
  await finishDeletions(change, ownerUid, bucket);
  await finishReturns(change, ownerUid, bucket);
}

/** Completes every deletion that somebody has begun in an account. */
export async function finishDeletions(change: RunChange, ownerUid: string, bucket: string): Promise<void> {
  for (;;) {
    const deletion = await change((draft) => findNext(draft, ownerUid));
    if (!deletion) return;
    const isUnfinished = (draft: Draft) => draft.get(DELETION_TABLE, deletion.id) !== undefined;
    await workWhile(change, isUnfinished, async (changeDeleted) => {
      if (deletion.storeId) await emptyStore(changeDeleted, deletion, bucket);
      else await emptyAccount(changeDeleted, deletion);
      await changeDeleted((draft) => {
        deleteDocument(draft, `${DELETIONS}/${deletion.id}`);
        forgetShownFiles(draft, deletion.id);
        // Deleting an account that has nothing leaves no backup.
        const isEmpty = findTrash(draft, deletion.trashId)?.counts.records === 0;
        if (isEmpty) draft.delete(TRASH_TABLE, deletion.trashId);
      });
    });
  }
}

/**
 * Finishes deletions that nobody waits for any more, because they took too long, the server stopped, or a change
 * failed.
 */
export async function resumeDeletions(change: RunChange, { bucket, signal }: ScheduleSurroundings): Promise<void> {
  const search = { table: DELETION_TABLE };
  const owners = await goThroughRows<StoredDocument, string>(change, search, (_draft, id, document) => {
    return readDeletion(id, document).ownerUid;
  });
  await workOnEach(new Set(owners), signal, (ownerUid) => finishDeletions(change, ownerUid, bucket));
}

/**
 * Returns the deletion to continue with. Those of an account's records come first, since a store's photos stay for as
 * long as any record shows them.
 */
function findNext(draft: Draft, ownerUid: string): UnfinishedDeletion | undefined {
  const deletions = draft.find<StoredDocument>(DELETION_TABLE, { ownerUid }).map((entry) => readDeletion(...entry));
  return deletions.find(({ storeId }) => !storeId) ?? deletions[0];
}

const readDeletion = (id: string, { fields, createTime }: StoredDocument): UnfinishedDeletion => ({
  ...(decodeFields(fields) as object as Deletion),
  id,
  startedAt: createTime,
});

async function emptyAccount(change: RunChange, { ownerUid, startedAt, trashId }: UnfinishedDeletion): Promise<void> {
  for (const search of await findFilled(change, searchAccountDocuments(ownerUid))) {
    await goThroughRows<StoredDocument, void>(change, search, (draft, key, row) => {
      if (row.updateTime > startedAt) return;
      // There can be records of a store that the account no longer lists.
      const { storeId } = findDocumentPlace(draft, `${tableCollection(search.table)}/${key}`, row);
      const place = { ownerUid, storeId };
      if (isValidName(storeId) && !isStoreDeleted(draft, place)) beginStoreDeletion(draft, place, trashId);
      removeRow(draft, search.table, key, row, trashId);
    });
  }
}

async function emptyStore(change: RunChange, deletion: UnfinishedDeletion, bucket: string): Promise<void> {
  const { trashId } = deletion;
  const ofFunctions = STORE_TABLES.map((table) => ({ table, prefix: `${toStoreKey(deletion)}/` }));
  for (const search of await findFilled(change, [...searchStoreDocuments(deletion), ...ofFunctions])) {
    await goThroughRows(change, search, (draft, key, row) => removeRow(draft, search.table, key, row, trashId));
  }
  await deleteFiles(change, deletion, bucket);
}

async function deleteFiles(change: RunChange, deletion: UnfinishedDeletion, bucket: string): Promise<void> {
  const { ownerUid, startedAt, catalogIds, trashId } = deletion;
  const table = fileTable(bucket);
  const { own, shared } = listFileFolders(deletion, catalogIds);
  const folders = await findFilled(
    change,
    [...own, ...shared].map((prefix) => ({ table, prefix })),
  );
  if (folders.length === 0) return;
  const prefixes = folders.map(({ prefix }) => prefix);
  const shown = await findShownFiles(change, { id: deletion.id, ownerUid, folders: prefixes });
  for (const folder of folders) {
    await goThroughRows<StoredFile, void>(change, folder, (draft, name, file) => {
      const isOfOthers = shared.includes(folder.prefix) && file.ownerUid !== ownerUid;
      // Another shop may have taken the catalog's name since.
      const isNew = Date.parse(file.timeCreated) > Date.parse(startedAt);
      if (!isOfOthers && !isNew && !shown.has(name)) removeRow(draft, table, name, file, trashId);
    });
  }
}
