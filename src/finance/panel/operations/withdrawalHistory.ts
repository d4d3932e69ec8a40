/*
 * Turns finance records into the history of withdrawals from one account and narrows it by day,
 * reason and search text. listWithdrawals does the reading and sorting once, and the filter and
 * the chips then work on its rows without going back to the raw dates and amounts. Chips mix the
 * reasons of those rows with saved ones, while suggestions use the saved ones alone.
 */
import { type BalanceAccount, getFinanceBalanceType, isFinanceIncome } from "../../../core/rules/financeMovements";
import { formatMoney, getMoneyDecimals } from "../../../core/rules/money";
import { toAmount } from "../../../core/rules/recordAmounts";
import { createSearchMatcher } from "../../../core/rules/search";
import { digitsOnly, toValidDate } from "../../../core/rules/text";
import { toIsoDateText } from "../../../ui/controls/calendarDates";
import type { FinanceRecord } from "../../records/financeRecord";
import { getWithdrawalReason, isSameReason, normalizeWithdrawalReasons } from "../../withdrawalReasons";

/** Money taken out, with the texts that its history shows and searches. */
export interface Withdrawal {
  record: FinanceRecord;
  /**
   * Already a Date, so sorting and the day filter needn't parse the record again.
   */
  moment: Date;
  reason: string;
  amount: number;
}

export interface WithdrawalFilters {
  /** Such as "2026-03-05", or empty. */
  day: string;
  search: string;
  /** The reason that was given, or empty. */
  reason: string;
}

/**
 * An empty field means no restriction, so this lets every withdrawal through. It also serves as a
 * base on which single filters are set.
 */
export const NO_WITHDRAWAL_FILTERS: WithdrawalFilters = { day: "", search: "", reason: "" };

/** Newest first. */
export function listWithdrawals(financeMovements: readonly FinanceRecord[], account: BalanceAccount): Withdrawal[] {
  // Filtering makes a new array, so the sort at the end leaves the caller's records in their
  // order.
  return financeMovements
    .filter((record) => !isFinanceIncome(record) && getFinanceBalanceType(record) === account)
    .map((record) => ({
      record,
      moment: toValidDate(record.date),
      reason: getWithdrawalReason(record),
      amount: toAmount(record.amount),
    }))
    .sort((a, b) => b.moment.getTime() - a.moment.getTime());
}

const MOST_CHIPS = 6;

/** The reasons that match the search, each to be chosen with one tap. */
export function listReasonChips(
  withdrawals: readonly Withdrawal[],
  savedReasons: readonly string[],
  search: string,
): string[] {
  // Withdrawals go before saved reasons, because the first spelling of a reason is the one that
  // stays.
  const reasons = normalizeWithdrawalReasons([...withdrawals.map(({ reason }) => reason), ...savedReasons]);
  // The cut comes after sorting and searching, so the six are the first matches in Spanish
  // alphabetical order, not the most recent ones.
  return reasons
    .sort((a, b) => a.localeCompare(b, "es-CO"))
    .filter(createSearchMatcher(search))
    .slice(0, MOST_CHIPS);
}

const MOST_SUGGESTIONS = 5;

export function listReasonSuggestions(savedReasons: readonly string[], typed: string): string[] {
  // Keeps the order of the saved list, in which the latest reason is first.
  return savedReasons.filter(createSearchMatcher(typed)).slice(0, MOST_SUGGESTIONS);
}

export function filterWithdrawals(
  withdrawals: readonly Withdrawal[],
  { day, search, reason }: WithdrawalFilters,
): Withdrawal[] {
  // Prepared once for the whole list, so the search text isn't taken apart again for each row.
  const isFound = createWithdrawalSearch(search);
  return withdrawals.filter(
    (withdrawal) =>
      (!day || toIsoDateText(withdrawal.moment) === day) &&
      (!reason || isSameReason(withdrawal.reason, reason)) &&
      isFound(withdrawal),
  );
}

/** Digits search the amount, everything else the texts. */
function createWithdrawalSearch(search: string): (withdrawal: Withdrawal) => boolean {
  if (!search.trim()) return () => true;
  // Separators are dropped on both sides: "82.5" becomes "825", which is found in "82500".
  const digits = digitsOnly(search);
  const decimals = getMoneyDecimals();
  const matches = createSearchMatcher(search);
  // Without the check for empty digits, a search of letters alone would match every amount, since
  // any text includes "".
  return ({ record, reason, amount }) =>
    (digits !== "" && digitsOnly(amount.toFixed(decimals)).includes(digits)) ||
    matches([reason, record.profileName, record.profileId, formatMoney(amount)]);
}
