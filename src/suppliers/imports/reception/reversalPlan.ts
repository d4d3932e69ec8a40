import type { InventoryProduct } from "../../../goods/model/productRecord";
import { findProductById } from "../../../goods/stock/findProduct";
import { type EnteredUnits, reverseImport } from "../importedStock";
import type { AppliedImportEntry, ImportReceipt } from "../importRecord";
import { isApplied } from "./entryPlan";

interface ReversedEntry extends AppliedImportEntry {
  /** What the product itself doesn't tell of its units. */
  entered: EnteredUnits & { itemId: string };
  before: InventoryProduct | null;
  after: InventoryProduct | null;
}

interface ImportReversalPlan {
  status: "ready" | "noop" | "blocked";
  /** The products as they are afterwards, each once. */
  inventoryPatches: InventoryProduct[];
  entries: ReversedEntry[];
  errors: "receipt_not_applied"[];
}

/**
 * Takes the units of a receipt out of the inventory again: only those that it brought, whatever was sold, bought or edited
 * since. The last line goes first, so that each finds the cost that it changed.
 */
export function planImportInventoryReversal(
  receipt: Pick<ImportReceipt, "id" | "importId" | "inventoryApplication">,
  activeInventory: readonly InventoryProduct[],
  now = new Date().toISOString(),
): ImportReversalPlan {
  if (!isApplied(receipt)) {
    return { status: "blocked", inventoryPatches: [], entries: [], errors: ["receipt_not_applied"] };
  }
  const changed = new Map<string, InventoryProduct>();
  const applied = receipt.inventoryApplication?.entries ?? [];
  const entries = applied.toReversed().map((entry): ReversedEntry => {
    const { itemId, name, inventoryProductId, stockToEnter } = entry;
    const entered = { itemId, stockToEnter, isConfigured: !entry.after, isNewProduct: !entry.before };
    // Of a product that somebody has deleted since, nothing is left to take back.
    const before = changed.get(inventoryProductId) ?? findProductById(activeInventory, inventoryProductId) ?? null;
    const source = { importId: receipt.importId, importItemId: itemId, receiptId: receipt.id };
    const patch = before && reverseImport(before, source, entered);
    const after = patch ? { ...before, ...patch, updatedAt: now } : before;
    if (patch && after) changed.set(after.id, after);
    return { itemId, name, inventoryProductId, before, after, entered };
  });
  return {
    status: entries.length ? "ready" : "noop",
    inventoryPatches: [...changed.values()],
    entries,
    errors: [],
  };
}
