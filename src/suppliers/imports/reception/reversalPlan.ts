import type { InventoryProduct } from "../../../goods/model/productRecord";
import { findProductById } from "../../../goods/stock/findProduct";
import { type EnteredUnits, reverseImport } from "../importedStock";
import type { AppliedImportEntry, ImportReceipt } from "../importRecord";
import { isApplied } from "./entryPlan";

interface ReversedEntry extends AppliedImportEntry {
  /** What the cloud needs to know about the units that the product itself doesn't tell. */
  entered: EnteredUnits & { itemId: string };
  before: InventoryProduct | null;
  after: InventoryProduct | null;
}

interface ImportReversalPlan {
  status: "ready" | "noop" | "blocked";
  /** The changed products in their final state. Each appears once. */
  inventoryPatches: InventoryProduct[];
  entries: ReversedEntry[];
  errors: "receipt_not_applied"[];
}

/**
 * Plans how to take the units of a receipt out of the inventory. Only the units that it brought are removed, whatever
 * was sold, bought or edited since. The last line comes first, so that each line finds the cost that it had set.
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
    // A product that was deleted since has nothing left to take back.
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
