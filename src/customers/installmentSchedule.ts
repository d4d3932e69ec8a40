import { parseIsoDateAtNoon, toIsoDateText } from "../ui/controls/calendarDates";

interface InstallmentPlan {
  /** YYYY-MM-DD; empty when no day was agreed on. */
  firstDate: string;
  frequency: string;
  installments: number;
}

const DAYS_BETWEEN: Record<string, number> = { weekly: 7, biweekly: 15 };

/** The days on which store credit is to be paid back. Without a frequency only the first one is known. */
export function buildInstallmentSchedule({ firstDate, frequency, installments }: InstallmentPlan): string[] {
  const first = parseIsoDateAtNoon(firstDate);
  if (!first) return [];
  const isRepeated = frequency === "monthly" || frequency in DAYS_BETWEEN;
  const count = isRepeated ? Math.max(1, Math.floor(installments) || 1) : 1;
  return Array.from({ length: count }, (_, index) => toIsoDateText(getInstallmentDueDate(first, frequency, index)));
}

function getInstallmentDueDate(first: Date, frequency: string, index: number): Date {
  const [year, month, day] = [first.getFullYear(), first.getMonth(), first.getDate()];
  if (frequency !== "monthly") return new Date(year, month, day + index * (DAYS_BETWEEN[frequency] ?? 0), 12);
  const lastDayOfMonth = new Date(year, month + index + 1, 0).getDate();
  return new Date(year, month + index, Math.min(day, lastDayOfMonth), 12);
}
