import { generateShortId } from "../core/rules/codes";
import type { FinanceRecord } from "../finance/records/financeRecord";
import type { SupplierPayableRecord, SupplierPaymentRecord } from "./payables";
import type { SupplierPurchaseRecord } from "./purchases";

/** Under whose name money leaves the store. */
export type SupplierPayer = Pick<SupplierPaymentRecord, "profileId" | "profileNameSnapshot">;

/** A purchase that is paid at once lowers the profit by what it cost. */
export function buildPurchaseExpense(purchase: SupplierPurchaseRecord, payer: SupplierPayer, now: string) {
  const { id, storeId, supplierId, supplierNameSnapshot, total } = purchase;
  return {
    ...{ id: generateShortId(), storeId, type: "expense", category: "supplier_purchase", amount: total },
    description: `Compra proveedor: ${supplierNameSnapshot}`,
    ...{ supplierId, supplierPurchaseId: id, ...payer },
    ...{ date: now, createdAt: now, updatedAt: now },
  } satisfies FinanceRecord;
}

/** One on credit does so when it is paid. */
export function buildPaymentExpense(payment: SupplierPaymentRecord, now: string) {
  const { id, storeId, supplierId, supplierNameSnapshot, payableId, amount, profileId, profileNameSnapshot } = payment;
  return {
    ...{ id: generateShortId(), storeId, type: "expense", category: "supplier_payable_payment", amount },
    description: `Pago proveedor: ${supplierNameSnapshot || "Proveedor"}`,
    ...{ supplierId, supplierPayableId: payableId, supplierPaymentId: id, profileId, profileNameSnapshot },
    ...{ date: now, createdAt: now, updatedAt: now },
  } satisfies FinanceRecord;
}

export function openPayable(purchase: SupplierPurchaseRecord, now: string) {
  const { id, storeId, supplierId, supplierNameSnapshot, total, dueDate } = purchase;
  return {
    ...{ id: generateShortId(), storeId, supplierId, supplierNameSnapshot, purchaseId: id },
    ...{ amount: total, balance: total, status: "open", dueDate, paidAt: "", createdAt: now, updatedAt: now },
  } satisfies SupplierPayableRecord;
}
