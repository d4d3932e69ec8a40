import { firstText, toText } from "../../../core/rules/text";
import { cashWallet } from "../../wallets/paymentWallets";
import type { DebtContactFields } from "../debtPanel";
import type {
  DebtPayment,
  DebtRateType,
  FinanceApplication,
  FinanceDebtRecord,
  InsuranceMode,
  OverpayMode,
} from "./debtRecord";

/** The form while it is being filled in: its numbers are still texts. */
export interface DebtForm {
  /** The id of the debt that is edited; empty for a new one. */
  id: string;
  direction: FinanceDebtRecord["direction"];
  mode: FinanceDebtRecord["mode"];
  installmentsEnabled: boolean;
  name: string;
  principal: string;
  installmentAmount: string;
  remainingInstallments: string;
  totalInstallments: string;
  paidInstallments: string;
  annualRate: string;
  rateType: DebtRateType;
  insuranceMode: InsuranceMode;
  monthlyInsurance: string;
  insuranceRate: string;
  contactId: string;
  contactName: string;
  contactPhone: string;
  contactEmail: string;
  contactDocument: string;
  interestAsProfit: boolean;
  affectsFinance: boolean;
  financeApplication: FinanceApplication;
  startDate: string;
  nextDueDate: string;
}

export const emptyDebtForm: DebtForm = {
  id: "",
  direction: "debt",
  mode: "simple",
  installmentsEnabled: true,
  name: "",
  principal: "",
  installmentAmount: "",
  remainingInstallments: "",
  totalInstallments: "",
  paidInstallments: "",
  annualRate: "",
  rateType: "effective_monthly",
  insuranceMode: "fixed",
  monthlyInsurance: "",
  insuranceRate: "",
  contactId: "",
  contactName: "",
  contactPhone: "",
  contactEmail: "",
  contactDocument: "",
  interestAsProfit: false,
  affectsFinance: false,
  financeApplication: "ask",
  startDate: "",
  nextDueDate: "",
};

export const emptyDebtContact: DebtContactFields = { id: "", name: "", phone: "", email: "", document: "" };

/** What is typed and chosen for a payment. Which payment it is stands in the panel's open windows. */
export interface DebtPaymentForm {
  amount: string;
  /** The balance in the finances; empty until the person chooses. */
  source: string;
  splitCapital: string;
  splitProfit: string;
  overpayTarget: DebtPayment["overpayTarget"];
  overpayReduction: Exclude<OverpayMode, "chain">;
  /** The account that the money leaves, or comes into. */
  walletId: string;
  /** The turn whose drawer cash leaves, or comes into. */
  shiftId?: string;
}

export const emptyDebtPaymentDialog: DebtPaymentForm = {
  amount: "",
  source: "profit",
  splitCapital: "",
  splitProfit: "",
  overpayTarget: "",
  overpayReduction: "capital_term",
  walletId: cashWallet.id,
};

export const emptyBalanceIncreaseDialog = { amount: "", note: "" };

const CONTACT_LENGTHS = {
  contactId: 120,
  contactName: 160,
  contactPhone: 40,
  contactEmail: 160,
  contactDocument: 80,
} as const;

/** Whom a debt is with. */
export type DebtContact = Pick<FinanceDebtRecord, keyof typeof CONTACT_LENGTHS>;
const CONTACT_FIELDS = Object.keys(CONTACT_LENGTHS) as (keyof DebtContact)[];

export function pickDebtContactFields(form: { readonly [Field in keyof DebtContact]?: unknown }): DebtContact {
  const fields = CONTACT_FIELDS.map((field) => [field, firstText(form[field]).slice(0, CONTACT_LENGTHS[field])]);
  return Object.fromEntries(fields) as DebtContact;
}

export function hasDebtContactChanged(record: DebtContact, form: DebtContact): boolean {
  const typed = pickDebtContactFields(form);
  return CONTACT_FIELDS.some((field) => typed[field] !== record[field].trim());
}

const CONDITIONS = [
  ...["direction", "mode", "installmentsEnabled", "name", "principal", "installmentAmount", "remainingInstallments"],
  ...["totalInstallments", "paidInstallments", "annualRate", "rateType", "insuranceMode", "monthlyInsurance"],
  ...["insuranceRate", "interestAsProfit", "affectsFinance", "financeApplication", "startDate", "nextDueDate"],
] as (keyof DebtForm)[];

/**
 * Compares a form with itself at the time when it was opened. The contact is left out, since changing it doesn't begin
 * the debt anew.
 */
export function buildDebtFormSnapshot(form: DebtForm): string {
  const values = CONDITIONS.map((field) => form[field]);
  return JSON.stringify(values.map((value) => (typeof value === "boolean" ? value : toText(value).trim())));
}
