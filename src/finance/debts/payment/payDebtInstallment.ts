import { toValidDate } from "../../../core/rules/text";
import type { DebtBook, DebtPanel } from "../debtPanel";
import { recordDebtPaymentWithoutFinance } from "../operations/recordDebtPaymentWithoutFinance";
import type { DebtInstallment, DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { openDebtPaymentDialog } from "./openDebtPaymentDialog";

const SECOND_TAP_MS = 600;

/** Pays an installment, with a receipt after it: at once where the finances know nothing of the debt, else they are asked about. */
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

/** Many tap twice. Where the paid installment stood, the second tap finds the next one, or that of another debt. */
function wasJustPaid({ getRecords }: DebtBook): boolean {
  const isNew = ({ appliedAt }: DebtPayment) => Math.abs(Date.now() - toValidDate(appliedAt).getTime()) < SECOND_TAP_MS;
  return getRecords().some(({ payments }) => payments.slice(0, 1).some(isNew));
}
