import type { DebtPanel } from "../debtPanel";
import type { DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { findDebt, replaceDebt } from "./bookedDebts";
import { removePayment, removePaymentFinances } from "./undoDebtPayment";

export async function deleteDebtPayment(
  panel: DebtPanel,
  { id }: FinanceDebtRecord,
  payment: DebtPayment,
): Promise<boolean> {
  const { shell, book, show, windows } = panel;
  const record = findDebt(book, id);
  if (!record || !payment.id) return false;
  if (!replaceDebt(book, removePayment(record, payment.id, shell.activeStoreId))) return false;
  show({ unfolded: { ...windows.unfolded, paymentId: "" } });
  const isClean = await removePaymentFinances(panel, record, payment);
  if (isClean) shell.showNotification(record.direction === "charge" ? "Pago recibido eliminado." : "Pago eliminado.");
  else shell.showNotification("El pago se elimino, pero no se pudo limpiar finanzas en nube.", "error");
  return true;
}
