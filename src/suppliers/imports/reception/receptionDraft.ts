import { roundTo } from "../../../core/rules/rounding";
import { toText } from "../../../core/rules/text";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { listEnteredUnits } from "../importedStock";
import { parseImportNumber } from "../importNumbers";
import type { ImportInventoryTransfer, ImportItem, ImportReceipt, ImportReceiptLine } from "../importRecord";
import type { ImportReceiptInput } from "../receiptStore";
import { isApplied } from "./entryPlan";

const NOT_AGAIN = { receivedQuantity: 0, action: "ignore_now" };

interface ArrivingImport {
  id: string;
  items: readonly ImportItem[];
  inventoryTransfer?: Partial<ImportInventoryTransfer> | null;
}

/**
 * Prepares a receipt that says that everything has arrived, which the person can correct. Goods that are in the
 * inventory already aren't entered again. Units that are still missing can be, and go to the same product as the
 * others.
 */
export function buildReceptionDraft(
  { id: importId, items, inventoryTransfer }: ArrivingImport,
  activeInventory: readonly InventoryProduct[] = [],
): ImportReceiptInput {
  const entered = findEnteredUnits(importId, activeInventory);
  const imported = new Set(inventoryTransfer?.importedItemIds);
  return {
    notes: "",
    items: items.map(({ id, name, quantity, linkedInventoryProductId }) => {
      const { units = 0, ...place } = entered.get(id) ?? {};
      const expectedQuantity = Math.max(0, roundTo(quantity - units, 3));
      return {
        itemId: id,
        name,
        expectedQuantity,
        receivedQuantity: expectedQuantity,
        damagedQuantity: "",
        missingQuantity: "",
        action: "receive_later",
        notes: "",
        linkedInventoryProductId,
        ...place,
        ...(imported.has(id) && NOT_AGAIN),
      };
    }),
  };
}

type EnteredUnits = Pick<ImportReceiptLine, "linkedInventoryProductId" | "linkedVariantId" | "linkedComponentId"> & {
  units: number;
};

/** Finds the units that are in the inventory already, by the import's item, whichever device entered them. */
function findEnteredUnits(importId: string, inventory: readonly InventoryProduct[]): Map<string, EnteredUnits> {
  const entered = new Map<string, EnteredUnits>();
  for (const product of inventory) {
    for (const { importItemId = "", quantity = 0, variantId, componentId } of listEnteredUnits(product, importId)) {
      const units = (entered.get(importItemId)?.units ?? 0) + quantity;
      const place = {
        linkedInventoryProductId: product.id,
        linkedVariantId: variantId,
        linkedComponentId: componentId,
      };
      entered.set(importItemId, { ...place, units });
    }
  }
  return entered;
}

/** Marks the given items as not to be entered, because their goods have entered the inventory since the count. */
export function leaveOutImported(receipt: ImportReceiptInput, itemIds: readonly string[]): ImportReceiptInput {
  if (isApplied(receipt) || !receipt.items?.some(({ itemId }) => itemIds.includes(toText(itemId)))) return receipt;
  const items = receipt.items.map((line) => (itemIds.includes(toText(line.itemId)) ? { ...line, ...NOT_AGAIN } : line));
  return { ...receipt, items };
}

/** Keeps what was counted, but for the products that the import has now. */
export function countAlso(receipt: ImportReceiptInput, fresh: ImportReceiptInput): ImportReceiptInput {
  if (isApplied(receipt)) return receipt;
  const counted = new Map(receipt.items?.map((line) => [line.itemId, line]));
  const items = fresh.items?.map((line) => {
    const known = counted.get(line.itemId);
    const isSame = known && parseImportNumber(known.expectedQuantity) === line.expectedQuantity;
    return isSame ? { ...known, name: line.name } : line;
  });
  return { ...receipt, items };
}

/** Continues a receipt. Goods that another device has entered since are left out. */
export function resumeReceipt(receipt: ImportReceipt, transfer: ImportInventoryTransfer | null): ImportReceiptInput {
  return transfer && transfer.updatedAt > receipt.updatedAt
    ? leaveOutImported(receipt, transfer.importedItemIds)
    : receipt;
}
