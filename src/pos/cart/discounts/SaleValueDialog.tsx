/*
 * Asks for the amount that the sale should come to, and shows the present totals above the field.
 * The typed text and the checkbox live in the dialog alone, and the sale is not touched until the
 * form is submitted. Preview and submit get the same stores, text and checkbox, so the total in
 * the hint answers to what would be applied.
 */
import { useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { AmountLine } from "../../../ui/AmountLine";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { usePosStores } from "../../state/PosSaleProvider";
import { usePosTotals } from "../../state/usePosTotals";
import { applyTargetSaleValue, previewSaleValue } from "../saleValue";

/** Sets the amount that the customer is to pay, in place of a percentage. */
export function SaleValueDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  // Without a selector the hook gives all totals, so the summary and the preview below are
  // computed again when these change.
  const { cartSubtotal, discountAmount, extraProfitAmount, shippingTotal, cartTotal } = usePosTotals();
  // Kept as the text that was typed. Reading an amount from it is left to previewSaleValue and
  // applyTargetSaleValue.
  const [typed, setTyped] = useState("");
  const [includesShipping, setIncludesShipping] = useState(false);
  // Worked out on each render, so it follows every keystroke and the checkbox. Where it is
  // undefined, the field shows no hint.
  const total = previewSaleValue(stores, typed, includesShipping);
  return (
    <FormDialog
      tellsFaults
      onClose={onClose}
      onSubmit={() => applyTargetSaleValue(stores, typed, includesShipping)}
      submitLabel="Aplicar"
      title="Cambiar valor de venta"
      maxWidth="sm:max-w-md"
    >
      <div className="flex flex-col gap-1 rounded-card bg-surface-2 px-3 py-2">
        <AmountLine label="Productos">{formatMoney(cartSubtotal)}</AmountLine>
        {discountAmount > 0 && <AmountLine label="Descuento">-{formatMoney(discountAmount)}</AmountLine>}
        {extraProfitAmount > 0 && <AmountLine label="Extra">+{formatMoney(extraProfitAmount)}</AmountLine>}
        <AmountLine label="Envio">{formatMoney(shippingTotal)}</AmountLine>
        <AmountLine label="Total actual" className="font-semibold">
          {formatMoney(cartTotal)}
        </AmountLine>
      </div>
      <QuorviNumberField
        isMoney
        mustBePositive
        label="Valor total deseado"
        autoFocus
        placeholder="Ej. 120.000"
        hint={total === undefined ? undefined : `Total: ${formatMoney(total)}`}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
      <QuorviCheckbox
        label="Este valor incluye envio"
        checked={includesShipping}
        onChange={({ target }) => setIncludesShipping(target.checked)}
      />
    </FormDialog>
  );
}
