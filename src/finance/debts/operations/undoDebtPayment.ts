import type { FinanceRecord } from "../../records/financeRecord";
import type { DebtPanel } from "../debtPanel";
import { replayDebtPayments } from "../records/debtPayments";
import type { DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { findDebt, replacePaidDebt } from "./bookedDebts";
import { findPaymentFinanceRecords } from "./paymentFinances";

export interface RegisteredPayment {
  /** As it was before the payment. */
  before: FinanceDebtRecord;
  /** As it was saved with it. */
  debt: FinanceDebtRecord;
  payment: DebtPayment;
  financeRows: readonly FinanceRecord[];
}

/** The debt as it was, unless something else has happened to it since: then that stays. False keeps the notice that offers it. */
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

/** Those that were just made may not be on the page yet. */
function listPaymentMoney(
  { shell }: DebtPanel,
  debt: FinanceDebtRecord,
  payment: DebtPayment,
  given: readonly FinanceRecord[],
): FinanceRecord[] {
  const found = [...given, ...findPaymentFinanceRecords(shell.storeFinances, debt, payment)];
  return [...new Map(found.map((finance) => [finance.id, finance])).values()];
}
