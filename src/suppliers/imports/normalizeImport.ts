/*
 * Turns loosely typed import data into complete records, whether somebody is typing it or it was
 * stored earlier. normalizeImportRecord cleans the plain fields itself, leaves items, costs and
 * figures to computeImportTotals, and passes the inventory transfer to normalizeImportTransfer.
 * joinTransfers uses that last step on its own, to bring both sides into the same shape before it
 * compares them. Missing values get defaults instead of raising errors.
 */
import { isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import { computeImportTotals } from "./costing";
import type { ImportItemInput } from "./importItem";
import { parseImportQuantity } from "./importNumbers";
import {
  type DamagedUnits,
  IMPORT_STATUS,
  type ImportCosts,
  type ImportExchangeRate,
  type ImportInventoryTransfer,
  type ImportRecord,
  type ImportStatus,
  type Typed,
} from "./importRecord";

/** An import as it is being typed, or as an older version of the application stored it. */
export interface ImportRecordInput extends Typed<Omit<ImportRecord, "items" | "costs" | "exchangeRate">> {
  items?: readonly ImportItemInput[];
  costs?: Typed<ImportCosts>;
  exchangeRate?: Typed<ImportExchangeRate>;
}

/** Completes an import and computes its figures, such as what its items cost and earn. */
export function normalizeImportRecord(given: ImportRecordInput): ImportRecord {
  // One moment serves both dates, so an import given without any has equal `createdAt` and
  // `updatedAt`.
  const now = new Date().toISOString();
  const createdAt = firstText(given.createdAt, now);
  const statuses: ImportStatus[] = Object.values(IMPORT_STATUS);
  const { syncMode, inventoryTransfer } = given;
  const text = (field: keyof ImportRecordInput) => toText(given[field]).trim();
  // The spread supplies what isn't listed here, such as the items, the costs and the exchange
  // rate. Its place matters: fields below it win over equal names in its result, and fields above
  // it lose. An unknown status becomes "draft", and an unknown sync mode "local".
  return {
    id: text("id") || `import-${Date.now()}`,
    storeId: text("storeId"),
    name: text("name") || "Nueva importación",
    code: text("code") || buildImportCode(createdAt, 1),
    status: statuses.find((status) => status === given.status) ?? "draft",
    createdAt,
    updatedAt: firstText(given.updatedAt, now),
    currency: "USD",
    ...computeImportTotals({ importRecord: given }),
    notes: text("notes"),
    syncMode: syncMode === "cloud" || syncMode === "minimal_backup" ? syncMode : "local",
    inventoryTransfer: isRecord(inventoryTransfer) ? normalizeImportTransfer(inventoryTransfer) : null,
    activityLogIds: asArray(given.activityLogIds).map(toText),
  };
}

/** Builds the code of an import: "IMP-2025-0007" is the seventh of 2025. */
export function buildImportCode(date: unknown, sequence: number): string {
  // An unreadable date gives NaN, which is falsy, so the current year is taken. A sequence below 1
  // counts as 1, and 12345 keeps its five digits because padding never cuts.
  const year = new Date(toText(date)).getFullYear() || new Date().getFullYear();
  return `IMP-${year}-${String(Math.max(1, sequence)).padStart(4, "0")}`;
}

/**
 * A missing `updatedAt` isn't replaced by the current time. joinTransfers takes the side with the
 * later one, and a made-up date would let an undated transfer win.
 */
export function normalizeImportTransfer(given: Typed<ImportInventoryTransfer>): ImportInventoryTransfer {
  return {
    status: toText(given.status).trim(),
    mode: toText(given.mode).trim(),
    receiptId: toText(given.receiptId).trim(),
    importedItemIds: listIds(given.importedItemIds),
    pendingItemIds: listIds(given.pendingItemIds),
    skippedItemIds: listIds(given.skippedItemIds),
    inventoryProductIds: listIds(given.inventoryProductIds),
    damagedUnits: asArray(given.damagedUnits).map(readDamagedUnits),
    updatedAt: toText(given.updatedAt),
  };
}

/**
 * The two ids together identify an entry when joinTransfers merges the lists, so both must be kept
 * here.
 */
function readDamagedUnits(given: unknown): DamagedUnits {
  const { receiptId, itemId, quantity } = toFields(given);
  return { receiptId: toText(receiptId), itemId: toText(itemId), quantity: parseImportQuantity(quantity) };
}

/** Joins lists of ids. Each id appears once, in the order of its first appearance. */
export function listIds(...lists: unknown[]): string[] {
  // Trimming comes before the Set, so that " a" and "a" count as one id. `listIds([" a", "b"],
  // ["b", ""])` gives "a" and "b": the repeated id and the empty one are gone.
  const ids = lists.flatMap((list) => asArray(list)).map((id) => toText(id).trim());
  return [...new Set(ids)].filter(Boolean);
}
