import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { ImportReceiptContext } from "../../../inventory/editor/productForm";
import { listEnteredUnits } from "../importedStock";
import type {
  CalculatedImportItem,
  ImportItem,
  ImportReceipt,
  ImportReceiptLine,
  ImportRecord,
  ImportStatus,
} from "../importRecord";
import { listIds, normalizeImportTransfer } from "../normalizeImport";
import { describeImportedProduct, isApplied } from "./entryPlan";

/** The goods are here. */
export const INVENTORY_ENTRY_STATUSES: readonly ImportStatus[] = [
  "partially_received",
  "received",
  "liquidated",
  "closed",
];

/** The products of an import that are in the inventory, whichever device has entered them. */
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
 * The device's copy of an import can be older than its products, which tell what other devices have entered: those goods don't
 * come in again.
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

/** Those that aren't yet. */
export function listPendingItems<Item extends ImportItem>(
  { items, inventoryTransfer = null }: ArrivedImport<Item>,
  receipts: readonly ImportReceipt[],
): Item[] {
  const imported = new Set(collectImportedItemIds({ inventoryTransfer }, receipts));
  return items.filter(({ id, quantity }) => id && quantity > 0 && !imported.has(id));
}

/** All that was ordered has arrived. */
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

/** A product for the inventory's own form, as far as the import knows it. */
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
