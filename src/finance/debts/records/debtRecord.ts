/** Money that the store owes ("debt"), or that others owe it ("charge"). */
export interface FinanceDebtRecord {
  id: string;
  storeId: string;
  direction: "debt" | "charge";
  name: string;
  /** A loan with interest and insurance, or a sum in equal parts. */
  mode: "simple" | "credit";
  /** False where each pays what it can, when it can. */
  installmentsEnabled: boolean;
  /** With what was added since. */
  principal: number;
  initialBalance: number;
  currentBalance: number;
  /** Of the next installment; 0 without installments, like the counts. */
  installmentAmount: number;
  remainingInstallments: number;
  totalInstallments: number;
  /** Before anything was added or paid ahead. */
  originalTotalInstallments: number;
  paidInstallments: number;
  /** In percent, in the unit of `rateType`. */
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
  /** Whether its payments show up in the finances. */
  affectsFinance: boolean;
  financeApplication: FinanceApplication;
  startDate: string;
  nextDueDate: string;
  installmentSchedule: readonly DebtInstallment[];
  /** The newest first, like the increases. */
  payments: readonly DebtPayment[];
  balanceAdjustments: readonly DebtBalanceAdjustment[];
  createdAt: string;
  updatedAt: string;
  /** The version that the cloud has confirmed; empty until then. */
  cloudUpdatedAt: string;
  cloudSyncPending: boolean;
  revisionId: string;
  /** How often it began anew with other conditions. */
  resetCount: number;
  lastResetAt: string;
}

export type DebtRateType = "effective_monthly" | "effective_annual" | "nominal_monthly" | "nominal_annual";
export type InsuranceMode = "fixed" | "balance_percent";
export type FinanceApplication = "capital" | "profit" | "ask";

/** What money was for. */
export interface PaymentSplit {
  capital: number;
  interest: number;
  insurance: number;
}

export interface DebtInstallment {
  id: string;
  /** From 1. */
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
  /** What was paid of it while it is still pending: see `getInstallmentDue`. */
  received?: PaymentSplit;
  /** Among those still to pay: 1 is the next. */
  sequenceIndex?: number;
}

export type DebtPaymentKind = "installment" | "partial" | "capital";
/** What happens with more than an installment: a shorter term, smaller installments, or the next ones paid. */
export type OverpayMode = "capital_term" | "capital_payment" | "chain";

export interface DebtPayment {
  id: string;
  amount: number;
  /** Of the installment that it was for. */
  scheduledAmount: number;
  overAmount: number;
  /** Where it went in the finances, or "none". */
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

/** More is owed than before. */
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

/** On its way to another store, without what ties it to its own. */
export interface DebtTransferItem extends Omit<FinanceDebtRecord, "id" | "storeId" | "cloudUpdatedAt"> {
  /** Its id there. */
  sourceId: string;
}
