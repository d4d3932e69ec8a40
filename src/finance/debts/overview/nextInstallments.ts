import type { DebtInstallment, FinanceDebtRecord } from "../records/debtRecord";
import { getUpcomingInstallments } from "../records/debtSchedules";

export interface UpcomingInstallment {
  record: FinanceDebtRecord;
  installment: DebtInstallment;
}

const MOST_CARDS = 12;

/** The next installment of each debt, earliest first. Those of the same day keep the order of the records. */
export function listUpcomingInstallments(activeDebts: readonly FinanceDebtRecord[]): UpcomingInstallment[] {
  return activeDebts
    .flatMap((record) => {
      const [installment] = getUpcomingInstallments(record);
      return installment ? { record, installment } : [];
    })
    .sort((one, other) => one.installment.dueDate.localeCompare(other.installment.dueDate))
    .slice(0, MOST_CARDS);
}
