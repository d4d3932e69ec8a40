/*
 * Builds a complete debt record from any source, filling gaps with defaults and accepting several
 * names for the same field. normalizeFinanceDebt first settles the conditions and the movements,
 * because describeInstallments needs both to find or draw the schedule. The counts and the
 * installment amount then follow from that schedule, so they agree with its rows. Payments and
 * adjustments also decide whether an original total is worth keeping.
 */
import { type Fields, isRecord, toFields } from "../../../core/rules/cloudValues";
import { generateShortId } from "../../../core/rules/codes";
import { countParts } from "../../../core/rules/rounding";
import { asArray, firstText, toText } from "../../../core/rules/text";
import { type DebtValues, getDebtPrincipal, toDebtAmount, toDebtCount } from "./debtAmounts";
import { pickDebtContactFields } from "./debtForms";
import { normalizeBalanceAdjustment, normalizeDebtPayment } from "./debtMovements";
import { debtFinanceApplications, debtRateTypes } from "./debtOptions";
import type { DebtInstallment, FinanceApplication, FinanceDebtRecord } from "./debtRecord";
import { buildDebtSchedule } from "./debtSchedules";
import { computeDebtInstallmentAmount, normalizeInsuranceMode } from "./loanInterest";
import {
  countDebtInstallments,
  countInstallmentStatus,
  getPendingInstallments,
  getStatedInstallments,
  normalizeInstallmentSchedule,
} from "./loanSchedule";

/** Reads a debt from the device, the cloud, a file or a form, whichever version wrote it. */
export function normalizeFinanceDebt(source: unknown, storeId: string): FinanceDebtRecord {
  const fields = toFields(source);
  const now = new Date().toISOString();
  // One "charge" in any of the three fields is enough; everything else is a debt.
  const direction: FinanceDebtRecord["direction"] = [fields.direction, fields.kind, fields.type].includes("charge")
    ? "charge"
    : "debt";
  const mode: FinanceDebtRecord["mode"] = fields.mode === "credit" ? "credit" : "simple";
  const principal = getDebtPrincipal(fields);
  // The balances fall back with `??`, so a stored 0 stays 0 and the debt remains paid off instead
  // of owing its principal again. A credit has installments even if the source turns them off; a
  // simple debt has them unless it says false.
  const conditions = {
    direction,
    mode,
    principal,
    installmentsEnabled: mode === "credit" || fields.installmentsEnabled !== false,
    initialBalance: toDebtAmount(fields.initialBalance ?? principal),
    currentBalance: toDebtAmount(fields.currentBalance ?? principal),
    annualRate: toDebtAmount(fields.annualRate),
    rateType: pickKey(debtRateTypes, fields.rateType) ?? "effective_monthly",
    insuranceMode: normalizeInsuranceMode(fields.insuranceMode),
    monthlyInsurance: toDebtAmount(fields.monthlyInsurance),
    insuranceRate: toDebtAmount(fields.insuranceRate),
    startDate: toText(fields.startDate || now),
    nextDueDate: toText(fields.nextDueDate || now),
  };
  // Filtered before they are mapped, so the normalizers receive records only.
  const movements = {
    payments: asArray(fields.payments).filter(isRecord).map(normalizeDebtPayment),
    balanceAdjustments: asArray(fields.balanceAdjustments).filter(isRecord).map(normalizeBalanceAdjustment),
  };

  // The store comes from the caller and not from the source. An existing id is kept; a new one is
  // generated only when it is missing or blank. The finance application gets the direction and
  // mode settled above, which replace the raw fields.
  return {
    id: firstText(fields.id) || `debt-${generateShortId()}`,
    storeId,
    name: resolveDebtName(fields, direction),
    ...conditions,
    ...describeInstallments(fields, { ...conditions, ...movements }),
    ...pickDebtContactFields({ ...fields, contactName: resolveDebtContactName(fields) }),
    interestAsProfit: Boolean(fields.interestAsProfit),
    affectsFinance: Boolean(fields.affectsFinance),
    financeApplication: resolveFinanceApplication({ ...fields, direction, mode }),
    ...movements,
    createdAt: toText(fields.createdAt || now),
    updatedAt: toText(fields.updatedAt || now),
    cloudUpdatedAt: toText(fields.cloudUpdatedAt),
    cloudSyncPending: Boolean(fields.cloudSyncPending),
    revisionId: firstText(fields.revisionId),
    resetCount: toDebtCount(fields.resetCount),
    lastResetAt: toText(fields.lastResetAt),
  };
}

/**
 * Looks at own keys only, so inherited names such as "toString" aren't taken for options.
 */
const pickKey = <Key extends string>(options: Record<Key, unknown>, value: unknown): Key | undefined =>
  Object.hasOwn(options, toText(value)) ? (value as Key) : undefined;

type InstallmentFields = Pick<
  FinanceDebtRecord,
  | "installmentSchedule"
  | "installmentAmount"
  | "totalInstallments"
  | "originalTotalInstallments"
  | "paidInstallments"
  | "remainingInstallments"
>;

/**
 * Records without installments share this one empty array, since spreading copies only the outer
 * object. It must not be changed in place.
 */
