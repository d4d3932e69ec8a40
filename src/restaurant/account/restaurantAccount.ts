import { toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, toText } from "../../core/rules/text";
import { isRestaurantOrderPaid } from "../orders/orderContract";

/** How an account is divided into checks, in the order in which the ways are offered. */
export const RESTAURANT_SPLIT_STRATEGIES = [
  { id: "shared", label: "Cuenta común" },
  { id: "equal", label: "Partes iguales" },
  { id: "person", label: "Por persona" },
  { id: "seat", label: "Por asiento" },
  { id: "item", label: "Por artículo" },
  { id: "proportion", label: "Por proporción" },
  { id: "amount", label: "Por monto" },
] as const;

export type SplitStrategy = (typeof RESTAURANT_SPLIT_STRATEGIES)[number]["id"];

export const readSplitStrategy = (stored: unknown): SplitStrategy =>
  RESTAURANT_SPLIT_STRATEGIES.find(({ id }) => id === stored)?.id ?? "shared";

/** One bill of an account. Amounts are in the store's currency. */
export interface AccountCheck {
  id: string;
  label: string;
  guestName: string;
  /** The number of parts that the check pays, or how many people share it. */
  proportion: number;
  subtotal: number;
  /** The discount, without what is paid with points. */
  discountAmount: number;
  chargeAmount: number;
  tipAmount: number;
  /** All that was paid of the check, tips included. */
  paidAmount: number;
  /** What was given back of that. */
  refundedAmount: number;
  /** `null` is unknown, and not nothing. */
  balanceDue: number | null;
  /** The customer who collects points with it; empty without one. */
  customerId: string;
  loyaltyConsentVersion: string;
  loyaltyRedemptionPoints: number;
  loyaltyDiscountAmount: number;
  /** What its guests still owed, and won't be charged. */
  waivedAmount: number;
  /** Why that is so, and who decided it. */
  waiverNote: string;
}

/** A means of payment, as the cloud names it, and how much came by it. */
export interface PaymentPart {
  method: string;
  amount: number;
  reference: string;
}

export interface AccountPayment {
  id: string;
  checkId: string;
  amount: number;
  refundedAmount: number;
  /** What is left of the tip that it included. */
  tipAmount: number;
  status: string;
  breakdown: PaymentPart[];
}

/** A dish of any of the account's orders. */
interface AccountLine {
  id: string;
  name: string;
  quantity: number;
  /** Whose check it is on; empty where several share it. */
  checkId: string;
}

/** What the restaurant has decided about documents and tips. */
export interface AccountFiscal {
  suggestedTipPercent: number;
  /** "disabled" without electronic documents. */
  documentMode: string;
  ready: boolean;
}

/** What the guests of one visit owe, over all that they ordered. */
export interface RestaurantAccount {
  id: string;
  strategy: SplitStrategy;
  originalTotal: number;
  discountAmount: number;
  chargeAmount: number;
  loyaltyDiscountAmount: number;
  waivedAmount: number;
  tipAmount: number;
  paidAmount: number;
  refundedAmount: number;
  balanceDue: number | null;
  /** Paid for what was taken off the account since: somebody has to give it back. */
  overpaidAmount: number;
  checks: AccountCheck[];
  payments: AccountPayment[];
  lines: AccountLine[];
  fiscal: AccountFiscal;
}

