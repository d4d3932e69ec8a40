import { MIXED_PAYMENT_METHOD } from "../../core/rules/methodNames";
import { formatMoney, formatPercent } from "../../core/rules/money";
import { AmountLine } from "../../ui/AmountLine";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";
import { usePosTotals } from "../state/usePosTotals";

/** The amount that the method adds to the sale, and how much is paid now. */
export function PaymentSummary() {
  const { cardSurchargePercent, cardSurchargeAmount, balanceAfterDownPayment, ...totals } = usePosTotals();
  const paid = totals.isAdvanceOrder ? totals.downPayment : totals.paidBefore;
  const isMixed = usePosSale(({ paymentMethod }) => paymentMethod === MIXED_PAYMENT_METHOD);
  return (
    <>
      {isMixed && <PaymentShares />}
      {cardSurchargeAmount > 0 && (
        <AmountLine label={`Recargo tarjeta (${formatPercent(cardSurchargePercent)})`}>
          +{formatMoney(cardSurchargeAmount)}
        </AmountLine>
      )}
      {paid !== undefined && (
        <AmountLine label={`Abono · Saldo restante ${formatMoney(balanceAfterDownPayment)}`}>
          {formatMoney(paid)}
        </AmountLine>
      )}
    </>
  );
}

/** The shares are fixed amounts: after a change of the cart they no longer add up to it. */
function PaymentShares() {
  const { sale } = usePosStores();
  const { isValid, breakdown } = usePosTotals().mixedPayment;
  return (
    <button
      type="button"
      onClick={() => sale.setState({ dialog: "mixed-payment" })}
      className="flex w-full flex-col gap-1 rounded-control border border-line px-3 py-2 text-left tabular-nums hover:bg-surface-2"
    >
      <span className="flex w-full justify-between gap-3 font-medium">
        Distribución del pago
        <span className="text-muted underline">Configurar</span>
      </span>
      {breakdown.map(({ method, amount }) => (
        <span key={method} className="flex w-full justify-between gap-3 text-muted">
          {method}
          <span>{formatMoney(amount)}</span>
        </span>
      ))}
      {!isValid && (
        <span className="w-full rounded-control bg-warn-ground px-2 py-1 text-small text-warn">
          Ajusta los valores antes de procesar.
        </span>
      )}
    </button>
  );
}
