import type { InventoryProduct } from "../../src/goods/model/productRecord";
import type { InventoryDelta } from "../../src/goods/stock/inventoryDeltas";
import { leaveOutCountedUnits, noteStockChanges } from "../../src/inventory/counts/stockChanges";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import { isCountable, readNumber, readRecords, readText } from "../plainData";
import { getSelectableVariants, isComponentGroup, roundQuantity, sellsWithoutStock } from "./products";
import { settleStockLots } from "./stockLots";

interface PartKind {
  /** The lists that lead to the part. Each comes with the field of the difference that has the entry's id. */
  path: [list: string, idMember: string][];
  /** The fields that may hold the quantity, today's name first. */
  quantity: [string, ...string[]];
}

const VARIANTS: [string, string] = ["variants", "variantId"];
const CODES: [string, string] = ["barcodes", "code"];

const PART_KINDS = new Map<string, PartKind>([
  ["variantDeltas", { path: [VARIANTS], quantity: ["stock"] }],
  ["barcodeDeltas", { path: [CODES], quantity: ["quantity", "stock"] }],
  ["variantBarcodeDeltas", { path: [VARIANTS, CODES], quantity: ["quantity", "stock"] }],
  ["componentItemDeltas", { path: [["componentItems", "componentId"]], quantity: ["stock", "quantity", "remaining"] }],
]);

/** The fields that can identify an entry of a list. The first one that has a value counts. */
const ID_FIELDS: Record<string, string[]> = {
  variants: ["id", "name"],
  barcodes: ["code", "value", "barcode"],
  componentItems: ["id", "componentId", "name"],
};

const STOCK_FIELDS = ["stock", "variants", "barcodes", "componentItems", "stockLots"];
/** The fields that the lot sets which is being sold. */
const PRICE_FIELDS = ["cost", "price", "stockPriceLotActiveId"];

/**
 * Returns the fields of a product that a delta changes, with their new values. A delta holds what one operation takes
 * from the product or gives back to it, always as differences, so that two devices that sell at once both take their
 * own units. What can't be applied in full is refused, since units that were silently left out are never found again.
 */
export function applyStockDelta(
  product: PlainRecord,
  delta: PlainRecord,
  now: string,
  /** When the stock moved. A till without a network reports it later. */
  happenedAt = now,
  /** When the cloud heard of the goods that come back. */
  recordedAt = "",
): PlainRecord {
  const known = product as unknown as InventoryProduct;
  const { change, counted } = leaveOutCountedUnits(known, delta as Partial<InventoryDelta>, happenedAt, recordedAt);
  const changed = structuredClone(product);
  // Lots follow the stock, the oldest first. A till that moved units between them would choose the product's price.
  const { productId: _id, stockDelta = 0, stockLotDeltas: _lots, ...partDeltas }: PlainRecord = change;
  for (const [kind, differences] of Object.entries(partDeltas)) {
    if (!Array.isArray(differences)) throw unknownChange(kind);
    for (const difference of differences) changePart(changed, kind, difference);
  }
  changeTotal(changed, readDifference(stockDelta), partDeltas);
  settleStockLots(changed, now);
  const fields = [...STOCK_FIELDS, ...PRICE_FIELDS];
  const noted = noteStockChanges(known, { ...(changed as unknown as InventoryProduct), ...counted }, happenedAt);
  return { ...Object.fromEntries(fields.map((name) => [name, changed[name]])), ...counted, ...noted, updatedAt: now };
}

function changePart(product: PlainRecord, kindName: string, difference: unknown): void {
  const kind = PART_KINDS.get(kindName);
  if (!kind || !isRecord(difference)) throw unknownChange(kindName);
  const delta = readDifference(difference.delta);
  let part: PlainRecord | undefined = product;
  for (const [list, idMember] of kind.path) {
    const id = readText(difference, idMember);
    part = part && readRecords(part, list).find((entry) => id && entryId(list, entry) === id);
  }
  if (!part) throw changedProduct(product);
  changeQuantity(product, part, kind.quantity, delta);
}

/** Updates the stock as a whole. For a product with variants, or a group of components, it is the sum of theirs. */
function changeTotal(product: PlainRecord, delta: number, partDeltas: PlainRecord): void {
  const [parts, kind] = isComponentGroup(product)
    ? [readRecords(product, "componentItems"), "componentItemDeltas"]
    : [getSelectableVariants(product), "variantDeltas"];
  if (parts.length === 0) {
    changeQuantity(product, product, ["stock"], delta);
    return;
  }
  // A device that didn't know the variants or components can't say which one it sold.
  if (delta !== 0 && readRecords(partDeltas, kind).length === 0) throw changedProduct(product);
  const quantities = parts.map((part) => readNumber(part, "stock", "quantity", "remaining"));
  product.stock = roundQuantity(quantities.reduce((sum, quantity) => sum + quantity, 0));
}

function changeQuantity(product: PlainRecord, part: PlainRecord, fields: [string, ...string[]], delta: number): void {
  const available = Math.max(0, readNumber(part, ...fields));
  const left = roundQuantity(available + delta);
  if (left < 0 && !sellsWithoutStock(product)) throw shortage(product, part, available, -delta);
  part[fields[0]] = Math.max(0, left);
}

function readDifference(value: unknown): number {
  if (typeof value !== "number" || !isCountable(value)) throw unknownChange("delta");
  return value;
}

function entryId(list: string, entry: PlainRecord): string {
  const names = ID_FIELDS[list]?.map((name) => readText(entry, name));
  return names?.find((name) => name !== "") ?? "";
}

function shortage(product: PlainRecord, part: PlainRecord, available: number, requested: number): ServiceError {
  const partName = part === product ? "" : readText(part, "name") || entryId("barcodes", part);
  const name = partName ? `${nameOf(product)} (${partName})` : nameOf(product);
  const message = `Stock insuficiente de ${name}: hay ${format(available)} y se piden ${format(requested)}.`;
  const reason = "stock-insufficient";
  return new ServiceError("FAILED_PRECONDITION", message, {
    reason,
    productId: product.id,
    name,
    requested,
    available,
  });
}

function changedProduct(product: PlainRecord): ServiceError {
  const message = `${nameOf(product)} cambió en otro dispositivo. Actualiza el inventario y vuelve a intentarlo.`;
  const reason = "product-changed";
  return new ServiceError("FAILED_PRECONDITION", message, { reason, productId: product.id, name: nameOf(product) });
}

function unknownChange(kind: string): ServiceError {
  return new ServiceError("INVALID_ARGUMENT", `El inventario no admite este cambio: ${kind}.`, { kind });
}

function nameOf(product: PlainRecord): string {
  return readText(product, "name") || "Producto";
}

function format(quantity: number): string {
  return quantity.toLocaleString("es-CO", { maximumFractionDigits: 6 });
}
