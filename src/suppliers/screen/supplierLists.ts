import { createSearchMatcher } from "../../core/rules/search";
import { asArray, toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getOwedAmount, isOpenPayable, type SupplierPayableRecord } from "../payables";
import { getSupplierName, type SupplierRecord } from "../supplierRecord";

/** Finds suppliers by words, each of which can stand in a different field. They are sorted by name. */
export function findSuppliers(suppliers: readonly SupplierRecord[], search: string): SupplierRecord[] {
  const isWanted = createSearchMatcher(search.trim());
  return suppliers
    .filter(({ name, contactName, phone, email, notes }) => isWanted([name, contactName, phone, email, notes]))
    .sort((one, other) => getSupplierName(one).localeCompare(getSupplierName(other), "es"));
}

/** Lists the open debts, the most urgent first. A debt without a due date counts as due since the day it was made. */
export function listOpenPayables(payables: readonly SupplierPayableRecord[]): SupplierPayableRecord[] {
  const getDay = ({ dueDate, createdAt }: SupplierPayableRecord) => toText(dueDate || createdAt);
  return payables.filter(isOpenPayable).sort((one, other) => getDay(one).localeCompare(getDay(other)));
}

/** Adds up the debts to each supplier. */
export function sumDebts(openPayables: readonly SupplierPayableRecord[]): ReadonlyMap<string, number> {
  const debts = new Map<string, number>();
  for (const payable of openPayables) {
    const supplierId = toText(payable.supplierId);
    debts.set(supplierId, (debts.get(supplierId) ?? 0) + getOwedAmount(payable));
  }
  return debts;
}

/** Counts the products of each supplier: those in the supplier's own list, and those that name the supplier. */
export function countGoods(
  suppliers: readonly SupplierRecord[],
  inventory: readonly InventoryProduct[],
): ReadonlyMap<string, number> {
  const goods = new Map(suppliers.map(({ id, productIds }) => [id, new Set(productIds)]));
  for (const { id, primarySupplierId, supplierIds } of inventory) {
    // Older products can hold null in place of missing fields.
    for (const supplierId of [primarySupplierId, ...asArray(supplierIds)]) goods.get(toText(supplierId))?.add(id);
  }
  return new Map([...goods].map(([id, productIds]) => [id, productIds.size]));
}
