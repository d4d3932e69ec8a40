import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { toNumber, withoutDust } from "../../core/rules/recordAmounts";
import { clamp, sum } from "../../core/rules/rounding";
import { getCardSurchargeAmount } from "../../core/rules/saleFinance";
import { asArray, toText } from "../../core/rules/text";
import { getPaymentMethodAmount } from "./mixedPayment";

/** What a customer paid in cash when their sale was changed. Below 0 where they got money back. */
export interface CashChange {
  amount: number;
  changedAt: string;
  /**
   * The turn whose drawer the money came out of, or went into; "general" where that was none. Older records don't say it, nor
   * do those that were settled by whoever sold it.
   */
  shiftId?: string;
  /** Who voided the sale. */
  profileId?: string;
}

/**
 * What somebody pays in cash because a sale is changed; below 0 where they get money back. Where the price stays, only a wrong
 * method was corrected, and no money moves.
 */
export const getMovedCash = (before: Fields, after: Fields): number =>
  clampChange(getCashDifference(before, after), getPrice(after) - getPrice(before));

/** The field that a changed sale needs then: the money goes into the drawer of that moment, or comes out of it. */
export function noteCashChange(
  before: Fields,
  after: Fields,
  changedAt: string,
  shiftId = "",
): { cashChanges?: unknown[] } {
  const amount = getMovedCash(before, after);
  const change = { amount, changedAt, ...(shiftId && { shiftId }) };
  return amount === 0 ? {} : { cashChanges: [...asArray(before.cashChanges), change] };
}

/** Where all is said to be cash that wasn't before, it was so from the beginning. */
function getCashDifference(before: Fields, after: Fields): number {
  const [first, cash] = [getCash(before), getCash(after)];
  return cash - (cash > first && cash === getPrice(after) ? getPrice(before) : first);
}

/** Without what a card costs in addition: whoever corrects the method changes that too. */
const getPrice = (sale: Fields): number => toNumber(sale.total) - getCardSurchargeAmount(sale);

/** As much of a change as another one allows: nothing where they go in opposite directions. */
const clampChange = (change: number, limit: number) =>
  withoutDust(clamp(change, Math.min(0, limit), Math.max(0, limit)));

/** Whether what was noted since is no more than somebody has paid or got back. Older tills note all by which the cash differs. */
export function isCashChangeTrue(before: Fields, after: Fields): boolean {
  const noted = withoutDust(sumChanges(after) - sumChanges(before));
  const changes = [getCashDifference(before, after), getCash(after) - getCash(before)];
  return changes.some((change) => noted === clampChange(noted, change));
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
