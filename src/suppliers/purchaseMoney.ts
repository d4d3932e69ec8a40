import { generateShortId } from "../core/rules/codes";
import type { FinanceRecord } from "../finance/records/financeRecord";
import type { SupplierPayableRecord, SupplierPaymentRecord } from "./payables";
import type { SupplierPurchaseRecord } from "./purchases";

/** Under whose name money leaves the store. */
export type SupplierPayer = Pick<SupplierPaymentRecord, "profileId" | "profileNameSnapshot">;

/** A purchase that is paid at once lowers the profit by what it cost. */
export function buildPurchaseExpense(purchase: SupplierPurchaseRecord, payer: SupplierPayer, now: string) {
  const { id, storeId, supplierId, supplierNameSnapshot, total = 0 } = purchase;
  return {
    ...buildExpense(`Compra proveedor: ${supplierNameSnapshot}`, payer, now),
    storeId,
    category: "supplier_purchase",
    amount: total,
    supplierId,
    supplierPurchaseId: id,
  } satisfies FinanceRecord;
}

/** One on credit does so when it is paid. */
export function buildPaymentExpense(payment: SupplierPaymentRecord, now: string) {
  const { id, storeId, supplierId, supplierNameSnapshot, payableId, amount } = payment;
  return {
    ...buildExpense(`Pago proveedor: ${supplierNameSnapshot || "Proveedor"}`, payment, now),
    storeId,
    category: "supplier_payable_payment",
    amount,
    supplierId,
    supplierPayableId: payableId,
    supplierPaymentId: id,
  } satisfies FinanceRecord;
}

/** The finances' history tells a movement by its note and the profile's name. */
function buildExpense(description: string, { profileId, profileNameSnapshot }: SupplierPayer, now: string) {
  return {
    id: generateShortId(),
    type: "expense",
    description,
    note: description,
    profileId,
    profileNameSnapshot,
    profileName: profileNameSnapshot,
    date: now,
    createdAt: now,
    updatedAt: now,
  };
}

/** What a purchase on credit leaves open: nothing, where the goods cost nothing. */
export function openPayable(purchase: SupplierPurchaseRecord, now: string) {
  const { id, storeId, supplierId, supplierNameSnapshot, total = 0, dueDate } = purchase;
  const state = total > 0 ? { status: "open", paidAt: "" } : { status: "paid", paidAt: now };
  return {
    id: generateShortId(),
    storeId,
    supplierId,
    supplierNameSnapshot,
    purchaseId: id,
    amount: total,
    balance: total,
    ...state,
    dueDate,
    createdAt: now,
    updatedAt: now,
  } satisfies SupplierPayableRecord;
}
