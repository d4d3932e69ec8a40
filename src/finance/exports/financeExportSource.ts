import { toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { isLocallyDirtyRecord, isOutdatedCopy, isRestoredCopy } from "../../local-first/recordStamps";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";

interface ExportedRecords {
  sales: FinanceSale;
  orders: FinanceSale;
  finances: FinanceRecord;
  inventory: InventoryProduct;
}

type ExportedCollection = keyof ExportedRecords;
type RecordLists = { [Name in ExportedCollection]: readonly ExportedRecords[Name][] };

/** The records of an export, and where they were found. */
export interface FinanceExportSource extends RecordLists {
  source: string;
}

interface SourceRequest {
  storeId: string;
  /** The records in memory. */
  current?: Partial<RecordLists>;
  readLocal: (storeName: ExportedCollection | "salesPending" | "ordersPending", storeId: string) => Promise<unknown>;
  /** Reads a whole collection from the cloud. When missing, the device's own records are used. */
  readRemote?: (collectionName: ExportedCollection, storeId: string) => Promise<{ complete: boolean; rows: unknown }>;
}

type Row = { id: string; updatedAt?: unknown };

/**
 * Collects everything the store has: the cloud's records, plus those that only this device has or has in a newer
 * version.
 */
export async function loadFinanceExportSource(request: SourceRequest): Promise<FinanceExportSource> {
  const { storeId, current = {}, readLocal, readRemote } = request;
  if (!storeId) throw new Error("finance-export-store-required");
  const merge = (...lists: unknown[]) => mergeById(storeId, lists);
  const [salesPending, ordersPending] = await Promise.all([
    readLocal("salesPending", storeId),
    readLocal("ordersPending", storeId),
  ]);
  const read = async <Name extends ExportedCollection>(name: Name, pending: unknown = []) => {
    const listed = merge(await readLocal(name, storeId), current[name]);
    const waiting = dropOutdatedCopies(merge(pending), listed);
    if (!readRemote) return merge(listed, waiting) as ExportedRecords[Name][];
    const { complete, rows } = await readRemote(name, storeId);
    if (complete !== true) throw new Error("finance-export-incomplete-read");
    return merge(rows, listed.filter(isLocallyDirtyRecord), waiting) as ExportedRecords[Name][];
  };
  // Two readings at a time: on a slow line four would take longer.
  const [sales, orders] = await Promise.all([read("sales", salesPending), read("orders", ordersPending)]);
  const [finances, inventory] = await Promise.all([read("finances"), read("inventory")]);
  const source = readRemote
    ? "Nube y operaciones locales pendientes"
    : "Registros locales disponibles; no se consulto la nube";
  return { source, sales, orders, finances, inventory };
}

function dropOutdatedCopies(waiting: Row[], listed: Row[]): Row[] {
  const known = new Map(listed.map((row) => [row.id, row]));
  return waiting.filter((copy) => {
    const row = known.get(copy.id);
    return !row || !isOutdatedCopy(copy, row);
  });
}

/** Joins the lists by id. A record keeps the place of its first appearance and the contents of its last. */
function mergeById(storeId: string, lists: readonly unknown[]): Row[] {
  const merged = new Map<string, Row>();
  for (const row of lists.flatMap((list) => (Array.isArray(list) ? list : []))) {
    const id = toText(row?.id).trim();
    if (!id || (row.storeId && row.storeId !== storeId)) continue;
    const known = merged.get(id);
    // A copy restored from a backup only fills a gap.
    if (!known || !isRestoredCopy(row) || isRestoredCopy(known)) merged.set(id, row);
  }
  return [...merged.values()];
}
