import { toText } from "../core/rules/text";
import type { InventoryProduct } from "../goods/model/productRecord";
import { findPurchaseChoice, getPurchasePlaceKey } from "./purchaseChoices";
import { normalizeSupplierPurchaseLine, type SupplierPurchaseLine, type SupplierPurchaseLineInput } from "./purchases";

/** A fault in the form of a purchase. */
export interface SupplierPurchaseLineError {
  /** The position of the row, from 0. It is -1 when the fault concerns the whole list. */
  index: number;
  field: "items" | "productId" | "quantity" | "unitCost";
  code:
    | "items_required"
    | "items_limit"
    | "product_required"
    | "product_unavailable"
    | "duplicate_product"
    | "quantity_invalid"
    | "unit_cost_invalid";
  message: string;
}

interface CheckedPurchaseLines {
  valid: boolean;
  /** The checked lines. Empty while the form has a fault. */
  items: SupplierPurchaseLine[];
  /** One line for each row, for the sums that are shown while somebody types. */
  previewItems: SupplierPurchaseLine[];
  errors: SupplierPurchaseLineError[];
}

export const MOST_PURCHASE_LINES = 80;

export function validateSupplierPurchaseLines(
  rows: readonly SupplierPurchaseLineInput[] = [],
  inventory: readonly InventoryProduct[] = [],
): CheckedPurchaseLines {
  const errors: SupplierPurchaseLineError[] = [];
  const refuseList = (code: SupplierPurchaseLineError["code"], message: string) =>
    errors.push({ index: -1, field: "items", code, message });
  if (rows.length === 0) refuseList("items_required", "Agrega al menos un insumo a la compra.");
  if (rows.length > MOST_PURCHASE_LINES)
    refuseList("items_limit", `Cada compra admite hasta ${MOST_PURCHASE_LINES} insumos.`);
  const firstRows = new Map<string, number>();
  rows.forEach((row, index) => {
    const place = { ...row, productId: toText(row.productId).trim() };
    const key = getPurchasePlaceKey(place);
    const isAvailable = findPurchaseChoice(inventory, place) !== undefined;
    errors.push(...checkProduct(place.productId, isAvailable, index, firstRows.get(key)), ...checkAmounts(row, index));
    if (isAvailable && !firstRows.has(key)) firstRows.set(key, index);
  });
  const previewItems = rows.map((row) => normalizeSupplierPurchaseLine(row, inventory));
  const valid = errors.length === 0;
  return { valid, items: valid ? previewItems : [], previewItems, errors };
}

function checkProduct(
  productId: string,
  isAvailable: boolean,
  index: number,
  firstRow: number | undefined,
): SupplierPurchaseLineError[] {
  const row = index + 1;
  const refuse = (code: SupplierPurchaseLineError["code"], message: string) => [
    { index, field: "productId", code, message } as const,
  ];
  if (!productId) return refuse("product_required", `Selecciona el insumo de la fila ${row}.`);
  if (!isAvailable) return refuse("product_unavailable", `El insumo de la fila ${row} ya no está disponible.`);
  if (firstRow === undefined) return [];
  const place = `El insumo de la fila ${row} ya está en la fila ${firstRow + 1}.`;
  return refuse("duplicate_product", `${place} Ajusta la cantidad en una sola fila.`);
}

function checkAmounts({ quantity, unitCost }: SupplierPurchaseLineInput, index: number): SupplierPurchaseLineError[] {
  const errors: SupplierPurchaseLineError[] = [];
  const row = index + 1;
  if (!(readTyped(quantity) > 0)) {
    const message = `Escribe una cantidad mayor que cero en la fila ${row}.`;
    errors.push({ index, field: "quantity", code: "quantity_invalid", message });
  }
  if (!(readTyped(unitCost) >= 0)) {
    const message = `Escribe un costo unitario válido en la fila ${row}.`;
    errors.push({ index, field: "unitCost", code: "unit_cost_invalid", message });
  }
  return errors;
}

/** Returns NaN when the field is empty or doesn't contain a number. */
function readTyped(value: unknown): number {
  const text = toText(value).trim();
  const amount = text ? Number(text) : Number.NaN;
  return Number.isFinite(amount) ? amount : Number.NaN;
}
