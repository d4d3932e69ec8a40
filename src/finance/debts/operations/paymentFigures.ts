import { matchShownAmount } from "../../../core/rules/money";
import { subtractAmount, withoutDust } from "../../../core/rules/recordAmounts";
import { isMoreThanShown } from "../../panel/operations/panelRecord";
import type { DebtShell } from "../debtPanel";
import { getDebtCurrentBalance, toDebtAmount } from "../records/debtAmounts";
import type { DebtPaymentForm } from "../records/debtForms";
import type { DebtInstallment, DebtPayment, DebtPaymentKind, FinanceDebtRecord } from "../records/debtRecord";
import { getDebtSchedule } from "../records/debtSchedules";
import { getDebtTotalDue } from "../records/interestSummary";
import { getInstallmentDue, getPendingInstallments } from "../records/loanSchedule";

export interface PaymentFigures {
  amount: number;
  /**
   * The most that can be paid. Paid directly towards the capital, a debt costs no further interest, so that it is less.
   */
  maximum: number;
  /** What the chosen installment still asks for. */
  base: number;
  excess: number;
}

/** The figures that the payment's window shows and checks, for the record as it is now. */
export function getPaymentFigures(
  record: FinanceDebtRecord,
  { kind, installment }: { kind: DebtPaymentKind; installment: DebtInstallment | null },
  typedAmount: unknown,
): PaymentFigures {
  const typed = toDebtAmount(typedAmount);
  const maximum = kind === "capital" ? getDebtCurrentBalance(record) : getDebtTotalDue(record);
  const base = Math.min(maximum, getAmountDue(record, installment) || maximum);
  const amount = [base, maximum].find((due) => matchShownAmount(typed, due) === due) ?? typed;
  return { amount, maximum, base, excess: getExcess(amount, base) };
}

/** Zero for somebody who pays exactly what the screen shows, even if that was rounded up. */
export const getExcess = (amount: number, due: number): number =>
  isMoreThanShown(amount, due) ? subtractAmount(amount, due) : 0;

/** What is due for this installment, or for the next pending one when this one is no longer pending. */
export function getAmountDue(record: FinanceDebtRecord, installment: DebtInstallment | null): number {
  const pending = getPendingInstallments(getDebtSchedule(record));
  const row = pending.find(({ index }) => index === installment?.index) ?? pending[0];
  return row ? getInstallmentDue(row) : record.installmentAmount;
}

/** How the amount above the installment is applied. Without such an amount it is the payment's own kind. */
export function getOverpayMode(
  kind: DebtPaymentKind,
  { overpayTarget, overpayReduction }: Pick<DebtPaymentForm, "overpayTarget" | "overpayReduction">,
): DebtPayment["mode"] {
  if (overpayTarget === "capital") return overpayReduction;
  if (overpayTarget === "next_installment") return "chain";
  return kind === "capital" ? overpayReduction : kind;
}

export const MORE_THAN_OWED = "El valor no puede superar el saldo pendiente.";

/** Why the payment can't be registered. The first reason is the one that the person reads. */
export function findPaymentRefusal(
  record: FinanceDebtRecord,
  { amount, maximum, excess }: PaymentFigures,
  form: DebtPaymentForm,
  { known, availableProfit, availableCapital }: Pick<DebtShell, "known" | "availableProfit" | "availableCapital">,
  applyToFinance: boolean,
): string | undefined {
  if (isMoreThanShown(amount, maximum)) return MORE_THAN_OWED;
  if (applyToFinance) {
    if (!form.source) return "Selecciona como aplicar este pago en Finanzas.";
    const parts = withoutDust(toDebtAmount(form.splitCapital) + toDebtAmount(form.splitProfit));
    if (record.direction === "charge") {
      if (form.source === "split" && parts !== toDebtAmount(form.amount)) {
        return "La division entre capital y ganancias debe coincidir con el valor recibido.";
      }
    } else if (known === "nothing") {
      return "Quorvi aún calcula lo disponible. Intenta de nuevo en unos segundos.";
    } else if (form.source === "profit" && isMoreThanShown(amount, availableProfit)) {
      return "No tienes suficiente ganancia disponible.";
    } else if (form.source === "capital" && isMoreThanShown(amount, availableCapital)) {
      return "No tienes suficiente capital disponible.";
    }
  }
  if (record.installmentsEnabled && excess > 0 && !form.overpayTarget) {
    return "Elige como aplicar el excedente del pago.";
  }
  return undefined;
}
