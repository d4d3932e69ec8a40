import { parseNonNegative } from "../core/rules/cloudValues";
import { matchShownAmount } from "../core/rules/money";
import { subtractAmount } from "../core/rules/recordAmounts";
import { toLowerText } from "../core/rules/text";
import type { LocalFirstRecordState } from "../local-first/outboxTypes";

/** A debt to a supplier for goods that were bought on credit. */
export interface SupplierPayableRecord {
  id: string;
  storeId?: string;
  supplierId?: string;
  supplierNameSnapshot?: string;
  purchaseId?: string;
  amount?: number;
  /** The amount that is still owed. */
  balance?: number;
  /** The open amount in older records. */
  remainingBalance?: number;
  /** The state of the debt: "open", "partial" or "paid". It is "cancelled" when the purchase was taken back. */
  status?: string;
  /** The day on which the debt is due, or an empty text. */
  dueDate?: string;
  paidAt?: string;
  createdAt?: string;
  updatedAt?: string;
  localFirst?: LocalFirstRecordState;
}

/** Money that the store paid a supplier for a debt. */
export interface SupplierPaymentRecord {
  id: string;
  storeId?: string;
  payableId: string;
  supplierId: string;
  supplierNameSnapshot: string;
  purchaseId: string;
  amount: number;
  /** True where a credit note has lowered the debt: no money was paid. */
  isCreditNote?: true;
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

/** Returns 0 for a settled debt, even if its record still names an open amount. */
export function getOpenAmount(payable: SupplierPayableRecord): number {
  return isOpenPayable(payable) ? getOwedAmount(payable) : 0;
}

/** Returns true once a part of the debt was paid. What came for nothing is settled without a payment. */
export const hasPayments = (payable: SupplierPayableRecord): boolean =>
  getOwedAmount(payable) < parseNonNegative(payable.amount);

/** Returns the part of a payment that counts, which is never more than the debt. */
export function limitPayment(given: unknown, owed: number): number {
  const amount = parseNonNegative(given);
  return amount > 0 ? Math.min(owed, matchShownAmount(amount, owed)) : 0;
}

/** Returns the debt after a payment. */
export function payDebt<Payable extends SupplierPayableRecord>(payable: Payable, amount: number, now: string): Payable {
  const balance = subtractAmount(getOwedAmount(payable), amount);
  const isPaid = balance === 0;
  return { ...payable, balance, status: isPaid ? "paid" : "partial", paidAt: isPaid ? now : (payable.paidAt ?? "") };
}
