/*
 * Changes the amount of a payment that is already booked. The edited payment takes the old one's
 * place in the list, all payments are replayed on the debt, and the finance records are corrected
 * from the replayed payment, so that debt and finances are saved together. Each check comes before
 * the save, and a refusal leaves the window open and the records untouched.
 */
import { matchShownAmount } from "../../../core/rules/money";
import { withoutDust } from "../../../core/rules/recordAmounts";
import { isMoreThanShown } from "../../panel/operations/panelRecord";
import type { DebtPanel } from "../debtPanel";
import { toDebtAmount } from "../records/debtAmounts";
import type { DebtPaymentForm } from "../records/debtForms";
import { replayDebtPayments } from "../records/debtPayments";
import type { DebtPayment } from "../records/debtRecord";
import { getDebtTotalDue } from "../records/interestSummary";
import { stripPaymentSplit } from "../records/paymentSplit";
import { findDebt, getEditTime, replacePaidDebt } from "./bookedDebts";
import { getExcess, getOverpayMode } from "./paymentFigures";
import { correctPaymentFinances, findPaymentFinanceRecords } from "./paymentFinances";

type PaymentEdit = Pick<DebtPaymentForm, "amount" | "overpayTarget" | "overpayReduction">;

/** Saves the edited payment of the open window, and corrects the debt and the finances. */
export async function saveDebtPaymentEdit(panel: DebtPanel, edit: PaymentEdit): Promise<boolean> {
  const { shell, book, windows, show } = panel;
  const record = findDebt(book, windows.paymentEdit?.debtId ?? "");
  const payment = record?.payments.find(({ id }) => id === windows.paymentEdit?.payment.id);
  const refuse = (message: string) => {
    shell.showNotification(message, "error");
    return false;
  };
  const typed = toDebtAmount(edit.amount);
  if (!record || !payment || !typed) return refuse("Ingresa un valor valido.");
  const moreThanOwed = "El valor no puede superar el saldo total vigente.";
  // The total due already has this payment taken off, so its old amount is added back: with 300
  // still owed and a payment of 100, the edit may go up to 400.
  const due = withoutDust(getDebtTotalDue(record) + payment.amount);
  const amount = matchShownAmount(typed, due);
  if (amount > due) return refuse(moreThanOwed);
  // Measured against what was scheduled when the payment was made: 130 on a scheduled 100 leaves
  // 30 over. A payment without a scheduled amount is measured against its old amount.
  const overAmount = getExcess(amount, payment.scheduledAmount || payment.amount);
  // A payment towards the capital has no excess to place, so it never asks for a target.
  const isOver = overAmount > 0 && payment.kind !== "capital";
  if (record.installmentsEnabled && isOver && !edit.overpayTarget) {
    return refuse("Elige como aplicar el excedente del pago.");
  }
  const changed: DebtPayment = {
    ...stripPaymentSplit(payment),
    amount,
    overAmount,
    editedAt: getEditTime(payment),
    overpayTarget: payment.kind === "capital" ? "capital" : isOver ? edit.overpayTarget : "",
    mode: isOver || payment.kind === "capital" ? getOverpayMode(payment.kind, edit) : payment.kind,
  };
  // Replaced at its own position, because the replay goes through the whole list.
  const payments = record.payments.map((other) => (other.id === payment.id ? changed : other));
  const after = replayDebtPayments(record, payments, shell.activeStoreId);
  const booked = after.payments.find(({ id }) => id === payment.id);
  // The replay can book less than was typed. Such an edit is refused, or the payment would be
  // saved with another amount than the person entered.
  if (!booked || isMoreThanShown(amount, booked.amount)) return refuse(moreThanOwed);
  // Searched with the payment as it was before the edit, since older finance records are found by
  // its date.
  const finances = findPaymentFinanceRecords(shell.storeFinances, record, payment);
  const saved = correctPaymentFinances(after, booked, finances);
  if (!(await replacePaidDebt(panel, after, { saved, removed: [] }))) return false;
  show({ paymentEdit: null, unfolded: { ...windows.unfolded, paymentId: payment.id } });
  shell.showNotification("Pago actualizado.");
  return true;
}
