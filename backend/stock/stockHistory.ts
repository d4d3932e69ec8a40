import { isDeepStrictEqual } from "node:util";
import { decodeFields } from "../../src/core/backend/documentValues";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { createStockAuditEntry, isUnexpired, type StockAuditEntry } from "../../src/goods/stock/stockAudit";
import type { Caller } from "../auth/tokens";
import { isStoreDeleted } from "../deletion/deletedStores";
import type { Draft, RowReader, TableDraft } from "../draft";
import { readDocument, type StoredDocument, splitDocumentPath } from "../firestore/documents";
import { accountTables, type Follower } from "../followWrites";
import { readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { findDocumentPlace } from "../rights/guardedRecord";
import { findProfileAtWork } from "../rights/storeAccess";
import type { StorePlace } from "../storePlace";
import { readProduct } from "./products";
import { addEditedStock, noteStockMovements } from "./stockMovements";

/**
 * The table of who changed a product's stock, cost or prices by hand. It is kept for three months. With such a change a
 * product's record gets a new `stockAuditRevision`, which a sale leaves as it is.
 */
const HISTORY_TABLE = "stock-history";

interface ProductHistory {
  /** The changes, newest first. */
  entries: StockAuditEntry[];
  /** True if each change is among the store's movements, too. Missing in rows of earlier versions. */
  isInMovements?: true;
}

/**
 * Records the stock that devices edit themselves. The local backend does this together with the write, where it knows
 * who writes.
 */
export const stockEditFollower: Follower = {
  table: accountTables("inventory"),
  problem: "A product's edited stock isn't among the movements",
  follow(change, { ownerUid, key, writerUid, ...states }) {
    const { before, after } = states as ProductStates;
    if (writerUid === undefined || !after) return undefined;
    const path = `${accountDataPath(ownerUid)}inventory/${key}`;
    const caller: Caller = { uid: writerUid, provider: "google.com" };
    return change((draft) => noteStockEdit(draft, caller, { path, before, after }));
  },
};

type ProductStates = Record<"before" | "after", StoredDocument | undefined>;

interface DocumentChange {
  path: string;
  before: StoredDocument | undefined;
  after: StoredDocument;
}

/** The fields that hold a product's units, and what counts say about them. */
const STOCK_FIELDS = ["stock", "variants", "componentItems", "stockLots", "stockCounts"];

/**
 * Records edited stock. A trigger can report the same change twice, so the ids of what is stored come from the change.
 */
export function noteStockEdit(draft: Draft, caller: Caller | undefined, change: DocumentChange): void {
  if (!caller) return;
  const { path, before, after } = change;
  const [collection, id] = splitDocumentPath(path);
  const isChanged = (field: string) => !isDeepStrictEqual(after.fields[field], before?.fields[field]);
  const isEdited = after.fields.stockAuditRevision && isChanged("stockAuditRevision");
  if (!collection.endsWith("/inventory") || !(isEdited || STOCK_FIELDS.some(isChanged))) return;
  const place = findDocumentPlace(draft, path, after);
  if (collection !== `${accountDataPath(place.ownerUid)}inventory`) return;
  // A late report would otherwise leave something of a store that is already deleted.
  if (isStoreDeleted(draft, place)) return;
  const products = { before: before && readProduct(id, before), after: readProduct(id, after) };
  const { clientMutationId: changeId = "", changedAt, profileId = "" } = products.after.localFirst ?? {};
  // A device that doesn't say when it changed the product leaves the time of an earlier change in the record.
  const happenedAt = changedAt === products.before?.localFirst?.changedAt ? undefined : changedAt;
  const actor = nameWorker(draft, caller, place, profileId);
  const { updateTime } = after;
  noteStockMovements(draft, place, {
    ...products,
    key: `${id}-${updateTime}`,
    profileName: actor,
    changeId,
    happenedAt,
  });
  const entry = isEdited && createStockAuditEntry(products.before, products.after, { actor });
  if (entry) keepEntry(draft, place.ownerUid, { ...entry, id: updateTime });
}

/**
 * Adds what a purchase took with it when it was taken back. Only the history gets it: the report of movements reads it from
 * the purchase.
 */
export function noteReturnedGoods(
  draft: Draft,
  ownerUid: string,
  { before, after, actor }: Record<"before" | "after", InventoryProduct> & { actor: string },
): void {
  const id = draft.newId();
  const entry = createStockAuditEntry(before, { ...after, stockAuditRevision: id }, { actor });
  if (entry) keepEntry(draft, ownerUid, { ...entry, id });
}

function keepEntry(draft: Draft, ownerUid: string, entry: StockAuditEntry): void {
  const { id, productId, expiresAt } = entry;
  const others = listStockEdits(draft, ownerUid, productId).filter((other) => other.id !== id);
  const history: ProductHistory = { entries: [entry, ...others], isInMovements: true };
  // The row expires together with its newest change, even if the product no longer exists by then.
  draft.set(HISTORY_TABLE, historyKey(ownerUid, productId), history, { until: expiresAt });
}

/** Adds the edited stock that earlier versions recorded to the store's movements. */
export function moveOlderEdits(draft: TableDraft): void {
  for (const [key, { entries, isInMovements }] of draft.rows<ProductHistory>(HISTORY_TABLE)) {
    if (isInMovements) continue;
    const [ownerUid = "", productId = ""] = key.split("/");
    const documents = new PlainDocuments(draft, accountDataPath(ownerUid));
    const product = documents.get("inventory", productId);
    const edits = product ? entries : [];
    for (const edit of edits) addEditedStock(documents, { ...product, id: productId } as InventoryProduct, edit);
    draft.set(HISTORY_TABLE, key, { entries, isInMovements: true } satisfies ProductHistory);
  }
}

export function listStockEdits(reader: RowReader, ownerUid: string, productId: string): StockAuditEntry[] {
  const history = reader.get<ProductHistory>(HISTORY_TABLE, historyKey(ownerUid, productId));
  const now = new Date();
  return (history?.entries ?? []).filter((entry) => isUnexpired(entry, now));
}

const historyKey = (ownerUid: string, productId: string) => `${ownerUid}/${productId}`;

/**
 * Returns the name of whoever made a change. An invited device has one profile. On the owner's own devices several
 * people work, and the change says which of them it was.
 */
export function nameWorker(reader: RowReader, caller: Caller, place: StorePlace, saidProfileId: string): string {
  const profileId = findProfileAtWork(reader, place, caller.uid) || saidProfileId;
  const profile = profileId
    ? readDocument(reader, `${accountDataPath(place.ownerUid)}profiles/${profileId}`)
    : undefined;
  return readText(decodeFields(profile?.fields), "name") || (caller.name ?? "");
}
