import { formatMoney } from "../../../core/rules/money";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { CreditRecord, PaymentDraft } from "../paymentActions";
import type { Payments } from "./usePayments";

interface PaymentDecisionSheetProps {
  layaway: CreditRecord;
  amount: number;
  payments: Payments;
  onClose: () => void;
}

/** Asks what a smaller amount is meant for while several instalments are left. */
export function PaymentDecisionSheet({ layaway, amount, payments, onClose }: PaymentDecisionSheetProps) {
  const isBusy = payments.isBusy(layaway);
  const pay = async (draft: Pick<PaymentDraft, "type" | "note">) => {
    await payments.actions.registerLayawayPayment(layaway, { amount, ...payments.getManner(layaway), ...draft });
    onClose();
  };
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Guardar abono"
      backLayerId="fiados:payment-decision"
      backLayerLabel="Guardar abono"
      backLayerPriority={930}
    >
      <div className="flex flex-col gap-4">
        <p className="font-semibold tabular-nums">Abono: {formatMoney(amount)}</p>
        <div className="flex flex-col gap-1.5">
          <QuorviSecondaryButton loading={isBusy} onClick={() => pay({ type: "capital", note: "Abono a capital" })}>
            Abono a capital
          </QuorviSecondaryButton>
          <p className="text-muted text-small">Reduce saldo y tiempo. La siguiente cuota mantiene su valor normal.</p>
        </div>
        <div className="flex flex-col gap-1.5">
          <QuorviPrimaryButton loading={isBusy} onClick={() => pay({ type: "installment", note: "Abono a cuotas" })}>
            Abono a cuotas
          </QuorviPrimaryButton>
          <p className="text-muted text-small">Paga las próximas cuotas completas o parciales hasta donde alcance.</p>
        </div>
      </div>
    </QuorviModal>
  );
}
