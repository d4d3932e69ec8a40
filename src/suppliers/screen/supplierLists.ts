import { createSearchMatcher } from "../../core/rules/search";
import { asArray, toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getOwedAmount, isOpenPayable, type SupplierPayableRecord } from "../payables";
import { getSupplierName, type SupplierRecord } from "../supplierRecord";

/** Each word can stand in another of their texts. In the order of their names. */
export function findSuppliers(suppliers: readonly SupplierRecord[], search: string): SupplierRecord[] {
  const isWanted = createSearchMatcher(search.trim());
  return suppliers
    .filter(({ name, contactName, phone, email, notes }) => isWanted([name, contactName, phone, email, notes]))
    .sort((one, other) => getSupplierName(one).localeCompare(getSupplierName(other), "es"));
}

/** What the store still owes, the most urgent first. Where nothing says when it is due, it is since it was made. */
export function listOpenPayables(payables: readonly SupplierPayableRecord[]): SupplierPayableRecord[] {
  const getDay = ({ dueDate, createdAt }: SupplierPayableRecord) => toText(dueDate || createdAt);
  return payables.filter(isOpenPayable).sort((one, other) => getDay(one).localeCompare(getDay(other)));
}

/** How much each supplier gets. */
export function sumDebts(openPayables: readonly SupplierPayableRecord[]): ReadonlyMap<string, number> {
  const debts = new Map<string, number>();
  for (const payable of openPayables) {
    const supplierId = toText(payable.supplierId);
    debts.set(supplierId, (debts.get(supplierId) ?? 0) + getOwedAmount(payable));
  }
  return debts;
}

/** How many products each supplier brings: those of its own list, and those that name it. */
export function countGoods(
  suppliers: readonly SupplierRecord[],
  inventory: readonly InventoryProduct[],
): ReadonlyMap<string, number> {
  const goods = new Map(suppliers.map(({ id, productIds }) => [id, new Set(productIds)]));
  for (const { id, primarySupplierId, supplierIds } of inventory) {
    // Older products hold null for what they lack.
    for (const supplierId of [primarySupplierId, ...asArray(supplierIds)]) goods.get(toText(supplierId))?.add(id);
  }
  return new Map([...goods].map(([id, productIds]) => [id, productIds.size]));
}
