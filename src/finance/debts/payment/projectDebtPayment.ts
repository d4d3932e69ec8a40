import { formatMoney } from "../../../core/rules/money";
import { countParts } from "../../../core/rules/rounding";
import { getOverpayMode, type PaymentFigures } from "../operations/paymentFigures";
import type { DebtPaymentForm } from "../records/debtForms";
import { applyDebtPayment } from "../records/debtPayments";
import type { FinanceDebtRecord } from "../records/debtRecord";
import type { OpenDebtPayment } from "./openDebtPaymentDialog";

/** The debt as it would be after the payment. An excess counts only once the person has said what it is for. */
export function applyTypedPayment(
  record: FinanceDebtRecord,
  { kind, installment }: OpenDebtPayment,
  form: DebtPaymentForm,
  { amount, base }: PaymentFigures,
): FinanceDebtRecord {
  const isDecided = kind === "capital" || form.overpayTarget !== "";
  const counted = isDecided ? amount : Math.min(amount, base);
  if (!counted) return record;
  const overpayMode = getOverpayMode(kind, form);
  return applyDebtPayment(record, { amount: counted, installment, kind, overpayMode }, record.storeId);
}

/** Says in a few words how paying more than the installment changes the plan. */
export function projectDebtPayment(
  record: FinanceDebtRecord,
  payment: OpenDebtPayment,
  form: DebtPaymentForm,
  figures: PaymentFigures,
): { label: string; value: string } {
  const after = applyTypedPayment(record, payment, form, figures);
  switch (getOverpayMode(payment.kind, form)) {
    case "capital_payment":
      return { label: "Nueva cuota estimada", value: formatMoney(after.currentBalance && after.installmentAmount) };
    case "capital_term": {
      // The installment that is paid anyway isn't counted as saved.
      const due = record.remainingInstallments - (payment.kind === "capital" ? 0 : 1);
      const saved = Math.max(0, due - after.remainingInstallments);
      return { label: "Tiempo estimado ahorrado", value: saved === 1 ? "1 cuota" : `${saved} cuotas` };
    }
    default: {
      const covered = Math.floor(countParts(figures.amount, record.installmentAmount || 1));
      return { label: "Cuotas cubiertas", value: String(covered || 1) };
    }
  }
}
