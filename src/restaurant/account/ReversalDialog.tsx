import { useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { QuorviTextArea } from "../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { QuorviCheckbox, QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { FormDialog } from "../../ui/modal/FormDialog";
import type { PaymentReversal } from "./accountActionTypes";
import { roundAccountAmount, toAmountText } from "./accountAmounts";
import { getAccountMethodLabel } from "./paymentWords";
import type { AccountPayment } from "./restaurantAccount";
import { listReturnedParts } from "./returnedMoney";

interface ReversalDialogProps {
  payment: AccountPayment;
  busy: boolean;
  onReverse: (reversal: PaymentReversal) => Promise<unknown>;
  onClose: () => void;
}

export const getRemainingAmount = ({ amount, refundedAmount }: AccountPayment): number =>
  roundAccountAmount(amount - refundedAmount);

/** Money that goes back to the guest, or was never taken. */
export function ReversalDialog({ payment, busy, onReverse, onClose }: ReversalDialogProps) {
  const [isTip, setIsTip] = useState(false);
  const remaining = isTip ? payment.tipAmount : getRemainingAmount(payment);
  const [typed, setTyped] = useState(toAmountText(remaining));
  const [reversalType, setReversalType] = useState<PaymentReversal["reversalType"]>("refund");
  const [reason, setReason] = useState("");
  const [isCashPaid, setIsCashPaid] = useState(false);
  const amount = roundAccountAmount(typed);
  // The books take it from there: whoever gives it back by another means has a drawer that doesn't add up.
  const returned = amount <= remaining ? listReturnedParts(payment, amount) : [];
  const mayPayCash = reversalType === "refund" && returned.some(({ method }) => method !== "cash");
  const inCash = mayPayCash && isCashPaid;
  const submit = async () => {
    const details = { ...(isTip && { isTip }), ...(inCash && { inCash }) };
    const reversal = { paymentId: payment.id, amount, reversalType, reason: reason.trim(), ...details };
    if ((await onReverse(reversal)) !== false) onClose();
  };
  return (
    <FormDialog
      title="Reversar pago"
      maxWidth="sm:max-w-md"
      zIndex="z-310"
      backLayerId="restaurant:account:reversal"
      backLayerPriority={960}
      submitLabel="Confirmar"
      isDangerous
      isSaving={busy}
      hideCloseButton={busy}
      canSubmit={reason.trim() !== "" && amount > 0 && amount <= remaining}
      onSubmit={submit}
      onClose={() => !busy && onClose()}
    >
      <p className="text-muted">
        {isTip
          ? "La cuenta sigue pagada y la propina baja."
          : "La reversión reabre el saldo real y no devuelve ingredientes ni existencias por sí sola."}
      </p>
      <QuorviSegmentedControl
        label="Tipo"
        value={reversalType}
        onChange={setReversalType}
        options={[
          { value: "refund", label: "Reembolso" },
          { value: "void", label: "Anulación de pago" },
        ]}
      />
      {payment.tipAmount > 0 && (
        <QuorviSwitch
          label="Solo la propina"
          description={`Este pago incluye ${formatMoney(payment.tipAmount)} de propina.`}
          checked={isTip}
          onChange={({ target }) => {
            setIsTip(target.checked);
            setTyped(toAmountText(target.checked ? payment.tipAmount : getRemainingAmount(payment)));
          }}
        />
      )}
      <QuorviNumberField
        label="Monto"
        hint={`Hasta ${formatMoney(remaining)}`}
        error={
          amount > remaining && `${isTip ? "La propina solo es de" : "Este pago solo tiene"} ${formatMoney(remaining)}.`
        }
        isProposed
        mustBePositive
        allowDecimal
        isMoney
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
      {payment.breakdown.length > 1 && returned.length > 0 && !inCash && (
        <p className="font-medium">
          Se devuelve por{" "}
          {returned.map((part) => `${getAccountMethodLabel(part.method)}: ${formatMoney(part.amount)}`).join(" · ")}
        </p>
      )}
      {mayPayCash && (
        <QuorviCheckbox
          label="Lo entregué en efectivo"
          description="Sale de la caja, y lo que se pagó se queda en su cuenta."
          checked={isCashPaid}
          onChange={({ target }) => setIsCashPaid(target.checked)}
        />
      )}
      <QuorviTextArea
        label="Motivo"
        required
        rows={3}
        maxLength={240}
        value={reason}
        onChange={({ target }) => setReason(target.value)}
      />
    </FormDialog>
  );
}
