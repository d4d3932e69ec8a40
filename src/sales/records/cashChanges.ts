import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { toNumber, withoutDust } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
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
}

/**
 * The field that a changed sale needs, if its cash changes: the money goes into the drawer of that moment, or comes out of
 * it. Where the sale's own turn was counted before, that is the drawer of a later one.
 */
export function noteCashChange(
  before: Fields,
  after: Fields,
  changedAt: string,
  shiftId = "",
): { cashChanges?: unknown[] } {
  const amount = withoutDust(getCash(after) - getCash(before));
  const change = { amount, changedAt, ...(shiftId && { shiftId }) };
  return amount === 0 ? {} : { cashChanges: [...asArray(before.cashChanges), change] };
}

/** Everything that changed a sale's cash since it was made. When it is voided, all that was left of it goes back. */
export function listCashChanges(sale: Fields): CashChange[] {
  const changes = readCashChanges(sale);
  const voidedAt = isVoid(sale) ? toText(sale.canceledAt) : "";
  const shiftId = toText(sale.canceledShiftId);
  return voidedAt ? [...changes, { amount: -getCash(sale), changedAt: voidedAt, shiftId }] : changes;
}

/** The cash that was paid when the sale was made. */
export const getFirstCash = (sale: Fields): number =>
  withoutDust(getCash(sale) - sum(readCashChanges(sale).map(({ amount }) => amount)));

const getCash = (sale: Fields): number => getPaymentMethodAmount(sale, "Efectivo");

const readCashChanges = ({ cashChanges }: Fields): CashChange[] =>
  asArray(cashChanges)
    .map(toFields)
    .map(({ amount, changedAt, shiftId }) => ({
      amount: toNumber(amount),
      changedAt: toText(changedAt),
      shiftId: toText(shiftId),
    }));
