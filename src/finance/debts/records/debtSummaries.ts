/*
 * Derives what is shown about a list of debts: portfolio totals with the next payment, one entry
 * per contact, and the subsets that a filter or a search text leaves. Everything is computed anew
 * from the records passed in, and nothing is stored or changed. One test of the balance separates
 * active from paid debts throughout. The contact search works on the grouped contacts, the filter
 * on the records themselves.
 */
import { firstText } from "../../../core/rules/text";
import type { DebtContactFields } from "../debtPanel";
import { sumAmounts } from "./debtAmounts";
import { emptyDebtContact } from "./debtForms";
import type { debtTypeFilters } from "./debtOptions";
import type { DebtInstallment, FinanceDebtRecord } from "./debtRecord";
import { getDebtSchedule, getUpcomingInstallments } from "./debtSchedules";
import { getPendingInterest } from "./interestSummary";
import { resolveDebtName } from "./normalizeFinanceDebt";

/**
 * A balance of 0 or less counts as paid off, so a record is in exactly one of the two groups.
 */
const isActive = (record: FinanceDebtRecord): boolean => record.currentBalance > 0;

export interface DebtSummary {
  activeDebts: readonly FinanceDebtRecord[];
  paidDebts: readonly FinanceDebtRecord[];
  /**
   * Adds records of both directions alike, so a total for one direction needs a list of that
   * direction.
   */
  totalDebt: number;
  /**
   * The sum of the active debts' installment amounts: 94,560 and 100,000 give 194,560.
   */
  monthlyAverage: number;
  /** The number of months until the last debt is paid off. */
  remainingMonths: number;
  /**
   * Null when no active debt has a pending installment, as when all are paid at any time.
   */
  nextPayment: (DebtInstallment & { debt: FinanceDebtRecord }) | null;
}

export function summarizeDebts(records: readonly FinanceDebtRecord[]): DebtSummary {
  const activeDebts = records.filter(isActive);
  // Takes at most one installment per debt, its next one. Debts without installments have an empty
  // schedule and drop out here.
  const next = activeDebts.flatMap((debt) =>
    getUpcomingInstallments(debt)
      .slice(0, 1)
      .map((installment) => ({ ...installment, debt })),
  );
  return {
    activeDebts,
    paidDebts: records.filter((record) => !isActive(record)),
    totalDebt: sumAmounts(activeDebts, (debt) => debt.currentBalance),
    monthlyAverage: sumAmounts(activeDebts, (debt) => debt.installmentAmount),
    remainingMonths: Math.max(0, ...activeDebts.map((debt) => debt.remainingInstallments)),
    nextPayment: next.sort((one, other) => one.dueDate.localeCompare(other.dueDate))[0] ?? null,
  };
}

export interface DebtContact extends DebtContactFields {
  records: readonly FinanceDebtRecord[];
  activeRecords: readonly FinanceDebtRecord[];
  completedRecords: readonly FinanceDebtRecord[];
  totalBalance: number;
  monthlyInstallment: number;
  /**
   * Covers the paid debts as well, unlike the balance and the installment above.
   */
  pendingInterest: number;
}

/** Collects the contacts from the debts that mention them. Where these disagree, the newest one is right. */
export function groupDebtsByContact(records: readonly FinanceDebtRecord[]): DebtContact[] {
  // Debts without a contact are left out, so the contacts' balances can add up to less than the
  // portfolio's total.
  const ids = new Set(records.map((record) => record.contactId).filter(Boolean));
  return [...ids]
    .map((id) =>
      describeContact(
        id,
        records.filter((record) => record.contactId === id),
      ),
    )
    .sort((one, other) => one.name.localeCompare(other.name, "es-CO"));
}

function describeContact(id: string, records: readonly FinanceDebtRecord[]): DebtContact {
  const activeRecords = records.filter(isActive);
  // Goes through the records in list order and puts each one's text ahead of what is known so far,
  // so the last record that names a phone decides it. The order of the list therefore matters.
  const contact = records.reduce<DebtContactFields>(
    (known, record) => ({
      id,
      name: firstText(record.contactName, known.name),
      phone: firstText(record.contactPhone, known.phone),
      email: firstText(record.contactEmail, known.email),
      document: firstText(record.contactDocument, known.document),
    }),
    emptyDebtContact,
  );
  // The placeholder name is set before the contacts are sorted, so nameless ones are sorted by it.
  // An active debt counts with its next installment's amount, without deducting what was already
  // received of it, and with the record's own amount if none is pending.
  return {
    ...contact,
    name: contact.name || "Contacto sin nombre",
    records,
    activeRecords,
    completedRecords: records.filter((record) => !isActive(record)),
    totalBalance: sumAmounts(activeRecords, (record) => record.currentBalance),
    monthlyInstallment: sumAmounts(
      activeRecords,
      (record) => getUpcomingInstallments(record)[0]?.amount ?? record.installmentAmount,
    ),
    pendingInterest: sumAmounts(records, (record) => getPendingInterest(getDebtSchedule(record))),
  };
}

export interface DebtFilters {
  type: keyof typeof debtTypeFilters;
  /** The chosen contact; empty for all. */
  contactId: string;
}

/**
 * Frozen because every call without filters shares this one object.
 */
export const defaultDebtFilters: Readonly<DebtFilters> = Object.freeze({ type: "all", contactId: "" });

export function filterDebts(
  records: readonly FinanceDebtRecord[],
  { type, contactId }: DebtFilters = defaultDebtFilters,
): FinanceDebtRecord[] {
  return records.filter(
    (record) => (type === "all" || record.mode === type) && (!contactId || record.contactId === contactId),
  );
}

/** Finds contacts by their names, or by the names of their debts. */
export function searchDebtContacts(contacts: readonly DebtContact[], query: string): DebtContact[] {
  // Case and outer spaces don't matter, but accents do. An empty query is contained in every name
  // and so returns all contacts.
  const wanted = query.trim().toLocaleLowerCase("es");
  return contacts.filter(({ name, records }) =>
    [name, ...records.map((record) => resolveDebtName(record))].some((text) =>
      text.toLocaleLowerCase("es").includes(wanted),
    ),
  );
}
