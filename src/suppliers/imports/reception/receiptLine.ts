import { toFields } from "../../../core/rules/cloudValues";
import { roundTo } from "../../../core/rules/rounding";
import { asArray, firstText, toText } from "../../../core/rules/text";
import { parseImportQuantity } from "../importNumbers";
import type { AppliedImportEntry, ImportInventoryAction, ImportItem, ImportReceiptLine, Typed } from "../importRecord";
import { createImportId } from "../importStore";
import type { ImportReceiptInput } from "../receiptStore";

export const IMPORT_INVENTORY_ACTIONS: readonly { value: ImportInventoryAction; label: string }[] = [
  { value: "receive_later", label: "Recibir en inventario luego" },
  { value: "link_existing", label: "Vincular a producto existente" },
  { value: "create_product", label: "Crear producto nuevo" },
  { value: "ignore_now", label: "Ignorar por ahora" },
];

/** For whoever may not edit the inventory: the cloud takes no new products from them. */
export const CREATION_REFUSED =
  'Crear productos requiere el permiso "Editar inventario". Pídeselo a un administrador, o vincula productos existentes.';

export interface CountedReceiptLine extends ImportReceiptLine {
  /** The received units that aren't damaged. */
  stockToEnter: number;
}

const readUnits = (value: unknown) => roundTo(parseImportQuantity(value), 3);

/** Reads a line as somebody typed it. Fields left empty are taken from the item of the import. */
export function normalizeReceiptLine(line: Typed<ImportReceiptLine>, item?: ImportItem): CountedReceiptLine {
  const isTyped = (value: unknown) => toText(value).trim() !== "";
  const expectedQuantity = readUnits(isTyped(line.expectedQuantity) ? line.expectedQuantity : item?.quantity);
  const receivedQuantity = readUnits(line.receivedQuantity);
  const damagedQuantity = readUnits(line.damagedQuantity);
  return {
    itemId: firstText(line.itemId, item?.id),
    name: firstText(line.name, item?.name),
    expectedQuantity,
    receivedQuantity,
    damagedQuantity,
    missingQuantity: readUnits(
      isTyped(line.missingQuantity) ? line.missingQuantity : expectedQuantity - receivedQuantity,
    ),
    action: IMPORT_INVENTORY_ACTIONS.find(({ value }) => value === line.action)?.value ?? "receive_later",
    linkedInventoryProductId: firstText(line.linkedInventoryProductId, item?.linkedInventoryProductId),
    linkedVariantId: firstText(line.linkedVariantId),
    linkedComponentId: firstText(line.linkedComponentId),
    notes: firstText(line.notes),
    stockToEnter: readUnits(receivedQuantity - damagedQuantity),
  };
}

/** Returns true when the line brings units into the inventory. */
export function isEntering(line: Typed<ImportReceiptLine>): boolean {
  const { action, stockToEnter } = normalizeReceiptLine(line);
  return stockToEnter > 0 && (action === "link_existing" || action === "create_product");
}

/**
 * Returns the receipt to enter. One whose goods were taken out of the inventory gets a new id, because the cloud adds
 * the units of one receipt only once. So does one whose products were to be completed by hand and were skipped.
 */
export function startReceipt(receipt: ImportReceiptInput): ImportReceiptInput {
  const { notes, inventoryConfiguration } = receipt;
  const { status, entries } = toFields(receipt.inventoryApplication);
  if (status === "applied" || !(status === "reversed" || inventoryConfiguration)) return receipt;
  // Products that were created with the first entry still exist, so their units go there.
  const products = new Map(
    asArray(entries as AppliedImportEntry[]).map((entry) => [entry.itemId, entry.inventoryProductId]),
  );
  const items = receipt.items?.map((line) => {
    const productId = line.action === "create_product" ? products.get(toText(line.itemId)) : "";
    return productId ? { ...line, linkedInventoryProductId: productId } : line;
  });
  return { items, notes, id: createImportId("import-receipt") };
}

/**
 * Changes a line. The missing units are computed again from the other amounts unless somebody typed them. Choosing to
 * create a new product removes the product that was chosen before.
 */
export function changeReceiptLine(
  line: Typed<ImportReceiptLine>,
  change: Typed<ImportReceiptLine>,
): Typed<ImportReceiptLine> {
  const { expectedQuantity, receivedQuantity, missingQuantity } = normalizeReceiptLine(line);
  const isCounted = "expectedQuantity" in change || "receivedQuantity" in change;
  const follows = missingQuantity === readUnits(expectedQuantity - receivedQuantity);
  return {
    ...line,
    ...(isCounted && follows && { missingQuantity: "" }),
    ...(change.action === "create_product" && NO_PRODUCT),
    ...change,
  };
}

const NO_PRODUCT = { linkedInventoryProductId: "", linkedVariantId: "", linkedComponentId: "" };
