import type { FinanceRecord } from "../../records/financeRecord";
import type { DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { findDebt, replacePaidDebt } from "./bookedDebts";
import { type RegisteredPayment, undoDebtPayment } from "./undoDebtPayment";

interface NewDebtPayment {
  before: FinanceDebtRecord;
  /** The record with the new payment on top of its list. */
  after: FinanceDebtRecord;
  finances: readonly FinanceRecord[];
  /** When false, an older receipt that is still on offer stays. */
  prepareReceiptAfterSave: boolean;
}

/** Saves a new payment with what it moves in the finances, and offers to undo it for some seconds. */
export async function registerDebtPayment(panel: DebtPanel, given: NewDebtPayment): Promise<boolean> {
  const { shell, book, show, windows } = panel;
  const { before, after, finances, prepareReceiptAfterSave } = given;
  const [payment] = after.payments;
  const keeping = payment && replacePaidDebt(panel, after, { saved: finances, removed: [] });
  if (!keeping) return false;
  // Closed before saving, so that a second tap finds no window to pay in again.
  show({ payment: null, unfolded: { ...windows.unfolded, installmentId: "", paymentId: payment.id } });
  const registered = { before, debt: findDebt(book, after.id) ?? after, payment, financeRows: finances };
  if (!(await keeping)) return false;
  const message = before.direction === "charge" ? "Cobro recibido." : "Pago registrado.";
  shell.showNotification(message, "success", debtPaymentUndoAction(panel, registered));
  if (prepareReceiptAfterSave) show({ receipt: { debtId: after.id, paymentId: payment.id } });
  return true;
}

const debtPaymentUndoAction = (panel: DebtPanel, registered: RegisteredPayment) => ({
  label: "DESHACER",
  durationMs: 12_000,
  onClick: () => undoDebtPayment(panel, registered),
});
