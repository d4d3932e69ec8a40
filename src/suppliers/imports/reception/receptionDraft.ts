import { roundTo } from "../../../core/rules/rounding";
import { toText } from "../../../core/rules/text";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { formatStock } from "../../../inventory/counts/countTexts";
import { listEnteredUnits } from "../importedStock";
import { parseImportNumber } from "../importNumbers";
import {
  type ImportInventoryTransfer,
  type ImportItem,
  type ImportReceipt,
  type ImportReceiptLine,
  type ImportRecord,
  isImportOpen,
} from "../importRecord";
import type { ImportReceiptInput } from "../receiptStore";
import { collectDamagedUnits, countUsableUnits } from "./enteredGoods";
import { isApplied } from "./entryPlan";

const NOT_AGAIN = { receivedQuantity: 0, action: "ignore_now" };

interface ArrivingImport {
  id: string;
  items: readonly ImportItem[];
  inventoryTransfer?: Partial<ImportInventoryTransfer> | null;
  /** The receipts that this device has. */
  receipts?: readonly ImportReceipt[];
}

/**
 * Prepares a receipt that says that everything has arrived, which the person can correct. Goods that are in the
 * inventory already aren't entered again, and units that came broken aren't expected again. Units that are still missing
 * are, and go to the same product as the others.
 */
export function buildReceptionDraft(
  { id: importId, items, inventoryTransfer, receipts = [] }: ArrivingImport,
  activeInventory: readonly InventoryProduct[] = [],
): ImportReceiptInput {
  const entered = findEnteredUnits(importId, activeInventory);
  const imported = new Set(inventoryTransfer?.importedItemIds);
  const damaged = collectDamagedUnits(inventoryTransfer?.damagedUnits, receipts);
  return {
    notes: "",
    items: items.map((item) => {
      const { id, name, linkedInventoryProductId } = item;
      const { units = 0, ...place } = entered.get(id) ?? {};
      // A product that was completed by hand doesn't tell how many of its units came with the import: all of them did.
      const isComplete = imported.has(id) && units === 0;
      const awaited = isComplete ? 0 : countUsableUnits(item, damaged) - units;
      const expectedQuantity = Math.max(0, roundTo(awaited, 3));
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

/** Says how many units are still on their way, or nothing when there are none. */
export function describeAwaitedUnits(
  importRecord: ArrivingImport & Pick<ImportRecord, "status">,
  activeInventory: readonly InventoryProduct[],
): string {
  if (!isImportOpen(importRecord)) return "";
  const { items = [] } = buildReceptionDraft(importRecord, activeInventory);
  const awaited = items.reduce((sum, { expectedQuantity }) => sum + Number(expectedQuantity), 0);
  return awaited > 0 ? `Lo que llegó ya está en el inventario. Por llegar: ${formatStock(awaited)} und.` : "";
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
