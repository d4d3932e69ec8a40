import { roundTo } from "../../core/rules/rounding";
import type { AccountPayment, PaymentPart } from "./restaurantAccount";

type PaidMoney = Pick<AccountPayment, "breakdown" | "refundedAmount">;

/** The means of what is left of a payment. Money goes back from the last of them on. */
export const listKeptParts = ({ breakdown, refundedAmount }: PaidMoney): PaymentPart[] =>
  giveBack(breakdown, refundedAmount).kept;

/** The methods by which an amount is given back, from what is left of the payment. */
export const listReturnedParts = (payment: PaidMoney, amount: number): PaymentPart[] =>
  giveBack(listKeptParts(payment), amount).returned;

function giveBack(parts: readonly PaymentPart[], amount: number) {
  const [kept, returned]: [PaymentPart[], PaymentPart[]] = [[], []];
  let open = amount;
  for (const part of [...parts].reverse()) {
    const taken = Math.min(open, part.amount);
    open = roundTo(open - taken, 2);
    if (taken > 0) returned.push({ ...part, amount: taken });
    if (taken < part.amount) kept.unshift({ ...part, amount: roundTo(part.amount - taken, 2) });
  }
  return { kept, returned };
}
