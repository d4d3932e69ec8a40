import { toValidDate } from "../../../core/rules/text";
import type { DebtPanel } from "../debtPanel";
import { findDebt } from "../operations/bookedDebts";
import { recordDebtPaymentWithoutFinance } from "../operations/recordDebtPaymentWithoutFinance";
import type { DebtInstallment, FinanceDebtRecord } from "../records/debtRecord";
import { openDebtPaymentDialog } from "./openDebtPaymentDialog";

const SECOND_TAP_MS = 1_000;

/** Pays an installment, with a receipt after it: at once where the finances know nothing of the debt, else they are asked about. */
export async function payDebtInstallment(
  panel: DebtPanel,
  record: FinanceDebtRecord,
  installment: DebtInstallment,
): Promise<void> {
  const receipt = { prepareReceiptAfterSave: true };
  if (record.affectsFinance) openDebtPaymentDialog(panel, record, installment, "installment", receipt);
  else if (!wasJustPaid(findDebt(panel.book, record.id))) {
    await recordDebtPaymentWithoutFinance(panel, record, installment, "installment", receipt);
  }
}

/** Many tap twice, and where the first installment stood, the second tap finds the next one. */
function wasJustPaid(record: FinanceDebtRecord | undefined): boolean {
  const [newest] = record?.payments ?? [];
  return newest !== undefined && Math.abs(Date.now() - toValidDate(newest.appliedAt).getTime()) < SECOND_TAP_MS;
}
