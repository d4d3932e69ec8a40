/*
 * Offers a comparison of the cart's cost when it is paid in advance, and a button that moves the
 * cart to that quote. Both components only read the sale's state and hand the stores to the
 * functions of `advancePayment`, so the quote's progress and errors come back through that state.
 */
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";
import { applyAdvancePaymentQuote, toggleAdvancePaymentComparison } from "./advancePayment";
import { getAdvancePaymentQuote, isAdvancePaymentOffered } from "./advancePaymentState";

/** Shows the customer what the same cart costs when nobody has to collect the money at the door. */
export function AdvancePaymentComparison() {
  const stores = usePosStores();
  const isOffered = usePosSale(isAdvancePaymentOffered);
  // Null means that no comparison is wanted, which is also what unticks the box. While a quote
  // loads the box is disabled, so it can't be toggled again halfway.
  const comparison = usePosSale(getAdvancePaymentQuote);
  // The return comes after the hooks, as React needs the same hooks on every render.
  if (!isOffered) return null;
  // The status paragraph stays in place even when empty, because screen readers announce text
  // reliably only in a live region that already exists.
  return (
    <div className="mt-2">
      <QuorviCheckbox
        label="Aplicar comparacion si paga en efectivo/transferencia"
        checked={comparison !== null}
        disabled={comparison?.loading}
        onChange={({ target }) => void toggleAdvancePaymentComparison(stores, target.checked)}
      />
      <p role="status" className="flex items-center gap-2 text-muted">
        {comparison?.loading && (
          <>
            <QuorviLoadingSpinner size={20} /> Cotizando envio para pago adelantado...
          </>
        )}
      </p>
      {comparison?.errorMessage && (
        <p role="alert" className="text-bad">
          {comparison.errorMessage}
        </p>
      )}
    </div>
  );
}

export function ApplyAdvancePayment() {
  const stores = usePosStores();
  return (
    <QuorviSecondaryButton onClick={() => applyAdvancePaymentQuote(stores)}>
      Cambiar el carrito a esta cotizacion de pago adelantado
    </QuorviSecondaryButton>
  );
}
