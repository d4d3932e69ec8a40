import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import type { ComponentItem, InventoryProduct } from "../../goods/model/productRecord";
import { findVariantByKey } from "../../goods/model/selectableVariants";
import {
  getPrimaryComponentGroupId,
  getRecipeLinesForLine,
  usesComponentStock,
} from "../../goods/stock/componentRecipes";
import { findComponentItem, getComponentItemKey, readComponentStock } from "../../goods/stock/componentStock";
import { getLineProductRef } from "../../goods/stock/lineMatching";
import { isManualCartItem } from "../../goods/stock/manualLines";
import { countUntaken } from "../../goods/stock/missingUnits";
import { getLineStockQuantity } from "../../goods/stock/productWeightPricing";
import { addServedLines } from "../../goods/stock/servedUnits";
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

/** Lists the lines of a record, each with the drinks that its combo is served with. */
export const listLines = ({ items }: Fields): Fields[] => addServedLines(asArray(items).map(toFields)).map(toFields);

/** Describes a line's product by the name in the line, or else by its current name. */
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

/** Returns how many units left the shelf. Units that were ordered but weren't there don't count. */
function countMovedUnits(line: Fields): number {
  return Math.max(0, getLineStockQuantity(line) - countUntaken(line));
}

/** Lists a row for each line with a product, and one for each component that the product is made of. */
export function listLineRows(
  record: Fields,
  products: ProductsById,
  event: MovementEvent,
  describeMore: (line: Fields) => Partial<MovementDetails> = () => ({}),
): InventoryMovementRow[] {
  return listLines(record).flatMap((line, index) => {
    if (isManualCartItem(line) || !getLineProductRef(line)) return [];
    const id = `${event.id}:${index}`;
    const components = listComponents(line, products);
    const sold = { ...describeLine(line, products), quantity: countMovedUnits(line), ...describeMore(line) };
    return [
      ...buildInventoryMovementRow({ ...event, ...sold, id, isMadeOfComponents: components.length > 0 }),
      ...components.flatMap((component) =>
        buildInventoryMovementRow({ ...event, ...component, id: `${id}:${component.componentId}` }),
      ),
    ];
  });
}

/** Lists the components that a dish uses according to its recipe. */
function listComponents(line: Fields, products: ProductsById) {
  const { productId } = describeLine(line, products);
  const product = products.get(productId) ?? { id: productId, name: "" };
  const variant = findVariantByKey(product, toText(line.variantId));
  if (!usesComponentStock(product, line, variant)) return [];
  return getRecipeLinesForLine(product, line, variant).map((requirement) => {
    const groupId = requirement.groupId || getPrimaryComponentGroupId(product, line);
    const place = { productId: groupId, componentId: requirement.componentId };
    return {
      ...place,
      ...nameComponent(products.get(groupId), requirement.componentId),
      sku: "",
      variantName: "",
      quantity: requirement.quantity * getLineStockQuantity(line) - countUntaken(line, place),
    };
  });
}

/** Returns the component's current name, and the id that all of its movements have. */
export function nameComponent(group: InventoryProduct | undefined, componentId: string) {
  const item = group && findComponentItem(group, componentId);
  return {
    productName: firstText(item?.name, componentId),
    componentId: item ? getComponentItemKey(item) : componentId,
  };
}

/** Lists a row for each product or component whose stock the plan has raised. For an exit, the plan has lowered it. */
export function listPlanRows(
  plan: unknown,
  record: Fields,
  products: ProductsById,
  event: MovementEvent,
): InventoryMovementRow[] {
  const planned = asArray(plan).flatMap((entry, index) => {
    const fields = toFields(entry);
    const productId = toText(fields.productId).trim();
    const stock = readPlannedStock(fields);
    if (!productId || stock.stockBefore === null || stock.stockAfter === null) return [];
    const id = `${event.id}:${productId}:${index}`;
    const count = (before: number, after: number) => (event.type === "entry" ? after - before : before - after);
    const components = listPlannedComponents(fields);
    if (components.length > 0) {
      return components.flatMap(({ key, before, after }) => {
        const named = { productId, sku: "", variantName: "", ...nameComponent(products.get(productId), key) };
        return buildInventoryMovementRow({ ...event, ...named, quantity: count(before, after), id: `${id}:${key}` });
      });
    }
    const line = listLines(record).find((each) => getLineProductRef(each) === productId) ?? { productId };
    return buildInventoryMovementRow({
      ...event,
      ...describeLine(line, products),
      // Other tills have sold units meanwhile. If today's stock is known, the balance is better calculated from it.
      ...(!products.has(productId) && stock),
      quantity: count(stock.stockBefore, stock.stockAfter),
      id,
    });
  });
  const isOfDishes = planned.some(({ componentId }) => componentId);
  return isOfDishes ? [...listDishRows(record, products, event), ...planned] : planned;
}

/**
 * Lists the dishes that leave together with their components. A plan can't contain them, since they have no stock of
 * their own.
 */
function listDishRows(record: Fields, products: ProductsById, event: MovementEvent): InventoryMovementRow[] {
  const dishes = listLines(record).map((line) => (listComponents(line, products).length > 0 ? line : {}));
  return listLineRows({ items: dishes }, products, event).filter((row) => row.isMadeOfComponents);
}

function listPlannedComponents({ before, after }: Fields) {
  const read = (patch: unknown) => asArray(toFields(patch).componentItems) as ComponentItem[];
  const stockBefore = new Map(read(before).map((item) => [getComponentItemKey(item), readComponentStock(item)]));
  return read(after).map((item) => {
    const key = getComponentItemKey(item);
    return { key, before: stockBefore.get(key) ?? 0, after: readComponentStock(item) };
  });
}
