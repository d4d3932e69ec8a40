/** Money that the store owes ("debt") or that it is owed ("charge"). */
export interface FinanceDebtRecord {
  id: string;
  storeId: string;
  direction: "debt" | "charge";
  name: string;
  /** "credit" is a loan with interest and insurance, "simple" an amount without either. */
  mode: "simple" | "credit";
  /** False when payments of any size are made at any time. */
  installmentsEnabled: boolean;
  /** The original amount and everything added since. */
  principal: number;
  initialBalance: number;
  currentBalance: number;
  /** What the next installment asks for; 0 without installments, like the counts. */
  installmentAmount: number;
  remainingInstallments: number;
  totalInstallments: number;
  /** The number of installments before anything was added or paid ahead. */
  originalTotalInstallments: number;
  paidInstallments: number;
  /** In percent, for the period that `rateType` names. */
  annualRate: number;
  rateType: DebtRateType;
  insuranceMode: InsuranceMode;
  monthlyInsurance: number;
  insuranceRate: number;
  contactId: string;
  contactName: string;
  contactPhone: string;
  contactEmail: string;
  contactDocument: string;
  interestAsProfit: boolean;
  /** Whether its payments appear in the store's finances. */
  affectsFinance: boolean;
  financeApplication: FinanceApplication;
  startDate: string;
  nextDueDate: string;
  installmentSchedule: readonly DebtInstallment[];
  /** Newest first, like the increases. */
  payments: readonly DebtPayment[];
  balanceAdjustments: readonly DebtBalanceAdjustment[];
  createdAt: string;
  updatedAt: string;
  /** The version that the cloud has confirmed last; empty before the first time. */
  cloudUpdatedAt: string;
  cloudSyncPending: boolean;
  revisionId: string;
  /** How often the debt began anew with other conditions. */
  resetCount: number;
  lastResetAt: string;
}

export type DebtRateType = "effective_monthly" | "effective_annual" | "nominal_monthly" | "nominal_annual";
export type InsuranceMode = "fixed" | "balance_percent";
export type FinanceApplication = "capital" | "profit" | "ask";

/** How an amount divides into capital, interest and insurance. */
export interface PaymentSplit {
  capital: number;
  interest: number;
  insurance: number;
}

export interface DebtInstallment {
  id: string;
  /** Counted from 1. */
  index: number;
  dueDate: string;
  amount: number;
  capital: number;
  interest: number;
  insurance: number;
  balanceBefore: number;
  balanceAfter: number;
  status: "pending" | "paid";
  paidAt: string;
  paymentId: string;
  /** What has been paid of an installment that is still pending: see `getInstallmentDue`. */
  received?: PaymentSplit;
  /** The position among the pending installments: 1 is the next. */
  sequenceIndex?: number;
}

export type DebtPaymentKind = "installment" | "partial" | "capital";
/**
 * How the part above an installment is used: to shorten the term, to lower the installments, or to pay the next ones.
 */
export type OverpayMode = "capital_term" | "capital_payment" | "chain";

export interface DebtPayment {
  id: string;
  amount: number;
  /** What the installment asked for that the payment was for. */
  scheduledAmount: number;
  overAmount: number;
  /** The balance in the finances that the money left or entered, or "none". */
  source: string;
  kind: DebtPaymentKind;
  mode: DebtPaymentKind | OverpayMode;
  overpayTarget: "" | "capital" | "next_installment";
  note: string;
  date: string;
  appliedAt: string;
  installmentIndex: number | "";
  dueDate: string;
  capital?: number;
  capitalApplied?: number;
  interest?: number;
  interestApplied?: number;
  insurance?: number;
  insuranceApplied?: number;
  balanceBefore: number;
  balanceAfter: number;
  paidInstallmentsApplied: number;
  editedAt?: string;
}

/** An amount that was added to the debt later. */
export interface DebtBalanceAdjustment {
  id: string;
  amount: number;
  note: string;
  date: string;
  appliedAt: string;
  balanceBefore: number;
  balanceAfter: number;
  editedAt?: string;
}

/** A debt on its way to another store, without the fields that tie it to its own. */
export interface DebtTransferItem extends Omit<FinanceDebtRecord, "id" | "storeId" | "cloudUpdatedAt"> {
  /** The id of the debt in the store that it comes from. */
  sourceId: string;
}
