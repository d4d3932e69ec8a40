/*
 * Turns the terms of a loan into a monthly rate, the insurance of one month and a level
 * installment. The rate is a fraction and the insurance is rounded to the decimals of the money,
 * while the installment is rounded up. computeDebtInstallmentAmount is the entry for callers that
 * may have an agreed amount.
 */
import { getMoneyDecimals, roundMoney } from "../../../core/rules/money";
import { withoutDust } from "../../../core/rules/recordAmounts";
import { type DebtValues, toDebtAmount, toDebtCount } from "./debtAmounts";
import type { DebtRateType, InsuranceMode } from "./debtRecord";

/** The conditions that determine what a loan costs. */
export type LoanTerms = Pick<
  DebtValues,
  "annualRate" | "rateType" | "insuranceMode" | "monthlyInsurance" | "insuranceRate"
>;

/** Returns a fraction: 2 % is 0.02. */
export function toMonthlyInterestRate(percent: unknown, rateType: unknown = "effective_monthly"): number {
  const rate = toDebtAmount(percent) / 100;
  switch (rateType as DebtRateType) {
    case "effective_monthly":
    case "nominal_monthly":
      return rate;
    case "nominal_annual":
      return rate / 12;
    default:
      // Also takes unknown rate types. Months compound here: 24 % a year gives 1.24 ** (1 / 12) -
      // 1, about 0.0181, and not 0.02.
      return (1 + rate) ** (1 / 12) - 1;
  }
}

export function normalizeInsuranceMode(mode: unknown): InsuranceMode {
  // Unknown or missing modes become "fixed".
  return mode === "balance_percent" ? "balance_percent" : "fixed";
}

export function computeInstallmentInsurance(
  balance: number,
  insuranceMode: unknown,
  monthlyInsurance: number,
  insuranceRate: number,
  decimals = getMoneyDecimals(),
): number {
  // A share of 0.5 on a balance of 1,000,000 is 5,000. A fixed insurance doesn't depend on the
  // balance.
  const isShare = normalizeInsuranceMode(insuranceMode) === "balance_percent";
  return roundMoney(
    isShare ? (toDebtAmount(balance) * toDebtAmount(insuranceRate)) / 100 : toDebtAmount(monthlyInsurance),
    decimals,
  );
}

type Loan = LoanTerms & Pick<DebtValues, "principal" | "remainingInstallments">;

/**
 * A level installment, rounded up. Insurance on the balance is treated as interest, so that the installment stays the
 * same while both shares shrink.
 */
function computeAnnuityInstallment(loan: Loan, decimals: number): number {
  const balance = toDebtAmount(loan.principal);
  // At least one, since the count is a divisor below.
  const count = Math.max(1, toDebtCount(loan.remainingInstallments));
  if (!balance) return 0;
  const isShare = normalizeInsuranceMode(loan.insuranceMode) === "balance_percent";
  const insuranceRate = isShare ? toDebtAmount(loan.insuranceRate) / 100 : 0;
  const rate = toMonthlyInterestRate(loan.annualRate, loan.rateType) + insuranceRate;
  // A million at 2 % over 12 months gives 20,000 / (1 - 1.02 ** -12), about 94,559.6, which ends
  // up as 94,560. Without a rate the formula would be 0 / 0, so the balance is simply divided.
  const base = rate > 0 ? (balance * rate) / (1 - (1 + rate) ** -count) : balance / count;
  // Counted in the smallest unit, so that the ceiling works on the last decimal. Dust has to go
  // first, or a tiny remainder would add a whole unit.
  const smallestUnits = (base + (isShare ? 0 : toDebtAmount(loan.monthlyInsurance))) * 10 ** decimals;
  return Math.ceil(withoutDust(smallestUnits)) / 10 ** decimals;
}

/** The agreed installment, or with interest the one that follows from the rate. */
export function computeDebtInstallmentAmount(
  loan: Loan & Pick<DebtValues, "installmentAmount">,
  decimals = getMoneyDecimals(),
): number {
  const agreed = toDebtAmount(loan.installmentAmount);
  // An agreed amount gives way as soon as there is interest, even if it is stated.
  const hasInterest = toMonthlyInterestRate(loan.annualRate, loan.rateType) > 0;
  return agreed && !hasInterest ? agreed : computeAnnuityInstallment(loan, decimals);
}
