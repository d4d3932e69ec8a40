import { formatMoney } from "../../core/rules/money";
import type { MixedPayment } from "../../sales/records/mixedPayment";
import { AmountLine } from "../../ui/AmountLine";

/** The divided amount, what is missing, and what the customer pays in all. */
export function MixedPaymentTotals({ split }: { split: MixedPayment }) {
  const { allocatedBase, remainingBase, cardSurchargeAmount, total, isValid, validationMessage } = split;
  return (
    <div className="flex flex-col gap-2">
      <div className="flex flex-col gap-1 rounded-card bg-surface-2 px-3 py-2">
        <AmountLine label="Asignado">{formatMoney(allocatedBase)}</AmountLine>
        {remainingBase !== 0 && (
          <AmountLine label={remainingBase > 0 ? "Falta asignar" : "Excede el total"} className="text-warn">
            {formatMoney(Math.abs(remainingBase))}
          </AmountLine>
        )}
        {cardSurchargeAmount > 0 && (
          <AmountLine label="Recargo tarjeta">+{formatMoney(cardSurchargeAmount)}</AmountLine>
        )}
        <AmountLine label="Total a cobrar" className="font-semibold">
          {formatMoney(total)}
        </AmountLine>
      </div>
      {!isValid && validationMessage && (
        <p role="status" className="text-small text-warn">
          {validationMessage}
        </p>
      )}
    </div>
  );
}
