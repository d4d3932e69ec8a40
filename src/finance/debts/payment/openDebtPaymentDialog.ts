/*
 * Opens the payment dialog by writing to the panel's window state, and works out the values its
 * form begins with.
 */
import { roundMoney } from "../../../core/rules/money";
import type { DebtPanel, OpenDebtWindows } from "../debtPanel";
import { getPaymentFigures } from "../operations/paymentFigures";
import { type DebtPaymentForm, emptyDebtPaymentDialog } from "../records/debtForms";
import type { DebtInstallment, DebtPaymentKind, FinanceDebtRecord } from "../records/debtRecord";

/**
 * Taken from the window state itself, so the dialog and the state can't drift apart.
 */
export type OpenDebtPayment = NonNullable<OpenDebtWindows["payment"]>;

export function openDebtPaymentDialog(
  { show }: Pick<DebtPanel, "show">,
  { id: debtId }: FinanceDebtRecord,
  installment: DebtInstallment | null,
  kind: DebtPaymentKind = "installment",
  { prepareReceiptAfterSave = false } = {},
): void {
  show({ payment: { debtId, installment, kind, prepareReceiptAfterSave } });
}

/**
 * Suggests the amount that is due. For a payment towards the capital, or for a debt without installments, the field
 * stays empty.
 */
export function fillPaymentForm(record: FinanceDebtRecord, payment: OpenDebtPayment): DebtPaymentForm {
  // No amount is typed yet; only the base is needed here.
  const { base } = getPaymentFigures(record, payment, "");
  const isAmountKnown = record.installmentsEnabled && payment.kind !== "capital" && base > 0;
  return {
    ...emptyDebtPaymentDialog,
    amount: isAmountKnown ? String(roundMoney(base)) : "",
    source: getConfiguredSource(record),
  };
}

/** Empty when the record has the person choose each time. */
function getConfiguredSource(record: FinanceDebtRecord): string {
  const { affectsFinance, financeApplication, direction, mode, interestAsProfit } = record;
  // Comes before the question of "ask", so a record outside the finances gets "none" whatever its
  // other settings say.
  if (!affectsFinance) return "none";
  if (financeApplication === "ask") return "";
  // These use the setting itself as source. Charges on credit go on to names of their own below.
  if (direction === "debt" || mode === "simple") return financeApplication;
  if (financeApplication === "profit") return "all_profit";
  return interestAsProfit ? "capital_interest" : "all_capital";
}
