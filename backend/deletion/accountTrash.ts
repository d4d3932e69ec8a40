import { isAccountDeletedRecord } from "../../src/core/rules/directoryRows";
import { addTime } from "../chance";
import type { Draft, TableDraft } from "../draft";
import { bytesKey, fileTable } from "../files/storedFiles";
import { deleteDocument, tableCollection } from "../firestore/documents";
import { readText } from "../plainData";
import { PlainDocuments } from "../plainDocuments";

/**
 * The backup of a deleted account. Each row and file is kept as it was, in tables that no client can reach, one for
 * each table that it came from. Everything is deleted after 45 days.
 */
export interface AccountTrash {
  ownerUid: string;
  accountName: string;
  accountEmail: string;
  /** What Quorvi's own people had decided about the account's catalog. */
  verification: string;
  deletedAt: string;
  /** True once somebody has asked to restore the account. Whoever finds the backup then continues. */
  isReturning: boolean;
  counts: TrashCounts;
}

type TrashCounts = Record<"records" | "files" | "stores" | "sales" | "orders" | "publicOrders" | "finances", number>;

export const TRASH_TABLE = "account-trash";
export const KEPT_MS = 45 * 24 * 60 * 60_000;

/** Lists the stores that were deleted with the account. */
export const MARK_TABLE = "deleted-stores";

const FILE_TABLES = fileTable("");
const DEVICES_TO_NOTIFY = /\/notification_tokens$/;

export const getTrashTable = (trashId: string, table: string) => `${TRASH_TABLE}/${trashId}/${table}`;

export const findTrash = (draft: Draft, trashId: string) => draft.get<AccountTrash>(TRASH_TABLE, trashId);

export const getTrashEnd = ({ deletedAt }: AccountTrash): string => addTime(deletedAt, KEPT_MS);

/** Opens a backup. If the owner deletes the account, `email` is the address of their session. */
export function openTrash(draft: Draft, ownerUid: string, email = ""): string {
  const trashId = draft.newId();
  keepTrash(draft, trashId, ownerUid, email);
  return trashId;
}

function keepTrash(draft: Draft, trashId: string, ownerUid: string, email = "", deletedAt = draft.now): void {
  const entry = new PlainDocuments(draft, "").get("developer_clients", ownerUid) ?? {};
  const counts = { records: 0, files: 0, stores: 0, sales: 0, orders: 0, publicOrders: 0, finances: 0 };
  draft.set(TRASH_TABLE, trashId, {
    ownerUid,
    accountName: readText(entry, "name"),
    accountEmail: email || readText(entry, "email") || readText(entry, "ownerEmail"),
    verification: isAccountDeletedRecord(entry) ? "" : readText(entry, "catalogVerificationStatus"),
    deletedAt,
    isReturning: false,
    counts,
  } satisfies AccountTrash);
}

/**
 * Completes backups of an earlier version. They neither said what they hold nor which stores to open again, and they
 * left the bytes of files where they were.
 */
export function renewOlderTrash(draft: TableDraft): void {
  for (const [trashId, older] of draft.rows<Partial<AccountTrash> & { storeIds?: string[] }>(TRASH_TABLE)) {
    const { ownerUid = "", storeIds = [], deletedAt, counts } = older;
    if (counts) continue;
    keepTrash(draft, trashId, ownerUid, "", deletedAt);
    const ofTrash = getTrashTable(trashId, "");
    for (const kept of [...draft.tableNames()].filter((name) => name.startsWith(ofTrash))) {
      const table = kept.slice(ofTrash.length);
      for (const [key] of draft.rows(kept)) {
        countRow(draft, trashId, table);
        const bytes = isFileTable(table) && !draft.get(table, key) && getBytesKey(table, key);
        if (bytes) draft.moveBytes(bytes, getTrashTable(trashId, bytes));
      }
    }
    for (const storeId of storeIds) draft.set(getTrashTable(trashId, MARK_TABLE), storeId, { ownerUid, storeId });
  }
}

/** Moves a row to the backup. Without a `trashId`, the row is deleted for good. */
export function removeRow(draft: Draft, table: string, key: string, row: object, trashId: string): void {
  const collection = tableCollection(table);
  const isKept = trashId !== "" && !DEVICES_TO_NOTIFY.test(table);
  if (isKept) {
    draft.set(getTrashTable(trashId, table), key, row);
    countRow(draft, trashId, table);
  }
  if (collection === undefined) draft.delete(table, key);
  else deleteDocument(draft, `${collection}/${key}`);

  if (!isFileTable(table)) return;
  const bytes = getBytesKey(table, key);
  if (isKept) draft.moveBytes(bytes, getTrashTable(trashId, bytes));
  else draft.deleteBytes(bytes);
}

export const isFileTable = (table: string): boolean => table.startsWith(FILE_TABLES);

export const getBytesKey = (table: string, name: string): string =>
  bytesKey({ bucket: table.slice(FILE_TABLES.length), name });

const COUNTED: Partial<Record<string, keyof TrashCounts>> = {
  stores: "stores",
  sales: "sales",
  orders: "orders",
  public_catalog_orders: "publicOrders",
  finances: "finances",
};

function countRow(draft: Draft, trashId: string, table: string): void {
  const trash = findTrash(draft, trashId);
  const collection = tableCollection(table);
  const kind = isFileTable(table) ? "files" : collection === undefined ? undefined : "records";
  if (!trash || !kind) return;
  const counts = { ...trash.counts, [kind]: trash.counts[kind] + 1 };
  const name = COUNTED[collection?.slice(collection.lastIndexOf("/") + 1) ?? ""];
  if (name) counts[name]++;
  draft.set(TRASH_TABLE, trashId, { ...trash, counts } satisfies AccountTrash);
}