const NO_INSTALLMENTS: InstallmentFields = {
  installmentSchedule: [],
  installmentAmount: 0,
  totalInstallments: 0,
  originalTotalInstallments: 0,
  paidInstallments: 0,
  remainingInstallments: 0,
};

type DebtConditions = Pick<
  FinanceDebtRecord,
  "installmentsEnabled" | "mode" | "currentBalance" | "initialBalance" | "payments" | "balanceAdjustments"
>;

/** Takes the counts from the schedule. Those of the record only help to draw a missing schedule. */
function describeInstallments(fields: Fields, record: DebtConditions & DebtValues): InstallmentFields {
  if (!record.installmentsEnabled) return NO_INSTALLMENTS;
  const total = getStatedInstallments(fields);
  // Paid installments can't exceed the total: 9 of 6 become 6. A total of 0 means that none is
  // stated, and then there is no such cap.
  const stated = {
    totalInstallments: total,
    paidInstallments: Math.min(total || Number.POSITIVE_INFINITY, toDebtCount(fields.paidInstallments)),
    remainingInstallments: toDebtCount(fields.remainingInstallments),
  };
  // The stated counts come last in the spread, so they replace those of the record when a schedule
  // is drawn.
  const installmentSchedule = readSchedule(fields, { ...record, ...stated });
  const [next] = getPendingInstallments(installmentSchedule);
  const { paid, pending } = countInstallmentStatus(installmentSchedule);
  const totalInstallments = countDebtInstallments(stated, installmentSchedule) || pending;
  // Matters when nothing is pending. A simple debt that is paid off still shows its agreed 300,
  // while a credit gets an amount calculated from its current balance, which is 0 once it is paid.
  const agreedAmount = record.mode === "simple" ? toDebtAmount(fields.installmentAmount) : 0;
  // The amount is that of the next pending row, if there is one. An empty schedule can't tell how
  // many installments were paid, so the stated count is used then.
  return {
    installmentSchedule,
    installmentAmount:
      next?.amount ??
      computeDebtInstallmentAmount({
        ...record,
        principal: record.currentBalance,
        remainingInstallments: 1,
        installmentAmount: agreedAmount,
      }),
    totalInstallments,
    originalTotalInstallments: readOriginalTotal(fields, record, installmentSchedule) || totalInstallments,
    paidInstallments: installmentSchedule.length ? paid : stated.paidInstallments,
    remainingInstallments: pending,
  };
}

/** A debt that is paid off has no pending installments, whatever the record says. */
function readSchedule(fields: Fields, record: DebtValues): DebtInstallment[] {
  const stored = normalizeInstallmentSchedule(fields.installmentSchedule);
  // Paid rows stay as history, but pending ones would ask for money that nobody owes any more.
  if (!toDebtAmount(record.currentBalance)) return stored.filter((row) => row.status === "paid");
  // A stored schedule is never redrawn here, even if the conditions would give other rows.
  return stored.length ? stored : buildDebtSchedule(record);
}

/** Returns 0 when it equals the total. Older records lack it: then it follows from the size of the installments. */
function readOriginalTotal(fields: Fields, record: DebtConditions, schedule: readonly DebtInstallment[]): number {
  // Without payments or adjustments the schedule has had no reason to depart from the original
  // one, so the caller uses the total.
  if (!record.payments.length && !record.balanceAdjustments.length) return 0;
  const stored = toDebtCount(fields.originalTotalInstallments);
  // The estimate below is for simple debts with adjusted balances; the others return what is
  // stored, which may be 0.
  if (stored || record.mode === "credit" || !record.balanceAdjustments.length) return stored;
  // Uses the largest row, as the last one can be smaller through rounding. The 1 stands in when
  // the schedule is empty and the largest amount is 0.
  return Math.ceil(countParts(record.initialBalance, Math.max(0, ...schedule.map((row) => row.amount)) || 1));
}

/** Older records and files use other names for some fields. */
export function resolveDebtName(source: object, direction?: FinanceDebtRecord["direction"]): string {
  const { name, creditName, debtName, title, label, ...fields } = source as Fields;
  // The direction passed in wins, because the source may state it under another field, such as
  // `kind`.
  const isCharge = (direction ?? fields.direction) === "charge";
  // Blank names are skipped: with " " as the name and "Vitrina" as the title, the result is
  // "Vitrina".
  return firstText(name, creditName, debtName, title, label, isCharge ? "Cobro sin nombre" : "Credito sin nombre");
}

function resolveDebtContactName(source: object): string {
  const { contactName, contact, customerName, clientName } = source as Fields;
  // The contact's own name comes before those of a customer or client, so "Ana" in `contact` wins
  // over "Luz" in `clientName`.
  return firstText(contactName, toFields(contact).name, customerName, clientName);
}

/** The balance in the finances that its payments leave or enter. */
export function resolveFinanceApplication(source: object): FinanceApplication {
  const { financeApplication, affectsFinance, direction, mode } = source as Fields;
  // A valid stored choice ends the search. Without one, a false or missing `affectsFinance` gives
  // "ask"; otherwise a charge on credit goes to "capital" and the rest to "profit".
  const stored = pickKey(debtFinanceApplications, financeApplication);
  if (stored) return stored;
  if (!affectsFinance) return "ask";
  return direction === "charge" && mode === "credit" ? "capital" : "profit";
}
