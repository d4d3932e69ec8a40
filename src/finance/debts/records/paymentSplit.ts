/*
 * Reads how a payment divides into capital, interest and insurance. In each share the applied
 * value comes before the stated one, even when it is 0. Stripping the split makes getStoredSplit
 * return null.
 */
import type { DebtPayment, PaymentSplit } from "./debtRecord";

type PaymentManner = Pick<DebtPayment, "kind" | "mode" | "overpayTarget">;

/** These modes lower the capital at once, for a shorter term or smaller installments. */
export const isCapitalMode = (mode: DebtPayment["mode"]): boolean =>
  mode === "capital_payment" || mode === "capital_term";

export const isCapitalPayment = ({ kind, mode, overpayTarget }: PaymentManner): boolean =>
  kind === "capital" || overpayTarget === "capital" || isCapitalMode(mode);

export function getPaymentCapital(payment: DebtPayment): number {
  const { capitalApplied, capital = 0, overAmount } = payment;
  // The excess counts as capital only in a capital payment without an applied value: 100 capital
  // and 50 over make 150, otherwise 100.
  return capitalApplied ?? capital + (isCapitalPayment(payment) ? overAmount : 0);
}

export const getPaymentInterest = ({ interestApplied, interest }: DebtPayment): number =>
  interestApplied ?? interest ?? 0;

export const getPaymentInsurance = ({ insuranceApplied, insurance }: DebtPayment): number =>
  insuranceApplied ?? insurance ?? 0;

/** Null when the split has to be calculated anew, as after an edit. */
export function getStoredSplit(payment: DebtPayment): PaymentSplit | null {
  // The capital alone decides; interest or insurance without it is no split.
  if (payment.capitalApplied === undefined && payment.capital === undefined) return null;
  return {
    capital: getPaymentCapital(payment),
    interest: getPaymentInterest(payment),
    insurance: getPaymentInsurance(payment),
  };
}

export function stripPaymentSplit(payment: DebtPayment): DebtPayment {
  // The keys are removed, not set to 0, since a 0 would pass for a stored split.
  const { capital, capitalApplied, interest, interestApplied, insurance, insuranceApplied, ...rest } = payment;
  return rest;
}
