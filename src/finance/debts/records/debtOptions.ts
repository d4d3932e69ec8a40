/*
 * Holds the Spanish texts for the choices that a person makes about debts, charges and their
 * payments. Maps typed by a record's own type must name each of its values, so a value added there
 * doesn't compile until it has a text here. The others are constants whose keys define the choices
 * themselves.
 */
import type { DebtRateType, FinanceApplication, InsuranceMode, OverpayMode } from "./debtRecord";

/** The choices on the debts' screens. The keys are the values that records hold. */
export const debtSections = { debts: "Mis deudas", charges: "Mis cobros" } as const;

export const debtRateTypes: Record<DebtRateType, { label: string; shortLabel: string }> = {
  effective_monthly: { label: "Efectiva mensual", shortLabel: "EM" },
  effective_annual: { label: "Efectiva anual", shortLabel: "EA" },
  nominal_monthly: { label: "Nominal mensual", shortLabel: "NM" },
  nominal_annual: { label: "Nominal anual", shortLabel: "NA" },
};

export const debtInsuranceModes: Record<InsuranceMode, { label: string; description: string }> = {
  fixed: { label: "Valor fijo", description: "Cobra el mismo valor de seguro en cada cuota." },
  balance_percent: {
    label: "% sobre el saldo",
    description: "Recalcula el seguro sobre el saldo de capital y mantiene fija la cuota mensual.",
  },
};

/**
 * A new debt form starts with "ask".
 */
export const debtFinanceApplications: Record<FinanceApplication, string> = {
  capital: "Capital",
  profit: "Ganancias",
  ask: "Preguntar siempre",
};

export const debtPaymentSources = { profit: "Ganancias", capital: "Capital" } as const;

export const chargeIncomeSources = {
  profit: "Entrar a ganancias",
  capital: "Entrar a capital",
  split: "Dividir ingreso",
  none: "Ninguno",
} as const;

export const creditChargeIncomeSources = {
  all_capital: "Todo a capital",
  all_profit: "Todo a ganancias",
  capital_interest: "Capital a capital e intereses a ganancias",
  interest_only: "Solo intereses como ganancias",
  none: "Ninguno",
} as const;

/**
 * The keys are the two targets that a stored payment may hold; another value is read as empty.
 */
export const overpayTargets = {
  capital: "Excedente como abono a capital",
  next_installment: "Excedente como abono a siguiente cuota",
} as const;

/**
 * "chain" is left out because it passes the excess on to the next installments instead of lowering
 * the capital ahead of them.
 */
export const capitalReductionModes: Record<Exclude<OverpayMode, "chain">, string> = {
  capital_term: "Reduccion de tiempo",
  capital_payment: "Reduccion de cuota",
};

/**
 * "all" exists only for filtering; the other two keys are modes of a debt.
 */
export const debtTypeFilters = { all: "Todos", simple: "Simples", credit: "Completos" } as const;
