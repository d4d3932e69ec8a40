import type { ImportInventoryTransfer, ImportItem } from "../importRecord";
import type { ImportReceiptInput } from "../receiptStore";

/** All of it has come in, until somebody says otherwise. What is in the inventory already doesn't come in again. */
export function buildReceptionDraft(
  items: readonly ImportItem[],
  transfer: Partial<ImportInventoryTransfer> | null = null,
): ImportReceiptInput {
  const imported = new Set(transfer?.importedItemIds);
  return {
    notes: "",
    items: items.map(({ id, name, quantity, linkedInventoryProductId }) => ({
      itemId: id,
      name,
      expectedQuantity: quantity,
      receivedQuantity: imported.has(id) ? 0 : quantity,
      damagedQuantity: "",
      missingQuantity: "",
      action: imported.has(id) ? "ignore_now" : "receive_later",
      linkedInventoryProductId,
      notes: "",
    })),
  };
}
