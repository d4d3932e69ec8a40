import type { DebtPayment, PaymentSplit } from "./debtRecord";

type PaymentManner = Pick<DebtPayment, "kind" | "mode" | "overpayTarget">;

/** What it brings above an installment, or all of it, lowers the debt at once. */
export function isCapitalPayment({ kind, mode, overpayTarget }: PaymentManner): boolean {
  return kind === "capital" || overpayTarget === "capital" || mode === "capital_payment" || mode === "capital_term";
}

export function getPaymentCapital(payment: DebtPayment): number {
  const { capitalApplied, capital = 0, overAmount } = payment;
  return capitalApplied ?? capital + (isCapitalPayment(payment) ? overAmount : 0);
}

export const getPaymentInterest = ({ interestApplied, interest }: DebtPayment): number =>
  interestApplied ?? interest ?? 0;

export const getPaymentInsurance = ({ insuranceApplied, insurance }: DebtPayment): number =>
  insuranceApplied ?? insurance ?? 0;

/** Null where it has to be worked out anew, as after an edit. */
export function getStoredSplit(payment: DebtPayment): PaymentSplit | null {
  if (payment.capitalApplied === undefined && payment.capital === undefined) return null;
  return {
    capital: getPaymentCapital(payment),
    interest: getPaymentInterest(payment),
    insurance: getPaymentInsurance(payment),
  };
}

export function stripPaymentSplit(payment: DebtPayment): DebtPayment {
  const { capital, capitalApplied, interest, interestApplied, insurance, insuranceApplied, ...rest } = payment;
  return rest;
}
