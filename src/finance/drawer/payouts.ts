import type { Fields } from "../../core/rules/cloudValues";
import { toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import { firstText, toText } from "../../core/rules/text";
import type { FinanceRecord } from "../records/financeRecord";

/**
 * Money that a restaurant's drawer has paid to a supplier. It has left "Efectivo" by then, and the purchase is entered
 * later:
 *
 *     "Salida" of 28,000 for chicken      drawerPurpose: "purchase"
 *     its purchase of 28,000              drawerPayoutId, drawerPaidAmount: 28,000
 */
export interface DrawerPayout {
  id: string;
  /** What the cashier wrote, such as "Pollo". */
  reason: string;
  /** The part that no purchase has accounted for yet. */
  amount: number;
}

const FOR_PURCHASE = "purchase";

/** Marks a withdrawal from an account as the payment of a purchase that is still to be entered. */
export const payoutMark = { drawerPurpose: FOR_PURCHASE } as const;

/** The part of an expense that had left its account before the expense was entered. */
export const getPaidBefore = ({ drawerPaidAmount }: Fields): number => toAmount(drawerPaidAmount);

/** Lists the payouts whose purchases nobody has entered yet, newest first. */
export function listOpenPayouts(finances: readonly FinanceRecord[]): DrawerPayout[] {
  const used = new Map<string, number>();
  for (const finance of finances) {
    const payoutId = toText(finance.drawerPayoutId);
    if (payoutId) used.set(payoutId, (used.get(payoutId) ?? 0) + getPaidBefore(finance));
  }
  return finances
    .filter(({ drawerPurpose }) => drawerPurpose === FOR_PURCHASE)
    .sort((one, other) => toText(other.date).localeCompare(toText(one.date)))
    .map(({ id, note, amount }) => ({
      id,
      reason: firstText(note),
      amount: withoutDust(toAmount(amount) - (used.get(id) ?? 0)),
    }))
    .filter(({ amount }) => amount > 0);
}

export const sumPayouts = (finances: readonly FinanceRecord[]): number =>
  sum(listOpenPayouts(finances).map(({ amount }) => amount));

/** The fields by which an expense says how much of it had been paid out before. */
export function describePaidBefore({ id, amount: paidOut }: DrawerPayout, amount: number) {
  return { drawerPayoutId: id, drawerPaidAmount: Math.min(paidOut, amount) };
}
