import { toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { isLocallyDirtyRecord, isRestoredCopy } from "../../local-first/recordStamps";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";

interface ExportedRecords {
  sales: FinanceSale;
  orders: FinanceSale;
  finances: FinanceRecord;
  inventory: InventoryProduct;
}

type ExportedCollection = keyof ExportedRecords;
type RecordLists = { [Name in ExportedCollection]: readonly ExportedRecords[Name][] };

/** What an export works on, and where it was found. */
export interface FinanceExportSource extends RecordLists {
  source: string;
}

interface SourceRequest {
  storeId: string;
  /** What is in memory. */
  current?: Partial<RecordLists>;
  readLocal: (storeName: ExportedCollection | "salesPending" | "ordersPending", storeId: string) => Promise<unknown>;
  /** All that the cloud has of a collection. Without it the device's own records have to do. */
  readRemote?: (collectionName: ExportedCollection, storeId: string) => Promise<{ complete: boolean; rows: unknown }>;
}

type Row = { id: string };

/** Nothing that a store holds is missing: what the cloud has, with what this device knows better or knows alone. */
export async function loadFinanceExportSource(request: SourceRequest): Promise<FinanceExportSource> {
  const { storeId, current = {}, readLocal, readRemote } = request;
  if (!storeId) throw new Error("finance-export-store-required");
  const merge = (...lists: unknown[]) => mergeById(storeId, lists);
  const [salesPending, ordersPending] = await Promise.all([
    readLocal("salesPending", storeId),
    readLocal("ordersPending", storeId),
  ]);
  const read = async <Name extends ExportedCollection>(name: Name, pending: unknown = []) => {
    const local = merge(await readLocal(name, storeId), current[name], pending);
    if (!readRemote) return local as ExportedRecords[Name][];
    const { complete, rows } = await readRemote(name, storeId);
    if (complete !== true) throw new Error("finance-export-incomplete-read");
    return merge(rows, local.filter(isLocallyDirtyRecord), pending) as ExportedRecords[Name][];
  };
  // A slow line carries two readings at a time better than four.
  const [sales, orders] = await Promise.all([read("sales", salesPending), read("orders", ordersPending)]);
  const [finances, inventory] = await Promise.all([read("finances"), read("inventory")]);
  const source = readRemote
    ? "Nube y operaciones locales pendientes"
    : "Registros locales disponibles; no se consulto la nube";
  return { source, sales, orders, finances, inventory };
}

/** The first list that has a record gives its place, the last one its contents. */
function mergeById(storeId: string, lists: readonly unknown[]): Row[] {
  const merged = new Map<string, Row>();
  for (const row of lists.flatMap((list) => (Array.isArray(list) ? list : []))) {
    const id = toText(row?.id).trim();
    if (!id || (row.storeId && row.storeId !== storeId)) continue;
    const known = merged.get(id);
    // A copy that came back from a backup only stands in for what is lost.
    if (!known || !isRestoredCopy(row) || isRestoredCopy(known)) merged.set(id, row);
  }
  return [...merged.values()];
}
