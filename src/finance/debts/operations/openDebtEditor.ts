import { roundMoney } from "../../../core/rules/money";
import type { DebtPanel } from "../debtPanel";
import { getDebtInitialBalance } from "../records/debtAmounts";
import { toDateInputValue } from "../records/debtDisplay";
import {
  buildDebtFormSnapshot,
  type DebtForm,
  hasDebtContactChanged,
  pickDebtContactFields,
} from "../records/debtForms";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { countDebtInstallments } from "../records/loanSchedule";
import { findDebt } from "./bookedDebts";

export function openDebtEditor({ show }: Pick<DebtPanel, "show">, { id }: FinanceDebtRecord): void {
  if (id) show({ form: id });
}

/** Fills the form as if the debt began today: none of its installments is paid. */
export function fillDebtForm(record: FinanceDebtRecord): DebtForm {
  const { id, direction, mode, installmentsEnabled, name, rateType, insuranceMode } = record;
  const { interestAsProfit, affectsFinance, financeApplication } = record;
  const count = installmentsEnabled ? String(Math.max(1, countDebtInstallments(record))) : "";
  return {
    id,
    direction,
    mode,
    installmentsEnabled,
    name,
    rateType,
    insuranceMode,
    interestAsProfit,
    affectsFinance,
    financeApplication,
    ...pickDebtContactFields(record),
    principal: String(roundMoney(getDebtInitialBalance(record))),
    installmentAmount: installmentsEnabled ? String(roundMoney(record.installmentAmount)) : "",
    remainingInstallments: count,
    totalInstallments: count,
    paidInstallments: "0",
    annualRate: String(record.annualRate),
    monthlyInsurance: record.monthlyInsurance ? String(roundMoney(record.monthlyInsurance)) : "",
    insuranceRate: record.insuranceRate ? String(record.insuranceRate) : "",
    startDate: toDateInputValue(record.startDate),
    nextDueDate: toDateInputValue(record.nextDueDate),
  };
}

/** Taken when the form opens, so that saving can tell a changed contact from changed conditions. */
export const takeEditSnapshot = (form: DebtForm): string => `${form.id}:${buildDebtFormSnapshot(form)}`;

/** Where nobody has chosen another contact in the form, it takes what another device may have corrected since. */
export function keepPresentContact({ book }: Pick<DebtPanel, "book">, form: DebtForm, opened: DebtForm): DebtForm {
  const present = findDebt(book, form.id);
  const isChosen = hasDebtContactChanged(pickDebtContactFields(opened), form);
  return present && !isChosen ? { ...form, ...pickDebtContactFields(present) } : form;
}
