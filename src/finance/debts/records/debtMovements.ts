/*
 * Turns stored fields of unknown shape into complete payments and balance increases. Amounts pass
 * through the same conversion, which makes unreadable or negative ones zero, and choices that
 * aren't known fall back to a default. The two kinds of movement share the reading of their times
 * and of their edit mark.
 */
import type { Fields } from "../../../core/rules/cloudValues";
import { generateShortId } from "../../../core/rules/codes";
import { firstText, toText } from "../../../core/rules/text";
import { toDebtAmount, toDebtCount } from "./debtAmounts";
import type { DebtBalanceAdjustment, DebtPayment } from "./debtRecord";

/**
 * Typed as unknown so that any stored value can be looked up, while the check against the payment
 * type still catches a misspelled entry.
 */
const KINDS: readonly unknown[] = ["installment", "partial", "capital"] satisfies DebtPayment["kind"][];
const MODES: readonly unknown[] = [
  ...KINDS,
  ...(["capital_term", "capital_payment", "chain"] satisfies DebtPayment["mode"][]),
];
const OVERPAY_TARGETS: readonly unknown[] = ["capital", "next_installment"] satisfies DebtPayment["overpayTarget"][];

/**
 * A payment without these fields is split again whenever its record is recalculated, so none may be added where it was
 * missing.
 */
const SPLIT_FIELDS = ["capital", "capitalApplied", "interest", "interestApplied", "insurance", "insuranceApplied"];

/**
 * An unknown kind becomes an installment, and an unknown mode takes over the kind: kind "partial"
 * with an unknown mode gives mode "partial". An installment index of zero becomes empty, meaning
 * no installment.
 */
export function normalizeDebtPayment(fields: Fields): DebtPayment {
  const kind = (KINDS.includes(fields.kind) ? fields.kind : "installment") as DebtPayment["kind"];
  // Tests for undefined and not for zero, since a stored interest of 0 is a real part of the split
  // and has to be kept.
  const split = SPLIT_FIELDS.filter((field) => fields[field] !== undefined);
  return {
    id: firstText(fields.id) || `payment-${generateShortId()}`,
    amount: toDebtAmount(fields.amount),
    scheduledAmount: toDebtAmount(fields.scheduledAmount),
    overAmount: toDebtAmount(fields.overAmount),
    source: firstText(fields.source, "none"),
    kind,
    mode: (MODES.includes(fields.mode) ? fields.mode : kind) as DebtPayment["mode"],
    overpayTarget: (OVERPAY_TARGETS.includes(fields.overpayTarget)
      ? fields.overpayTarget
      : "") as DebtPayment["overpayTarget"],
    note: toText(fields.note),
    ...readMoment(fields),
    installmentIndex: toDebtCount(fields.installmentIndex) || "",
    dueDate: toText(fields.dueDate),
    ...Object.fromEntries(split.map((field) => [field, toDebtAmount(fields[field])])),
    balanceBefore: toDebtAmount(fields.balanceBefore),
    balanceAfter: toDebtAmount(fields.balanceAfter),
    paidInstallmentsApplied: toDebtCount(fields.paidInstallmentsApplied),
    ...readEdit(fields),
  };
}

export function normalizeBalanceAdjustment(fields: Fields): DebtBalanceAdjustment {
  return {
    id: firstText(fields.id) || `balance-adjustment-${generateShortId()}`,
    amount: toDebtAmount(fields.amount),
    note: toText(fields.note),
    ...readMoment(fields),
    balanceBefore: toDebtAmount(fields.balanceBefore),
    balanceAfter: toDebtAmount(fields.balanceAfter),
    ...readEdit(fields),
  };
}

/**
 * Each time stands in for the other when one is missing, so that a movement with only a date can
 * still be put in order by a replay.
 */
const readMoment = ({ date, appliedAt }: Fields) => ({
  date: firstText(date, appliedAt),
  appliedAt: firstText(appliedAt, date),
});

/**
 * A movement that wasn't edited gets no such field at all, rather than an empty one.
 */
const readEdit = ({ editedAt }: Fields) => (editedAt ? { editedAt: toText(editedAt) } : {});
