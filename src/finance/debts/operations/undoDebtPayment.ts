import type { FinanceRecord } from "../../records/financeRecord";
import type { DebtPanel } from "../debtPanel";
import { replayDebtPayments } from "../records/debtPayments";
import type { DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { findDebt, replacePaidDebt } from "./bookedDebts";
import { findPaymentFinanceRecords } from "./paymentFinances";

export interface RegisteredPayment {
  /** The debt before the payment. */
  before: FinanceDebtRecord;
  /** The debt as it was saved with the payment. */
  debt: FinanceDebtRecord;
  payment: DebtPayment;
  financeRows: readonly FinanceRecord[];
}

/**
 * Restores the debt, unless something else has changed it since. Returns false when it couldn't be undone, so that the
 * notice stays.
 */
export async function undoDebtPayment(panel: DebtPanel, registered: RegisteredPayment): Promise<boolean> {
  const { shell, book, show, windows } = panel;
  const { before, debt, payment, financeRows } = registered;
  const present = findDebt(book, debt.id);
  if (present?.payments.some(({ id }) => id === payment.id)) {
    const isUnchanged = present.updatedAt === debt.updatedAt;
    const restored = isUnchanged
      ? { ...before, updatedAt: new Date().toISOString() }
      : removePayment(present, payment.id, shell.activeStoreId);
    const removed = listPaymentMoney(panel, debt, payment, financeRows);
    if (!(await replacePaidDebt(panel, restored, { saved: [], removed }))) return false;
  }
  show({ receipt: null, unfolded: { ...windows.unfolded, paymentId: "" } });
  shell.showNotification(debt.direction === "charge" ? "Cobro deshecho." : "Pago deshecho.");
  return true;
}

export const removePayment = (record: FinanceDebtRecord, paymentId: string, storeId: string): FinanceDebtRecord =>
  replayDebtPayments(
    record,
    record.payments.filter(({ id }) => id !== paymentId),
    storeId,
  );

/** Finance records that were just made may not have reached the page's lists yet. */
function listPaymentMoney(
  { shell }: DebtPanel,
  debt: FinanceDebtRecord,
  payment: DebtPayment,
  given: readonly FinanceRecord[],
): FinanceRecord[] {
  const found = [...given, ...findPaymentFinanceRecords(shell.storeFinances, debt, payment)];
  return [...new Map(found.map((finance) => [finance.id, finance])).values()];
}
