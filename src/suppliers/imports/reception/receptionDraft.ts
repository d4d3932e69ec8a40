import { toText } from "../../../core/rules/text";
import type { ImportInventoryTransfer, ImportItem, ImportReceipt } from "../importRecord";
import type { ImportReceiptInput } from "../receiptStore";
import { isApplied } from "./entryPlan";

const NOT_AGAIN = { receivedQuantity: 0, action: "ignore_now" };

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
      receivedQuantity: quantity,
      damagedQuantity: "",
      missingQuantity: "",
      action: "receive_later",
      linkedInventoryProductId,
      notes: "",
      ...(imported.has(id) && NOT_AGAIN),
    })),
  };
}

/** Goods that have entered the inventory since somebody counted them don't enter it once more. */
export function leaveOutImported(receipt: ImportReceiptInput, itemIds: readonly string[]): ImportReceiptInput {
  if (isApplied(receipt) || !receipt.items?.some(({ itemId }) => itemIds.includes(toText(itemId)))) return receipt;
  const items = receipt.items.map((line) => (itemIds.includes(toText(line.itemId)) ? { ...line, ...NOT_AGAIN } : line));
  return { ...receipt, items };
}

/** A receipt that is taken up again, perhaps after another device has entered some of it. */
export function resumeReceipt(receipt: ImportReceipt, transfer: ImportInventoryTransfer | null): ImportReceiptInput {
  return transfer && transfer.updatedAt > receipt.updatedAt
    ? leaveOutImported(receipt, transfer.importedItemIds)
    : receipt;
}
