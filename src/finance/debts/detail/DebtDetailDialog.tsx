/*
 * Puts together the window of one debt: its state, the buttons for raising, paying and exporting,
 * and below them its movements. Apart from working out which payment to offer, it keeps no state
 * and calculates nothing. The buttons change the panel's windows or hand the panel to a function,
 * and the dialog is drawn anew from the record it is given.
 */
import { FileDown, HandCoins, TrendingUp } from "lucide-react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { DebtPanel } from "../debtPanel";
import { saveDebtStatementPdf } from "../files/saveDebtStatementPdf";
import { openDebtPaymentDialog } from "../payment/openDebtPaymentDialog";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { getUpcomingInstallments } from "../records/debtSchedules";
import { BalanceIncreases, Payments, PendingInstallments } from "./DebtMovements";
import { DebtStateCard } from "./DebtStateCard";

interface DebtDetailDialogProps {
  panel: DebtPanel;
  record: FinanceDebtRecord;
}

/** One debt with everything that can be done with it. */
export function DebtDetailDialog({ panel, record }: DebtDetailDialogProps) {
  const { id, direction, installmentsEnabled, currentBalance } = record;
  // Any running action on the statement blocks the export button, but it shows as loading only
  // during a download, not while a statement is opened or shared.
  const { statementAction } = panel.windows;
  const pay = () => {
    // Without an upcoming installment the destructured value would be undefined; the default turns
    // it into the null that stands for "no installment" in the payment window.
    const [next = null] = getUpcomingInstallments(record);
    // A debt with fixed installments offers the next one. A debt paid freely offers a partial
    // payment instead.
    openDebtPaymentDialog(panel, record, next, installmentsEnabled ? "installment" : "partial");
  };
  // The id as key on `Payments` makes React start it afresh for another debt. Without it, older
  // payments unfolded for one debt would stay unfolded for the next.
  return (
    <QuorviModal
      isOpen
      mobileFull
      title={record.name}
      maxWidth="sm:max-w-2xl"
      bodyClassName="flex flex-col gap-4"
      backLayerId="finance:debt-detail"
      backLayerLabel="Detalle deuda"
      backLayerPriority={930}
      onClose={() => panel.show({ detailId: "" })}
    >
      <DebtStateCard panel={panel} record={record} />
      <div className="flex flex-wrap gap-2 *:flex-auto">
        <QuorviSecondaryButton
          icon={TrendingUp}
          onClick={() => panel.show({ increase: { debtId: id, adjustment: null } })}
        >
          Aumentar
        </QuorviSecondaryButton>
        <QuorviPrimaryButton icon={HandCoins} disabled={!currentBalance} onClick={pay}>
          {direction === "charge" ? "Recibir" : "Pagar"}
        </QuorviPrimaryButton>
        <QuorviSecondaryButton
          icon={FileDown}
          disabled={statementAction !== ""}
          loading={statementAction === "download"}
          onClick={() => saveDebtStatementPdf(panel)}
        >
          Exportar PDF
        </QuorviSecondaryButton>
      </div>
      <BalanceIncreases panel={panel} record={record} />
      <Payments key={id} panel={panel} record={record} />
      <PendingInstallments panel={panel} record={record} />
    </QuorviModal>
  );
}
