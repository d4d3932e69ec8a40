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
      return (1 + rate) ** (1 / 12) - 1;
  }
}

export function normalizeInsuranceMode(mode: unknown): InsuranceMode {
  return mode === "balance_percent" ? "balance_percent" : "fixed";
}

export function computeInstallmentInsurance(
  balance: number,
  insuranceMode: unknown,
  monthlyInsurance: number,
  insuranceRate: number,
  decimals = getMoneyDecimals(),
): number {
  const isShare = normalizeInsuranceMode(insuranceMode) === "balance_percent";
  return roundMoney(
    isShare ? (toDebtAmount(balance) * toDebtAmount(insuranceRate)) / 100 : toDebtAmount(monthlyInsurance),
    decimals,
  );
}

/**
 * A level installment, rounded up. Insurance on the balance is treated as interest, so that the installment stays the
 * same while both shares shrink.
 */
function computeAnnuityInstallment(
  balance: number,
  installments: number,
  monthlyInterestRate: number,
  insuranceMode: unknown,
  monthlyInsurance: number,
  insuranceRate: number,
  decimals: number,
): number {
  const count = toDebtCount(installments);
  if (!toDebtAmount(balance) || !count) return 0;
  const isShare = normalizeInsuranceMode(insuranceMode) === "balance_percent";
  const rate = toDebtAmount(monthlyInterestRate) + (isShare ? toDebtAmount(insuranceRate) / 100 : 0);
  const base = rate > 0 ? (balance * rate) / (1 - (1 + rate) ** -count) : balance / count;
  const smallestUnits = (base + (isShare ? 0 : toDebtAmount(monthlyInsurance))) * 10 ** decimals;
  return Math.ceil(withoutDust(smallestUnits)) / 10 ** decimals;
}

/** Without interest, the agreed installment. With interest, it follows from the rate. */
export function computeDebtInstallmentAmount(
  loan: LoanTerms & Pick<DebtValues, "principal" | "remainingInstallments" | "installmentAmount">,
  decimals = getMoneyDecimals(),
): number {
  const rate = toMonthlyInterestRate(loan.annualRate, loan.rateType);
  const agreed = toDebtAmount(loan.installmentAmount);
  if (agreed && !rate) return agreed;
  return computeAnnuityInstallment(
    toDebtAmount(loan.principal),
    Math.max(1, toDebtCount(loan.remainingInstallments)),
    rate,
    loan.insuranceMode,
    toDebtAmount(loan.monthlyInsurance),
    toDebtAmount(loan.insuranceRate),
    decimals,
  );
}
