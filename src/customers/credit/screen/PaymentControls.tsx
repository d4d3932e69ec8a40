import { ChevronDown } from "lucide-react";
import { parseMoneyInput } from "../../../core/rules/money";
import { toAmount } from "../../../core/rules/recordAmounts";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviFloatingNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { getLayawayRemainingBalance, hasLayawayInstallmentPlan } from "../layawayPayments";
import { type CreditRecord, readPaymentDraft } from "../paymentActions";
import { PaymentMethodField } from "./PaymentMethodField";
import type { Payments } from "./usePayments";

interface PaymentControlsProps {
  layaway: CreditRecord;
  payments: Payments;
  /** Called when only the customer can tell what the amount is for. */
  onAsk: (amount: number) => void;
}

/** Takes the next instalment, another amount, or the whole debt. */
export function PaymentControls({ layaway, payments, onAsk }: PaymentControlsProps) {
  const { actions, changeForm, cashDrawers } = payments;
  const form = payments.getForm(layaway);
  const isBusy = payments.isBusy(layaway);
  const hasPlan = hasLayawayInstallmentPlan(layaway);
  const { paymentMethod, isJustPaid } = form;
  const manner = payments.getManner(layaway);
  const typed = parseMoneyInput(form.amount);
  const save = () => {
    const draft = readPaymentDraft(layaway, typed);
    return draft ? actions.registerLayawayPayment(layaway, { ...draft, ...manner }) : onAsk(typed);
  };
  const payInstallment = () => {
    const amount = Math.min(toAmount(layaway.installmentValue), getLayawayRemainingBalance(layaway));
    return actions.registerLayawayPayment(layaway, { amount, type: "installment", note: "Pago cuota", ...manner });
  };
  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-center justify-between gap-3">
        {hasPlan && (
          <button
            type="button"
            aria-expanded={form.isOtherAmount}
            onClick={() => changeForm(layaway, { isOtherAmount: !form.isOtherAmount })}
            className="flex min-h-9 shrink-0 items-center gap-1 text-muted text-small hover:text-ink pointer-coarse:min-h-11"
          >
            Abono diferente
            <ChevronDown size={16} aria-hidden className={form.isOtherAmount ? "rotate-180" : ""} />
          </button>
        )}
        <PaymentMethodField
          id={`fiados:payment-method:${layaway.id}`}
          method={paymentMethod}
          onChange={(method) => changeForm(layaway, { paymentMethod: method })}
          transferAccountName={payments.transferAccountName}
          disabled={isBusy}
        />
      </div>
      {cashDrawers && paymentMethod === "Efectivo" && (
        <QuorviSelect
          modalTitle={cashDrawers.title}
          options={cashDrawers.options}
          value={payments.getDrawer(layaway)}
          disabled={isBusy}
          onChange={(shiftId) => changeForm(layaway, { shiftId })}
        />
      )}
      {(!hasPlan || form.isOtherAmount) && (
        <QuorviFloatingNumberField
          isMoney
          min={1}
          label="Valor del abono"
          disabled={isBusy}
          value={isBusy ? "" : form.amount}
          onChange={({ target }) => changeForm(layaway, { amount: target.value })}
        />
      )}
      <div className="flex flex-wrap gap-2">
        {typed > 0 && (
          <QuorviSecondaryButton loading={isBusy} disabled={isJustPaid} onClick={save} className="flex-1">
            Guardar abono
          </QuorviSecondaryButton>
        )}
        {typed <= 0 && hasPlan && (
          <QuorviSecondaryButton loading={isBusy} disabled={isJustPaid} onClick={payInstallment} className="flex-1">
            Pago Cuota
          </QuorviSecondaryButton>
        )}
        <QuorviPrimaryButton
          loading={isBusy}
          disabled={isJustPaid}
          onClick={() => actions.requestFullLayawayPayment(layaway, manner)}
          className="flex-1"
        >
          Pago total
        </QuorviPrimaryButton>
      </div>
    </div>
  );
}
