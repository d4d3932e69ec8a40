import { wasEnteredBy } from "../../core/rules/closedBooks";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { type SplitPaymentMethod, splitPaymentMethods } from "../../core/rules/methodNames";
import { CARD_ACCOUNT_ID, CASH_ACCOUNT_ID, type CreditPayment } from "../../core/rules/orderState";
import { subtractAmount, toAmount } from "../../core/rules/recordAmounts";
import { countParts } from "../../core/rules/rounding";
import { asArray, firstText, toLowerText, toText } from "../../core/rules/text";

/** A payment towards a credit, made at the counter or before the first instalment. */
export interface LayawayPayment {
  /** Made once for each payment, and identifies it on every device. */
  clientMutationId: string;
  amount: number;
  date: string;
  type?: "installment" | "capital" | "full";
  note?: string;
  installmentsCovered?: { full: number; partial: number } | null;
  receivedBy?: string;
  /** As sales name it; missing in older payments, which were in cash. */
  paymentMethod?: SplitPaymentMethod;
  /** The account that a transfer went to. */
  financeWalletId?: string;
  financeWalletName?: string;
  /** The turn at the till that received it; missing when none was open. */
  shiftId?: string;
  /** When a payment that was taken without a network reached the cloud. */
  syncedAt?: string;
}

/** How a payment was made, and the account that it went to. */
export type PaymentManner = Pick<LayawayPayment, "paymentMethod" | "financeWalletId" | "financeWalletName">;

/** The account that the till uses for transfers. */
export interface TransferAccount {
  id: string;
  name: string;
}

export function describePaymentManner(
  paymentMethod: SplitPaymentMethod,
  { id: financeWalletId, name: financeWalletName }: TransferAccount,
): PaymentManner {
  return { paymentMethod, ...(paymentMethod === "Transferencia" && { financeWalletId, financeWalletName }) };
}

/** A payment that was taken back. Where its turn had been counted by then, a later one gave the money back. */
export interface ReturnedPayment extends LayawayPayment {
  returnedAt: string;
}

/** The fields that these rules read of a credit, which any device and version may have written. */
interface LayawayState {
  id?: string;
  total?: unknown;
  paidAmount?: unknown;
  remainingBalance?: unknown;
  payments?: unknown;
  returnedPayments?: unknown;
}

interface InstallmentTerms {
  installments?: unknown;
  installmentValue?: unknown;
}

/** The fields that change with every payment. */
export interface LayawayBalance {
  payments: unknown[];
  /** `ReturnedPayment`s of the till's turns; missing while nothing was taken back. */
  returnedPayments?: unknown[];
  paidAmount: number;
  remainingBalance: number;
  status: "paid" | "con_saldo";
  paymentStatus: "paid" | "partial" | "pending";
  paidAt: string;
  settledByOrderEdit: false;
  updatedAt: string;
}

export function getLayawayRemainingBalance({ total, paidAmount, remainingBalance }: LayawayState): number {
  const stored = toText(remainingBalance).trim() ? Number(remainingBalance) : Number.NaN;
  return Number.isFinite(stored) ? subtractAmount(stored, 0) : subtractAmount(toAmount(total), toAmount(paidAmount));
}

/** Older payments have no id: their contents and their place in the list identify them. */
export function getLayawayPaymentKey(payment: unknown, index = 0): string {
  const { id, clientMutationId, date, amount, type } = toFields(payment);
  return firstText(id, clientMutationId) || [toText(date), Number(amount) || 0, toText(type), index].join("|");
}

/** The payment's place in the list, or a negative number. */
export function findLayawayPayment({ payments }: LayawayState, paymentKey: string): number {
  return asArray(payments).findIndex((payment, index) => getLayawayPaymentKey(payment, index) === paymentKey);
}

/**
 * Adds a payment to a credit. It is paid off on the day of its last payment, which the cloud may hear of only days later:
 * the sale counts in the month, and in the year, in which the customer paid.
 */
export function addLayawayPayment(layaway: LayawayState, payment: LayawayPayment, now: string): LayawayBalance {
  const { amount } = payment;
  const payments = [...asArray(layaway.payments), payment];
  const balance = describeBalance(layaway, getLayawayRemainingBalance(layaway) - amount, amount, now);
  return { payments, ...balance, paidAt: balance.paidAt && (findLastPaymentTime(payments) || now) };
}

const findLastPaymentTime = (payments: readonly unknown[]): string =>
  findLatest(payments.map((payment) => toFields(payment).date));

/** The latest of several times as the records hold them; empty without any. */
const findLatest = (times: readonly unknown[]): string => times.map(toText).sort().at(-1) ?? "";

/** Undefined when there is no such payment, or when it has no amount. */
export function removeLayawayPayment(
  layaway: LayawayState,
  index: number,
  now: string,
  returnedAt = now,
): LayawayBalance | undefined {
  const payments = asArray(layaway.payments);
  const payment = toFields(payments[index]);
  const amount = toAmount(payment.amount);
  if (amount === 0) return undefined;
  return {
    payments: payments.filter((_, position) => position !== index),
    ...(Boolean(payment.shiftId) && {
      returnedPayments: [...asArray(layaway.returnedPayments), { ...payment, returnedAt }],
    }),
    ...describeBalance(layaway, getLayawayRemainingBalance(layaway) + amount, -amount, now),
  };
}

