/*
 * Turns one sale into exit rows, and a voided sale into entry rows as well. Goods that came back
 * are read from the rollback plan first; the sale's own lines are the fallback. The time of the
 * sale is worked out once and also handed to the description of the void.
 */
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { asArray, firstText } from "../../core/rules/text";
import { getLineProductRef } from "../../goods/stock/lineMatching";
import { listLineRows, listPlanRows, type ProductsById, readLineStock } from "./movementLines";
import {
  describeVoid,
  findResponsible,
  type InventoryMovementRow,
  readMovementTime,
  readPlannedStock,
} from "./movementRow";
import type { SaleTellers } from "./orderMovements";

/** Lists the goods that were sold, and those that came back when the sale was voided. */
export function collectSaleMovementRows(
  sale: Fields,
  products: ProductsById,
  { silentSaleIds }: Pick<SaleTellers, "silentSaleIds">,
): InventoryMovementRow[] {
  // Sales in this set give no rows at all, not even for their cancellation.
  if (silentSaleIds.has(firstText(sale.id))) return [];
  const { operationalDate, date, createdAt, updatedAt, id, orderNumber } = sale;
  const time = readMovementTime(operationalDate, date, createdAt, updatedAt);
  const sold = {
    ...({ id: `sale:${firstText(id, orderNumber)}`, type: "exit", source: "Venta", time, notes: "" } as const),
    reference: firstText(orderNumber, id, "Venta"),
    responsible: findResponsible(sale),
  };
  const exits = listLineRows(sale, products, sold, (line) => ({
    ...readLineStock(line),
    notes: firstText(line.notes, line.note),
  }));
  return isVoid(sale) ? [...exits, ...listReturnedRows(sale, products, time)] : exits;
}

function listReturnedRows(sale: Fields, products: ProductsById, soldAt: number | undefined): InventoryMovementRow[] {
  const { id, orderNumber, inventoryRollbackPlan, madeToOrderStockReturn } = sale;
  // The key prefers the id and the reference prefers the order number: one keeps rows apart, the
  // other is read by people.
  const key = firstText(id, orderNumber);
  const returned = {
    ...({
      type: "entry",
      source: "Anulacion de venta",
      reference: firstText(orderNumber, id, "Venta anulada"),
    } as const),
    ...describeVoid(sale, soldAt),
  };
  const planned = listPlanRows(inventoryRollbackPlan, sale, products, {
    ...returned,
    id: `sale-cancellation-plan:${key}`,
  });
  // Only an explicit false stops the fallback. If the field is missing, the goods count as
  // returned and the sale's lines are listed.
  if (planned.length > 0 || toFields(madeToOrderStockReturn).returnedToStock === false) return planned;
  // The plan gave no rows, but its entries may still hold stock figures. Each line takes the first
  // entry of its product, or an empty one if there is none.
  const plan = asArray(inventoryRollbackPlan).map(toFields);
  return listLineRows(sale, products, { ...returned, id: `sale-cancellation:${key}` }, (line) =>
    readPlannedStock(plan.find(({ productId }) => firstText(productId) === getLineProductRef(line)) ?? {}),
  );
}
