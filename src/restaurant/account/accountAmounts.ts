import { getMoneyDecimals } from "../../core/rules/money";
import { clamp, roundTo, sum } from "../../core/rules/rounding";
import { firstText, toText } from "../../core/rules/text";
import type { AccountCheck, PaymentPart } from "./restaurantAccount";

/** Rounds to cents, and never below 0. */
export const roundAccountAmount = (value: unknown): number => Math.max(0, roundTo(Number(value) || 0, 2));

/** A row of a payment while it is typed. */
export interface PaymentRowDraft {
  method: string;
  amount: string;
  reference: string;
}

/** What a check asks for in all, without a tip: tips and points are calculated from it. */
export const getTipBase = ({
  subtotal,
  discountAmount,
  loyaltyDiscountAmount,
  waivedAmount,
  chargeAmount,
}: Pick<
  AccountCheck,
  "subtotal" | "discountAmount" | "loyaltyDiscountAmount" | "waivedAmount" | "chargeAmount"
>): number => Math.max(0, subtotal - discountAmount - loyaltyDiscountAmount - waivedAmount + chargeAmount);

/** A guest pays it in coins: the store's money may have no cents. Whoever pays in parts has given some of it already. */
export function suggestTip(base: number, percent: number, given = 0): number {
  const whole = roundTo((base * clamp(percent, 0, 10)) / 100, Math.min(2, getMoneyDecimals()));
  return roundAccountAmount(whole - given);
}

interface TypedPayment {
  balanceDue: number;
  /** The one that the guest accepts; 0 without one. */
  tip: number;
  rows: readonly PaymentRowDraft[];
  cashReceived: string;
}

/** The sums of a typed payment, and whether it can be accepted. */
export function readTypedPayment({ balanceDue, tip, rows, cashReceived }: TypedPayment) {
  const add = (some: readonly PaymentRowDraft[]) =>
    roundAccountAmount(sum(some.map(({ amount }) => roundAccountAmount(amount))));
  const total = add(rows);
  const cash = add(rows.filter(({ method }) => method === "cash"));
  const dueNow = roundAccountAmount(balanceDue + tip);
  const isCashTyped = cashReceived.trim() !== "";
  const change = isCashTyped ? roundTo((Number(cashReceived) || 0) - cash, 2) : 0;
  const isCashEnough = change >= 0;
  return {
    total,
    cash,
    dueNow,
    change,
    isCashEnough,
    canSettle: dueNow > 0 && total === dueNow && isCashEnough,
    canRecord: total > 0 && total <= dueNow && isCashEnough,
  };
}

/** Rows with an amount, as the cloud takes them. */
export const toPaymentParts = (rows: readonly PaymentRowDraft[]): PaymentPart[] =>
  rows
    .map(({ method, amount, reference }) => ({ method, reference, amount: roundAccountAmount(amount) }))
    .filter(({ amount }) => amount > 0);

export const getCheckName = ({ guestName, label }: Pick<AccountCheck, "guestName" | "label">): string =>
  firstText(guestName, label);

/** "check-3" after two others, or the next one that nobody has. */
export function createTargetId(taken: readonly { id: string }[]): string {
  let number = taken.length + 1;
  while (taken.some(({ id }) => id === `check-${number}`)) number++;
  return `check-${number}`;
}

export const toAmountText = (amount: number): string => (amount ? toText(amount) : "");
