import { addLocalDays, addLocalMonths, toLocalDateKey } from "./layawayDates";

interface InstallmentPlan {
  /** As YYYY-MM-DD; empty when no day was agreed on. */
  firstDate: string;
  frequency: string;
  installments: number;
}

const DAYS_BETWEEN: Record<string, number> = { weekly: 7, biweekly: 15 };

/** The days on which the instalments are due. Without a frequency, only the first is known. */
export function buildLayawayReminderDates({ firstDate, frequency, installments }: InstallmentPlan): string[] {
  const first = toLocalDateKey(firstDate);
  if (!first) return [];
  const isRepeated = frequency === "monthly" || frequency in DAYS_BETWEEN;
  const count = isRepeated ? Math.max(1, Math.floor(installments) || 1) : 1;
  return Array.from({ length: count }, (_, index) => getInstallmentDueDate(first, frequency, index));
}

function getInstallmentDueDate(first: string, frequency: string, index: number): string {
  return frequency === "monthly"
    ? addLocalMonths(first, index)
    : addLocalDays(first, index * (DAYS_BETWEEN[frequency] ?? 0));
}
