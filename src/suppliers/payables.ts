import { parseNonNegative } from "../core/rules/cloudValues";
import { matchShownAmount } from "../core/rules/money";
import { subtractAmount } from "../core/rules/recordAmounts";
import { toLowerText } from "../core/rules/text";
import type { LocalFirstRecordState } from "../local-first/outboxTypes";

/** What the store owes a supplier for goods that it bought on credit. */
export interface SupplierPayableRecord {
  id: string;
  storeId?: string;
  supplierId?: string;
  supplierNameSnapshot?: string;
  purchaseId?: string;
  amount?: number;
  /** What is still owed. */
  balance?: number;
  /** In older records. */
  remainingBalance?: number;
  /** "open", "partial" or "paid". */
  status?: string;
  /** A day, or empty. */
  dueDate?: string;
  paidAt?: string;
  createdAt?: string;
  updatedAt?: string;
  localFirst?: LocalFirstRecordState;
}

/** Money that the store gave a supplier for a debt. */
export interface SupplierPaymentRecord {
  id: string;
  storeId?: string;
  payableId: string;
  supplierId: string;
  supplierNameSnapshot: string;
  purchaseId: string;
  amount: number;
  notes: string;
  profileId: string;
  profileNameSnapshot: string;
  createdAt: string;
  updatedAt: string;
  localFirst?: LocalFirstRecordState;
}

type OwedAmounts = Pick<SupplierPayableRecord, "balance" | "remainingBalance" | "amount">;

export function getOwedAmount({ balance, remainingBalance, amount }: OwedAmounts): number {
  return parseNonNegative(balance ?? remainingBalance ?? amount);
}

const SETTLED_STATUSES = ["paid", "deleted", "cancelled"];

export function isOpenPayable({ status }: SupplierPayableRecord): boolean {
  return !SETTLED_STATUSES.includes(toLowerText(status).trim());
}

/** Nothing for one that is settled, whatever else it says. */
export function getOpenAmount(payable: SupplierPayableRecord): number {
  return isOpenPayable(payable) ? getOwedAmount(payable) : 0;
}

/** What a payment pays of a debt: never more than is owed. */
export function limitPayment(given: unknown, owed: number): number {
  const amount = parseNonNegative(given);
  return amount > 0 ? Math.min(owed, matchShownAmount(amount, owed)) : 0;
}

/** The debt after a payment. */
export function payDebt<Payable extends SupplierPayableRecord>(payable: Payable, amount: number, now: string): Payable {
  const balance = subtractAmount(getOwedAmount(payable), amount);
  const isPaid = balance === 0;
  return { ...payable, balance, status: isPaid ? "paid" : "partial", paidAt: isPaid ? now : (payable.paidAt ?? "") };
}