function describeBalance(
  { total, paidAmount }: LayawayState,
  balance: number,
  change: number,
  now: string,
): Omit<LayawayBalance, "payments" | "returnedPayments"> {
  const fullPrice = toAmount(total);
  const remainingBalance = subtractAmount(fullPrice > 0 ? Math.min(fullPrice, balance) : balance, 0);
  const paid =
    fullPrice > 0 ? subtractAmount(fullPrice, remainingBalance) : subtractAmount(toAmount(paidAmount), -change);
  const isPaid = remainingBalance === 0;
  return {
    paidAmount: paid,
    remainingBalance,
    status: isPaid ? "paid" : "con_saldo",
    paymentStatus: isPaid ? "paid" : paid > 0 ? "partial" : "pending",
    paidAt: isPaid ? now : "",
    settledByOrderEdit: false,
    updatedAt: now,
  };
}

interface LinkedOrder {
  id?: string;
  status?: unknown;
  paidAt?: unknown;
  enteredAt?: unknown;
  creditReopenings?: unknown;
}

/**
 * The change that a payment makes to the credit's order. Its state stays as it was while something is owed;
 * `statusBefore` restores it when the payment that settled it is undone. The order also keeps when it was paid off and
 * reopened, because its money stays in a year whose books are closed, and when which account got each payment.
 * `closedAt` is the store's `financesClosedAt`, where it is known.
 */
export function buildLinkedOrderPatch(
  order: LinkedOrder,
  balance: LayawayBalance,
  statusBefore?: string,
  closedAt?: unknown,
) {
  const { status, paidAt: paidOffAt, enteredAt, creditReopenings } = order;
  const isReopened = Boolean(paidOffAt) && balance.status !== "paid";
  // Books that were closed before they heard of the last payment didn't count it.
  const countedAt = findLatest([paidOffAt, enteredAt]);
  const reopening = {
    paidAt: countedAt,
    reopenedAt: balance.updatedAt,
    // The store keeps only the time of its last closing, which is a later one in some years.
    ...(wasEnteredBy({ date: countedAt }, closedAt) && { wasClosed: true }),
  };
  const { paymentStatus, paidAt, paidAmount, remainingBalance, settledByOrderEdit, updatedAt } = balance;
  const openStatus = [toText(status), statusBefore].find((known) => known && toLowerText(known) !== "paid");
  return {
    status: balance.status === "paid" ? "paid" : (openStatus ?? "con_saldo"),
    paymentStatus,
    paidAt,
    layawayPaidAmount: paidAmount,
    layawayLastPaidAt: findLastPaymentTime(balance.payments),
    layawayRemainingBalance: remainingBalance,
    settledByOrderEdit,
    updatedAt,
    layawayTransfers: balance.payments.map(toFields).map(describePlace),
    ...(isReopened && { creditReopenings: [...asArray(creditReopenings), reopening] }),
  };
}

/** The account of each method by which a credit is paid. */
const accountFinders: Record<SplitPaymentMethod, (payment: Fields) => string> = {
  Efectivo: () => CASH_ACCOUNT_ID,
  Transferencia: ({ financeWalletId }) => toText(financeWalletId) || CASH_ACCOUNT_ID,
  Tarjeta: () => CARD_ACCOUNT_ID,
};

/** Where a payment of store credit lies, as the credit's order notes it. Older payments name no method, and were in cash. */
export function describePlace(payment: Fields): CreditPayment {
  const method = splitPaymentMethods.find((name) => name === payment.paymentMethod) ?? "Efectivo";
  return {
    financeWalletId: accountFinders[method](payment),
    amount: toAmount(payment.amount),
    date: toText(payment.date),
  };
}

/** True when the credit is to be paid in several instalments of equal value. */
export function hasLayawayInstallmentPlan({ installments, installmentValue }: InstallmentTerms): boolean {
  return toAmount(installments) > 0 && toAmount(installmentValue) > 0;
}

export function getLayawayPendingInstallmentCount(layaway: LayawayState & InstallmentTerms): number {
  if (!hasLayawayInstallmentPlan(layaway)) return 0;
  return Math.ceil(countParts(getLayawayRemainingBalance(layaway), toAmount(layaway.installmentValue)));
}

/** Asks only when it is unclear whether the amount is meant for instalments. A larger part of the debt clearly is. */
export function shouldAskLayawayPaymentAllocation(layaway: LayawayState & InstallmentTerms, amount: number): boolean {
  const pending = getLayawayPendingInstallmentCount(layaway);
  return amount > 0 && pending > 2 && amount / toAmount(layaway.installmentValue) <= pending / 2;
}

/** Divides an amount into whole instalments and a rest. */
export function splitInstallmentAmount({ installmentValue }: InstallmentTerms, amount: number) {
  const value = toAmount(installmentValue);
  if (value === 0 || amount <= 0) return { full: 0, partial: amount };
  const full = Math.floor(countParts(amount, value));
  return { full, partial: subtractAmount(amount, full * value) };
}
