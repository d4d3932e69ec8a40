import { toFields } from "../../../core/rules/cloudValues";
import { roundTo } from "../../../core/rules/rounding";
import { firstText, toText } from "../../../core/rules/text";
import { parseImportQuantity } from "../importNumbers";
import type { ImportInventoryAction, ImportItem, ImportReceiptLine, Typed } from "../importRecord";
import { createImportId } from "../importRows";
import type { ImportReceiptInput } from "../receiptStore";

export const IMPORT_INVENTORY_ACTIONS: readonly { value: ImportInventoryAction; label: string }[] = [
  { value: "receive_later", label: "Recibir en inventario luego" },
  { value: "link_existing", label: "Vincular a producto existente" },
  { value: "create_product", label: "Crear producto nuevo" },
  { value: "ignore_now", label: "Ignorar por ahora" },
];

export interface CountedReceiptLine extends ImportReceiptLine {
  /** The sound ones of those that came in. */
  stockToEnter: number;
}

const readUnits = (value: unknown) => roundTo(parseImportQuantity(value), 3);

/** A line as somebody has typed it, with what it leaves to the product of the import. */
export function normalizeReceiptLine(line: Typed<ImportReceiptLine>, item?: ImportItem): CountedReceiptLine {
  const expectedQuantity = readUnits(line.expectedQuantity ?? item?.quantity);
  const receivedQuantity = readUnits(line.receivedQuantity);
  const damagedQuantity = readUnits(line.damagedQuantity);
  const isMissingTyped = toText(line.missingQuantity).trim() !== "";
  return {
    itemId: firstText(line.itemId, item?.id),
    name: firstText(line.name, item?.name),
    ...{ expectedQuantity, receivedQuantity, damagedQuantity },
    missingQuantity: readUnits(isMissingTyped ? line.missingQuantity : expectedQuantity - receivedQuantity),
    action: IMPORT_INVENTORY_ACTIONS.find(({ value }) => value === line.action)?.value ?? "receive_later",
    linkedInventoryProductId: firstText(line.linkedInventoryProductId, item?.linkedInventoryProductId),
    linkedVariantId: firstText(line.linkedVariantId),
    linkedComponentId: firstText(line.linkedComponentId),
    notes: firstText(line.notes),
    stockToEnter: readUnits(receivedQuantity - damagedQuantity),
  };
}

/** Whether it brings units into the inventory. */
export function isEntering(line: Typed<ImportReceiptLine>, item?: ImportItem): boolean {
  const { action, stockToEnter } = normalizeReceiptLine(line, item);
  return stockToEnter > 0 && (action === "link_existing" || action === "create_product");
}

/** Goods that were taken out of the inventory come in again as others: the cloud knows the first ones, and adds them once. */
export function startReceipt(receipt: ImportReceiptInput): ImportReceiptInput {
  const { inventoryApplication } = receipt;
  if (toFields(inventoryApplication).status !== "reversed") return receipt;
  const { items, notes } = receipt;
  return { items, notes, id: createImportId("import-receipt") };
}