/** Reads an account where it arrives with its order. */
export function readRestaurantAccount(stored: unknown): RestaurantAccount | null {
  if (!stored) return null;
  const account = toFields(stored);
  const fiscal = toFields(account.fiscal);
  const readList = <Row>(list: unknown, read: (fields: Record<string, unknown>) => Row): Row[] =>
    asArray(list).map((row) => read(toFields(row)));
  return {
    id: toText(account.id),
    strategy: readSplitStrategy(account.strategy),
    originalTotal: toAmount(account.originalTotal),
    discountAmount: toAmount(account.discountAmount),
    chargeAmount: toAmount(account.chargeAmount),
    loyaltyDiscountAmount: toAmount(account.loyaltyDiscountAmount),
    waivedAmount: toAmount(account.waivedAmount),
    tipAmount: toAmount(account.tipAmount),
    paidAmount: toAmount(account.paidAmount),
    refundedAmount: toAmount(account.refundedAmount),
    balanceDue: readBalance(account.balanceDue),
    overpaidAmount: toAmount(account.overpaidAmount),
    checks: readList(account.checks, readCheck),
    payments: readList(account.payments, readPayment),
    lines: readList(account.lines, ({ id, name, quantity, checkId }) => ({
      id: toText(id),
      name: toText(name),
      quantity: toAmount(quantity) || 1,
      checkId: toText(checkId),
    })),
    fiscal: {
      suggestedTipPercent: toAmount(fiscal.suggestedTipPercent),
      documentMode: toText(fiscal.documentMode) || "disabled",
      ready: fiscal.ready === true,
    },
  };
}

/** The balance; null if it is missing, blank or not a number. */
export function readBalance(stored: unknown): number | null {
  const balance = toText(stored).trim() === "" ? Number.NaN : Number(stored);
  return Number.isFinite(balance) ? balance : null;
}

function readCheck(check: Record<string, unknown>): AccountCheck {
  return {
    id: toText(check.id),
    label: toText(check.label),
    guestName: toText(check.guestName),
    proportion: toAmount(check.proportion ?? 1),
    subtotal: toAmount(check.subtotal),
    discountAmount: toAmount(check.discountAmount),
    chargeAmount: toAmount(check.chargeAmount),
    tipAmount: toAmount(check.tipAmount),
    paidAmount: toAmount(check.paidAmount),
    refundedAmount: toAmount(check.refundedAmount),
    balanceDue: readBalance(check.balanceDue),
    customerId: toText(check.customerId).trim(),
    loyaltyConsentVersion: toText(check.loyaltyConsentVersion),
    loyaltyRedemptionPoints: toAmount(check.loyaltyRedemptionPoints),
    loyaltyDiscountAmount: toAmount(check.loyaltyDiscountAmount),
    waivedAmount: toAmount(check.waivedAmount),
    waiverNote: toText(check.waiverNote),
  };
}

function readPayment(payment: Record<string, unknown>): AccountPayment {
  return {
    id: toText(payment.id),
    checkId: toText(payment.checkId),
    amount: toAmount(payment.amount),
    refundedAmount: toAmount(payment.refundedAmount),
    tipAmount: toAmount(payment.tipAmount),
    status: toText(payment.status),
    breakdown: asArray(payment.breakdown).map((row) => {
      const { method, amount, reference } = toFields(row);
      return { method: toText(method).trim(), amount: toAmount(amount), reference: toText(reference).trim() };
    }),
  };
}

/**
 * Says that guests have paid more than they owe once this amount is taken off their account. Somebody has to give them
 * the rest back. Empty if it isn't so, also when points have paid the account, or nobody is charged for it.
 */
export function describePaidBeyond(
  order: { account: RestaurantAccount | null; balanceDue: number | null },
  amount: number,
): "" | "Ya está pagado" | "Ya hay un abono" {
  const { account, balanceDue } = order;
  const isPaid = isRestaurantOrderPaid(order);
  if (!account) return isPaid ? "Ya está pagado" : "";
  const { waivedAmount } = account;
  const owed = balanceDue ?? (isPaid ? 0 : amount);
  if (!hasActivePayments(account) || owed + waivedAmount >= amount) return "";
  return isPaid && waivedAmount === 0 ? "Ya está pagado" : "Ya hay un abono";
}

/** Says what somebody has to give back; empty if nothing. */
export const describeOverpaid = (account: RestaurantAccount | null): string =>
  account?.overpaidAmount
    ? `Se pagaron ${formatMoney(account.overpaidAmount)} de más: reversa esa parte de un pago para devolverla.`
    : "";

export const DIVISION_IS_FINAL = "Parte de esta cuenta no se cobrará: su división ya no cambia.";

/** Money was taken, and not all of it given back. */
export const hasActivePayments = ({
  paidAmount,
  refundedAmount,
}: Pick<AccountCheck, "paidAmount" | "refundedAmount">) => paidAmount > refundedAmount;
