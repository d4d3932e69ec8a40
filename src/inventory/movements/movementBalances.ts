import type { InventoryProduct } from "../../goods/model/productRecord";
import { findComponentItem, readComponentStock } from "../../goods/stock/componentStock";
import { isStockedByComponents } from "../../goods/stock/stockLots";
import { type InventoryMovementRow, readFirstNumber } from "./movementRow";

/** Sums of weights have tiny errors from binary fractions. */
const TOLERANCE = 0.0001;

/**
 * Adds the stock before and after each movement. It comes from the movement's record, or is calculated backwards from
 * today's stock. The rows must belong to one product, or to one component of a group, with the oldest first.
 */
export function reconstructProductStock(
  rows: readonly InventoryMovementRow[],
  product: InventoryProduct | undefined,
  booksClosedAt = "",
): InventoryMovementRow[] {
  let known = readStock(product, rows[0]);
  return rows
    .toReversed()
    .map((row) => {
      const stock = completeStock(row) ?? inferStock(row, row.dateIso > booksClosedAt ? known : null);
      known = stock?.stockBefore ?? null;
      return { ...row, ...(stock ?? { stockBefore: null, stockAfter: null }) };
    })
    .reverse();
}

function readStock(product: InventoryProduct | undefined, row: InventoryMovementRow | undefined): number | null {
  // A product that is made of components has no stock of its own.
  if (!product || row?.isMadeOfComponents) return null;
  if (!row?.componentId) return isStockedByComponents(product) ? null : readFirstNumber(product.stock);
  const component = findComponentItem(product, row.componentId);
  return component ? readComponentStock(component) : null;
}

interface RowStock {
  stockBefore: number;
  stockAfter: number;
}

function completeStock({ stockBefore, stockAfter, signedQuantity }: InventoryMovementRow): RowStock | undefined {
  if (stockBefore === null && stockAfter === null) return undefined;
  return {
    stockBefore: stockBefore ?? Number(stockAfter) - signedQuantity,
    stockAfter: stockAfter ?? Number(stockBefore) + signedQuantity,
  };
}

/** Negative stock means that a movement is missing, and then no older stock can be calculated. */
function inferStock({ signedQuantity }: InventoryMovementRow, stockAfter: number | null): RowStock | undefined {
  if (stockAfter === null) return undefined;
  const stockBefore = stockAfter - signedQuantity;
  return Math.min(stockBefore, stockAfter) < -TOLERANCE ? undefined : { stockBefore, stockAfter };
}

export function summarizeInventoryMovements(rows: readonly InventoryMovementRow[]) {
  const totals = { entries: 0, exits: 0, net: 0, movementCount: rows.length, productIds: new Set<string>() };
  for (const { type, quantity, signedQuantity, productId, productName } of rows) {
    if (type === "entry") totals.entries += quantity;
    else totals.exits += quantity;
    totals.net += signedQuantity;
    totals.productIds.add(productId || productName);
  }
  return totals;
}
