/*
 * Takes one payment out of a debt, together with the finance records that belong to it, in a
 * single replacePaidDebt call. The payment's row is folded and the person notified only once that
 * call has succeeded.
 */
import type { DebtPanel } from "../debtPanel";
import type { DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { findDebt, replacePaidDebt } from "./bookedDebts";
import { findPaymentFinanceRecords } from "./paymentFinances";
import { removePayment } from "./undoDebtPayment";

/** Deletes a payment together with what it had moved in the finances. */
export async function deleteDebtPayment(
  panel: DebtPanel,
  { id }: FinanceDebtRecord,
  payment: DebtPayment,
): Promise<boolean> {
  const { shell, book, show, windows } = panel;
  const record = findDebt(book, id);
  // With an empty id, findPaymentFinanceRecords could match finance records whose own link is just
  // as empty.
  if (!record || !payment.id) return false;
  const removed = findPaymentFinanceRecords(shell.storeFinances, record, payment);
  const remaining = removePayment(record, payment.id, shell.activeStoreId);
  if (!(await replacePaidDebt(panel, remaining, { saved: [], removed }))) return false;
  show({ unfolded: { ...windows.unfolded, paymentId: "" } });
  shell.showNotification(record.direction === "charge" ? "Pago recibido eliminado." : "Pago eliminado.");
  return true;
}
