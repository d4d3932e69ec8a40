import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getLineProductRef } from "../../goods/stock/lineMatching";
import { isManualCartItem } from "../../goods/stock/manualLines";
import { countUntaken } from "../../goods/stock/missingUnits";
import { getLineStockQuantity } from "../../goods/stock/productWeightPricing";
import {
  buildInventoryMovementRow,
  type InventoryMovementRow,
  type MovementDetails,
  readFirstNumber,
  readPlannedStock,
} from "./movementRow";

export type ProductsById = ReadonlyMap<string, InventoryProduct>;

/** What all rows of one event have in common. */
type MovementEvent = Pick<MovementDetails, "id" | "type" | "source" | "reference" | "responsible" | "time" | "notes">;

export const listLines = ({ items }: Fields): Fields[] => asArray(items).map(toFields);

/** As the line names it, else as the product is called now. */
export function describeLine(line: Fields, products: ProductsById) {
  const productId = getLineProductRef(line);
  const product = products.get(productId);
  const { productName, productNameSnapshot, name, sku, barcodeCode, scannedBarcode, barcode } = line;
  return {
    productId,
    productName: firstText(productName, productNameSnapshot, name, product?.name, "Producto"),
    sku: firstText(sku, barcodeCode, scannedBarcode, barcode, product?.barcode, product?.sku),
    variantName: firstText(line.variantName, toFields(line.variant).name),
  };
}

export function readLineStock(line: Fields) {
  return {
    stockBefore: readFirstNumber(line.stockBefore, line.inventoryStockBefore, line.beforeStock),
    stockAfter: readFirstNumber(line.stockAfter, line.inventoryStockAfter, line.afterStock),
  };
}

/** What was ordered without being there has left no shelf. */
function countMovedUnits(line: Fields): number {
  return Math.max(0, getLineStockQuantity(line) - countUntaken(line));
}

/** One row for each line with a product behind it. */
export function listLineRows(
  record: Fields,
  products: ProductsById,
  event: MovementEvent,
  describeMore: (line: Fields) => Partial<MovementDetails> = () => ({}),
): InventoryMovementRow[] {
  return listLines(record).flatMap((line, index) => {
    if (isManualCartItem(line) || !getLineProductRef(line)) return [];
    const quantity = countMovedUnits(line);
    const id = `${event.id}:${index}`;
    return buildInventoryMovementRow({
      ...event,
      ...describeLine(line, products),
      quantity,
      ...describeMore(line),
      id,
    });
  });
}

/** One row for each product whose stock the plan raised or, of an exit, lowered. */
export function listPlanRows(
  plan: unknown,
  record: Fields,
  products: ProductsById,
  event: MovementEvent,
): InventoryMovementRow[] {
  return asArray(plan).flatMap((entry, index) => {
    const fields = toFields(entry);
    const productId = toText(fields.productId).trim();
    const stock = readPlannedStock(fields);
    if (!productId || stock.stockBefore === null || stock.stockAfter === null) return [];
    const raised = stock.stockAfter - stock.stockBefore;
    const line = listLines(record).find((each) => getLineProductRef(each) === productId) ?? { productId };
    return buildInventoryMovementRow({
      ...event,
      ...describeLine(line, products),
      ...stock,
      quantity: event.type === "entry" ? raised : -raised,
      id: `${event.id}:${productId}:${index}`,
    });
  });
}
