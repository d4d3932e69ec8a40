import type { Fields } from "../../core/rules/cloudValues";
import { toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import { firstText, toText } from "../../core/rules/text";
import type { FinanceRecord } from "../records/financeRecord";

/**
 * Money that a restaurant's drawer has paid to a supplier. It has left "Efectivo" by then, and the purchase is entered
 * later:
 *
 *     "Salida" of 30,000 for chicken      drawerPurpose: "purchase"
 *     "Entrada" of 2,000, its change      drawerPurpose: "purchase_change"
 *     its purchase of 28,000              drawerPayoutId, drawerPaidAmount: 28,000
 */
export interface DrawerPayout {
  id: string;
  /** What the cashier wrote, such as "Pollo". */
  reason: string;
  /** The part that no purchase has accounted for yet. */
  amount: number;
  /** When it left the drawer. */
  date: string;
}

const FOR_PURCHASE = "purchase";
const CHANGE = "purchase_change";

/** Marks what the drawer pays for a purchase that is still to be entered, or gets back of it. */
export const markPurchaseMoney = (movementType: "pay_in" | "pay_out") => ({
  drawerPurpose: movementType === "pay_out" ? FOR_PURCHASE : CHANGE,
});

/** The part of an expense that had left its account before the expense was entered. */
export const getPaidBefore = ({ drawerPaidAmount }: Fields): number => toAmount(drawerPaidAmount);

/** Lists the payouts whose purchases nobody has entered yet, newest first. */
export const listOpenPayouts = (finances: readonly FinanceRecord[]): DrawerPayout[] => countPayouts(finances).open;

export function sumPayouts(finances: readonly FinanceRecord[]): number {
  const { open, change } = countPayouts(finances);
  return withoutDust(sum(open.map(({ amount }) => amount)) - change);
}

/** `change` has come back of one of several payouts, and nobody can tell yet of which. */
function countPayouts(finances: readonly FinanceRecord[]): { open: DrawerPayout[]; change: number } {
  const used = new Map<string, number>();
  for (const finance of finances) {
    const payoutId = toText(finance.drawerPayoutId);
    if (payoutId) used.set(payoutId, (used.get(payoutId) ?? 0) + getPaidBefore(finance));
  }
  const payouts = finances
    .filter(({ drawerPurpose }) => drawerPurpose === FOR_PURCHASE)
    .sort((one, other) => toText(other.date).localeCompare(toText(one.date)))
    .map(({ id, note, amount, date }) => ({
      id,
      reason: firstText(note),
      amount: withoutDust(toAmount(amount) - (used.get(id) ?? 0)),
      date: toText(date),
    }));
  let change = 0;
  for (const { amount: returned } of finances.filter(({ drawerPurpose }) => drawerPurpose === CHANGE)) {
    const suitable = payouts.filter(({ amount }) => amount > 0 && amount >= toAmount(returned));
    // It is what a purchase has left over. Before one is entered, only a single payout can be meant.
    const [leftOver] = suitable.filter(({ id }) => used.has(id)).sort((one, other) => one.amount - other.amount);
    const payout = leftOver ?? (suitable.length === 1 ? suitable[0] : undefined);
    if (payout) payout.amount = withoutDust(payout.amount - toAmount(returned));
    else if (suitable.length > 0) change += toAmount(returned);
  }
  return { open: payouts.filter(({ amount }) => amount > 0), change };
}

/** The fields by which an expense says how much of it had been paid out before. */
export function describePaidBefore({ id, amount: paidOut }: DrawerPayout, amount: number) {
  return { drawerPayoutId: id, drawerPaidAmount: Math.min(paidOut, amount) };
}
