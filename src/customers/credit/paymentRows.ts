import { toFields } from "../../core/rules/cloudValues";
import { subtractAmount, toAmount } from "../../core/rules/recordAmounts";
import { countParts } from "../../core/rules/rounding";
import { asArray, firstText, toText } from "../../core/rules/text";
import { getLayawayPaidInstallmentCount, listReminderDates } from "./layawayDates";
import { getLayawayRemainingBalance } from "./layawayPayments";
import type { CreditRecord } from "./paymentActions";

/** A payment that was made, or an instalment that is still due. */
export type PaymentRow = { id: string; label: string; date: string; amount: number } & (
  | { kind: "paid"; index: number; status: "Realizado"; receivedBy: string; manner: string }
  | { kind: "pending"; status: "Pendiente" }
);

export function buildLayawayPaymentRows(layaway: CreditRecord): PaymentRow[] {
  const paid = asArray(layaway.payments).map((stored, index): PaymentRow => {
    const { note, date, amount, receivedBy, paymentMethod, financeWalletName } = toFields(stored);
    return {
      id: `payment-${index}`,
      kind: "paid",
      index,
      status: "Realizado",
      amount: toAmount(amount),
      label: firstText(note) || `Abono ${index + 1}`,
      date: toText(date || layaway.createdAt),
      receivedBy: firstText(receivedBy),
      // Cash is the rule, and goes without saying.
      manner: paymentMethod === "Efectivo" ? "" : [paymentMethod, financeWalletName].filter(Boolean).join(" · "),
    };
  });
  return [...paid, ...listPending(layaway)];
}

/** The last instalment is whatever is left. */
function listPending(layaway: CreditRecord): PaymentRow[] {
  const balance = getLayawayRemainingBalance(layaway);
  const value = toAmount(layaway.installmentValue);
  const count = value > 0 ? Math.ceil(countParts(balance, value)) : 0;
  const dates = listReminderDates(layaway).slice(getLayawayPaidInstallmentCount(layaway));
  return Array.from({ length: count }, (_, index) => ({
    id: `pending-${index}`,
    kind: "pending",
    status: "Pendiente",
    label: `Pago pendiente ${index + 1}`,
    date: dates[index] ?? "",
    amount: Math.min(value, subtractAmount(balance, value * index)),
  }));
}
