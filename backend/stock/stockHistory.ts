import { isDeepStrictEqual } from "node:util";
import { decodeFields } from "../../src/core/backend/documentValues";
import { toFields } from "../../src/core/rules/cloudValues";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { createStockAuditEntry, isUnexpired, type StockAuditEntry } from "../../src/goods/stock/stockAudit";
import { findDocumentPlace, findProfileAtWork, type StorePlace } from "../accessRules";
import type { Caller } from "../auth/tokens";
import type { Draft, RowReader } from "../draft";
import { readDocument, type StoredDocument, splitDocumentPath } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { accountDataPath } from "../plainDocuments";

/**
 * Who changed a product's stock, cost or prices by hand, for three months. A product's record tells of such a change by a new
 * `stockAuditRevision`; a sale leaves it as it is.
 */
const HISTORY_TABLE = "stock-history";

interface ProductHistory {
  /** The newest first. */
  entries: StockAuditEntry[];
}

interface DocumentChange {
  path: string;
  before: StoredDocument | undefined;
  after: StoredDocument;
}

export function noteStockEdit(draft: Draft, caller: Caller | undefined, { path, before, after }: DocumentChange): void {
  const [collection, id] = splitDocumentPath(path);
  const revision = after.fields.stockAuditRevision;
  if (!revision || !collection.endsWith("/inventory")) return;
  if (isDeepStrictEqual(revision, before?.fields.stockAuditRevision)) return;
  const place = findDocumentPlace(draft, path, after);
  if (collection !== `${accountDataPath(place.ownerUid)}inventory`) return;
  const actor = caller ? nameEditor(draft, caller, place, decodeFields(after.fields)) : "";
  const entry = createStockAuditEntry(before && readProduct(id, before), readProduct(id, after), { actor });
  if (!entry) return;
  const entries = [entry, ...listStockEdits(draft, place.ownerUid, id)];
  draft.set(HISTORY_TABLE, historyKey(place.ownerUid, id), { entries });
}

export function listStockEdits(reader: RowReader, ownerUid: string, productId: string): StockAuditEntry[] {
  const history = reader.get<ProductHistory>(HISTORY_TABLE, historyKey(ownerUid, productId));
  const now = new Date();
  return (history?.entries ?? []).filter((entry) => isUnexpired(entry, now));
}

const historyKey = (ownerUid: string, productId: string) => `${ownerUid}/${productId}`;

function readProduct(id: string, { fields }: StoredDocument): InventoryProduct {
  return { ...(decodeFields(fields) as unknown as InventoryProduct), id };
}

/** An invited device has one profile. On the owner's own devices several people work, and the change says which of them. */
function nameEditor(reader: RowReader, caller: Caller, place: StorePlace, product: PlainRecord): string {
  const profileId = findProfileAtWork(reader, place, caller.uid) || readText(toFields(product.localFirst), "profileId");
  const profile = profileId
    ? readDocument(reader, `${accountDataPath(place.ownerUid)}profiles/${profileId}`)
    : undefined;
  return readText(decodeFields(profile?.fields), "name") || (caller.name ?? "");
}
