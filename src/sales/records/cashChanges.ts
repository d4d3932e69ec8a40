import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { toNumber, withoutDust } from "../../core/rules/recordAmounts";
import { clamp, sum } from "../../core/rules/rounding";
import { asArray, toText } from "../../core/rules/text";
import { getPaymentMethodAmount } from "./mixedPayment";

/** What a customer paid in cash when their sale was changed. Below 0 where they got money back. */
export interface CashChange {
  amount: number;
  changedAt: string;
  /**
   * The turn that gave the money back. Only a restaurant's functions know it: guests get their money from whoever is at the
   * till by then. Empty otherwise.
   */
  shiftId?: string;
  /** Who voided the sale. */
  profileId?: string;
}

/**
 * The field that a changed sale needs, if somebody pays more in cash or gets some back: the money goes into the drawer of that
 * moment, or comes out of it. Where the total stays, only a wrong method was corrected, and no money moves.
 */
export function noteCashChange(
  before: Fields,
  after: Fields,
  changedAt: string,
  shiftId = "",
): { cashChanges?: unknown[] } {
  const amount = clampChange(getCash(after) - getCash(before), toNumber(after.total) - toNumber(before.total));
  const change = { amount, changedAt, ...(shiftId && { shiftId }) };
  return amount === 0 ? {} : { cashChanges: [...asArray(before.cashChanges), change] };
}

/** As much of a change as another one allows: nothing where they go in opposite directions. */
const clampChange = (change: number, limit: number) =>
  withoutDust(clamp(change, Math.min(0, limit), Math.max(0, limit)));

/** Whether what was noted since is no more than the cash of the sale has changed by. */
export function isCashChangeTrue(before: Fields, after: Fields): boolean {
  const change = getCash(after) - getCash(before);
  const noted = withoutDust(sumChanges(after) - sumChanges(before));
  return noted === clampChange(noted, change);
}

/** Everything that changed a sale's cash since it was made. When it is voided, all that was left of it goes back. */
export function listCashChanges(sale: Fields): CashChange[] {
  const changes = readCashChanges(sale);
  if (!isVoid(sale)) return changes;
  const { canceledAt, canceledShiftId, canceledByProfileId } = sale;
  const change = { amount: -getCash(sale), changedAt: toText(canceledAt), shiftId: toText(canceledShiftId) };
  return [...changes, { ...change, profileId: toText(canceledByProfileId) }];
}

/** The cash that was paid when the sale was made. */
export const getFirstCash = (sale: Fields): number => withoutDust(getCash(sale) - sumChanges(sale));

const sumChanges = (sale: Fields): number => sum(readCashChanges(sale).map(({ amount }) => amount));

export const getCash = (sale: Fields): number => getPaymentMethodAmount(sale, "Efectivo");

const readCashChanges = ({ cashChanges }: Fields): CashChange[] =>
  asArray(cashChanges)
    .map(toFields)
    .map(({ amount, changedAt, shiftId }) => ({
      amount: toNumber(amount),
      changedAt: toText(changedAt),
      shiftId: toText(shiftId),
    }));
