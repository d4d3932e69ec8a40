import type { DebtInstallment, FinanceDebtRecord } from "../records/debtRecord";
import { getUpcomingInstallments } from "../records/debtSchedules";

export interface UpcomingInstallment {
  record: FinanceDebtRecord;
  installment: DebtInstallment;
}

const MOST_CARDS = 12;

/** What is due next of each, the earliest first. Those of one day stay in the order of the records. */
export function listUpcomingInstallments(activeDebts: readonly FinanceDebtRecord[]): UpcomingInstallment[] {
  return activeDebts
    .flatMap((record) => {
      const [installment] = getUpcomingInstallments(record);
      return installment ? { record, installment } : [];
    })
    .sort((one, other) => one.installment.dueDate.localeCompare(other.installment.dueDate))
    .slice(0, MOST_CARDS);
}
