/*
 * Builds the summary lines of a payment as pairs of label and text. The balance comes from
 * applying the typed payment to the record, the same projection that the estimate for an excess
 * uses, so the two agree. Lines that don't fit the payment are written as false or empty and
 * filtered out at the end.
 */
import { formatMoney } from "../../../core/rules/money";
import type { PaymentFigures } from "../operations/paymentFigures";
import type { DebtPaymentForm } from "../records/debtForms";
import type { FinanceDebtRecord } from "../records/debtRecord";
import type { OpenDebtPayment } from "./openDebtPaymentDialog";
import { applyTypedPayment } from "./projectDebtPayment";

/** Says what a payment will do before it is confirmed. A debt without installments has no plan that it could change. */
export function describePayment(
  record: FinanceDebtRecord,
  payment: OpenDebtPayment,
  form: DebtPaymentForm,
  figures: PaymentFigures,
): [label: string, value: string][] {
  const { amount, base, excess } = figures;
  const hasPlan = record.installmentsEnabled;
  const isForCapital = payment.kind === "capital";
  const isShorter = form.overpayReduction === "capital_term";
  // The order here is the order on screen. Each condition leaves false in place of a text when its
  // line doesn't apply.
  const lines: [string, string | false][] = [
    ["Valor aplicado", formatMoney(amount)],
    ["Tipo", isForCapital && "Abono neto a capital"],
    ["Cuota base", hasPlan && !isForCapital && formatMoney(base)],
    ["Excedente", !isForCapital && excess > 0 && formatMoney(excess)],
    ["Saldo capital despues", formatMoney(applyTypedPayment(record, payment, form, figures).currentBalance)],
    ["Aplicacion", hasPlan && isForCapital && (isShorter ? "Reduce tiempo" : "Reduce cuota")],
    ["Destino excedente", excess > 0 && describeOverpayTarget(form)],
  ];
  // Also drops the empty text of an excess whose target isn't chosen yet.
  return lines.filter((line): line is [string, string] => Boolean(line[1]));
}

function describeOverpayTarget({ overpayTarget, overpayReduction }: DebtPaymentForm): string {
  if (overpayTarget === "next_installment") return "Abono a la siguiente cuota";
  if (!overpayTarget) return "";
  return `Abono a capital, reduce ${overpayReduction === "capital_term" ? "tiempo" : "cuota"}`;
}
