import { toValidDate } from "../../../core/rules/text";
import type { DebtBook, DebtPanel } from "../debtPanel";
import { recordDebtPaymentWithoutFinance } from "../operations/recordDebtPaymentWithoutFinance";
import type { DebtInstallment, DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { openDebtPaymentDialog } from "./openDebtPaymentDialog";

const SECOND_TAP_MS = 600;

/**
 * Pays an installment and offers its receipt. Debts that don't appear in the finances are paid at once; for the others
 * a window asks where the money comes from.
 */
export async function payDebtInstallment(
  panel: DebtPanel,
  record: FinanceDebtRecord,
  installment: DebtInstallment,
): Promise<void> {
  const receipt = { prepareReceiptAfterSave: true };
  if (record.affectsFinance) openDebtPaymentDialog(panel, record, installment, "installment", receipt);
  else if (!wasJustPaid(panel.book)) {
    await recordDebtPaymentWithoutFinance(panel, record, installment, "installment", receipt);
  }
}

/**
 * Guards against a double tap, whose second tap would land on the next installment, which has moved into the place of
 * the first.
 */
function wasJustPaid({ getRecords }: DebtBook): boolean {
  const isNew = ({ appliedAt }: DebtPayment) => Math.abs(Date.now() - toValidDate(appliedAt).getTime()) < SECOND_TAP_MS;
  return getRecords().some(({ payments }) => payments.slice(0, 1).some(isNew));
}
