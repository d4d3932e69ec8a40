import { isMoreThanShown } from "../../panel/operations/panelRecord";
import type { DebtPanel } from "../debtPanel";
import type { DebtPaymentForm } from "../records/debtForms";
import { applyDebtPayment } from "../records/debtPayments";
import { findDebt } from "./bookedDebts";
import { findPaymentRefusal, getOverpayMode, getPaymentFigures, MORE_THAN_OWED } from "./paymentFigures";
import { buildPaymentFinances } from "./paymentFinances";
import { registerDebtPayment } from "./registerDebtPayment";

/**
 * Registers the payment of the open window. Returns true once the device keeps it, with what it moves in the finances.
 */
export async function confirmDebtPayment(
  panel: DebtPanel,
  form: DebtPaymentForm,
  applyToFinance = true,
): Promise<boolean> {
  const { shell, book, windows } = panel;
  const record = findDebt(book, windows.payment?.debtId ?? "");
  if (!windows.payment || !record) return false;
  const { kind, installment, prepareReceiptAfterSave } = windows.payment;
  const figures = getPaymentFigures(record, { kind, installment }, form.amount);
  if (!figures.amount) return false;
  const refuse = (message: string) => {
    shell.showNotification(message, "error");
    return false;
  };
  const refusal = findPaymentRefusal(record, figures, form, shell, applyToFinance);
  if (refusal) return refuse(refusal);
  const after = applyDebtPayment(
    record,
    {
      amount: figures.amount,
      installment,
      kind,
      overpayMode: getOverpayMode(kind, form),
      source: applyToFinance ? form.source : "none",
    },
    shell.activeStoreId,
  );
  const [payment] = after.payments;
  // What is paid towards the capital saves the interest of later months, so less than the shown total pays off the
  // debt.
  if (!payment || isMoreThanShown(figures.amount, payment.amount)) return refuse(MORE_THAN_OWED);
  const finances = buildPaymentFinances(record, payment, form, shell);
  return registerDebtPayment(panel, { before: record, after, finances, prepareReceiptAfterSave });
}
