import { roundTo } from "../../../core/rules/rounding";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { ImportReceiptContext } from "../../../inventory/editor/productForm";
import { listEnteredUnits } from "../importedStock";
import type {
  CalculatedImportItem,
  DamagedUnits,
  ImportItem,
  ImportReceipt,
  ImportReceiptLine,
  ImportRecord,
  ImportStatus,
} from "../importRecord";
import { listIds, normalizeImportTransfer } from "../normalizeImport";
import { describeImportedProduct, isApplied } from "./entryPlan";

/** The states in which goods have arrived and can enter the inventory. */
export const INVENTORY_ENTRY_STATUSES: readonly ImportStatus[] = [
  "partially_received",
  "received",
  "liquidated",
  "closed",
];

/** Lists the ids of an import's items that are in the inventory, whichever device has entered them. */
function collectImportedItemIds(
  { inventoryTransfer }: Pick<ImportRecord, "inventoryTransfer">,
  receipts: readonly ImportReceipt[],
): string[] {
  const applied = receipts.filter(isApplied).flatMap(({ inventoryApplication }) => inventoryApplication?.entries ?? []);
  return listIds(
    inventoryTransfer?.importedItemIds,
    applied.map(({ itemId }) => itemId),
  );
}

/**
 * Adds to an import what other devices have entered into the inventory, so that it isn't entered again. The products
 * can know of this before the device's copy of the import does.
 */
export function noteEnteredGoods(importRecord: ImportRecord, inventory: readonly InventoryProduct[]): ImportRecord {
  const transfer = normalizeImportTransfer(importRecord.inventoryTransfer ?? {});
  const units = inventory.flatMap((product) => listEnteredUnits(product, importRecord.id));
  const importedItemIds = listIds(
    transfer.importedItemIds,
    units.map(({ importItemId }) => importItemId),
  );
  if (importedItemIds.length === transfer.importedItemIds.length) return importRecord;
  const updatedAt = new Date().toISOString();
  return { ...importRecord, inventoryTransfer: { ...transfer, importedItemIds, updatedAt } };
}

interface ArrivedImport<Item extends ImportItem> {
  inventoryTransfer?: ImportRecord["inventoryTransfer"];
  items: readonly Item[];
}

/** Lists the items that haven't entered the inventory yet, without the units that came broken. */
export function listPendingItems<Item extends ImportItem>(
  { items, inventoryTransfer = null }: ArrivedImport<Item>,
  receipts: readonly ImportReceipt[],
): Item[] {
  const imported = new Set(collectImportedItemIds({ inventoryTransfer }, receipts));
  const damaged = collectDamagedUnits(inventoryTransfer?.damagedUnits, receipts);
  return items
    .filter(({ id }) => id && !imported.has(id))
    .map((item) => ({ ...item, quantity: countUsableUnits(item, damaged) }))
    .filter(({ quantity }) => quantity > 0);
}

/** Counts the ordered units of an item without those that came broken. */
export function countUsableUnits(
  { id, quantity }: Pick<ImportItem, "id" | "quantity">,
  damaged: readonly DamagedUnits[],
): number {
  const ofItem = damaged.filter(({ itemId }) => itemId === id);
  return roundTo(
    ofItem.reduce((rest, units) => rest - units.quantity, quantity),
    3,
  );
}

/**
 * Lists the units that came broken with all receipts. Earlier versions noted them in the receipt alone, which only the
 * device that entered it has.
 */
export function collectDamagedUnits(
  known: readonly DamagedUnits[] = [],
  receipts: readonly ImportReceipt[],
): DamagedUnits[] {
  const isNoted = ({ id }: ImportReceipt) => known.some(({ receiptId }) => receiptId === id);
  const others = receipts.filter((receipt) => isApplied(receipt) && !isNoted(receipt));
  return [...known, ...others.flatMap(listDamagedUnits)];
}

/** A line that was left out since it was counted has no received units, and so no broken ones either. */
export const listDamagedUnits = ({ id: receiptId, items }: ImportReceipt): DamagedUnits[] =>
  items
    .map(({ itemId, receivedQuantity, damagedQuantity }) => {
      return { receiptId, itemId, quantity: Math.min(receivedQuantity, damagedQuantity) };
    })
    .filter(({ quantity }) => quantity > 0);

/** Builds a receipt that says that every pending item has arrived completely. */
export function buildFinalStateReceipt(importRecord: ImportRecord, receipts: readonly ImportReceipt[]) {
  return {
    id: `import-receipt-${importRecord.id}-${Date.now()}`,
    notes: "Recepcion creada desde el estado final de la importacion.",
    items: listPendingItems(importRecord, receipts).map(
      ({ id, name, quantity }): ImportReceiptLine => ({
        itemId: id,
        name,
        expectedQuantity: quantity,
        receivedQuantity: quantity,
        damagedQuantity: 0,
        missingQuantity: 0,
        action: "create_product",
        linkedInventoryProductId: "",
        notes: "",
      }),
    ),
  };
}

/** A new product for the inventory's own form, with everything that the import knows about it. */
export interface ImportProductDraft extends ReturnType<typeof describeImportedProduct> {
  stock: number;
  barcode: string;
  inventoryItemType: "product";
  __importReceiptContext: ImportReceiptContext;
}

export function buildImportProductDrafts(
  { id: importId, code: importCode, ...importRecord }: ImportRecord,
  receipts: readonly ImportReceipt[],
  receiptId: string,
): ImportProductDraft[] {
  const pending: CalculatedImportItem[] = listPendingItems(importRecord, receipts);
  return pending.map((item, queueIndex) => ({
    ...describeImportedProduct(item),
    stock: item.quantity,
    barcode: item.supplierSku,
    inventoryItemType: "product",
    __importReceiptContext: {
      importId,
      importCode,
      importItemId: item.id,
      receiptId,
      quantity: item.quantity,
      queueIndex,
      queueSize: pending.length,
    },
  }));
}
