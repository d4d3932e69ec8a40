/*
 * Lets the cashier switch shipping on or off for the sale, type what the customer pays, and see
 * that next to the carrier's price. Both components read the sale store through selectors and
 * share no state of their own. The field writes the amount as text, and the cost line takes the
 * resulting difference from the sale's totals. Switching shipping off also discards the quote, in
 * the sale and in storage.
 */
import { useRef } from "react";
import { flushSync } from "react-dom";
import { CASH_ON_DELIVERY_METHOD } from "../../core/rules/methodNames";
import { formatMoney } from "../../core/rules/money";
import { QuorviNumberInput } from "../../ui/controls/QuorviNumberInput";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { usePosTotals } from "../state/usePosTotals";
import { CarrierBadge } from "./CarrierBadge";
import { removeStoredCartQuote } from "./storedCartQuote";

/** Whether the sale is sent, and what the customer pays for that. */
export function ShippingField() {
  const { sale, shell } = usePosStores();
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const hasShipping = usePosSale((state) => state.hasShipping);
  const amount = usePosSale(({ shippingAmount }) => shippingAmount);
  const quote = usePosSale(({ shippingQuoteSnapshot }) => shippingQuoteSnapshot);
  const field = useRef<HTMLInputElement>(null);
  // This return has to stay below the hooks, since React needs the same hooks to run in each
  // render.
  if (restaurantMode) return null;
  const change = () => {
    // The payment method is read at the moment of the press, so the field needn't redraw when it
    // changes. A sale that is paid on delivery falls through: shipping stays on, and the press
    // only moves the focus to the amount.
    if (hasShipping && sale.getState().paymentMethod !== CASH_ON_DELIVERY_METHOD) {
      sale.setState({ hasShipping: false, shippingAmount: "", shippingQuoteSnapshot: null });
      // Without this, the quote window could bring back an offer for a sale that is no longer
      // sent.
      removeStoredCartQuote(shell.getState().settings.activeStoreId);
      return;
    }
    // The field is there at once, so that a phone opens its keyboard for it.
    flushSync(() => sale.setState({ hasShipping: true }));
    // The ref is only filled because flushSync has already rendered the input.
    field.current?.focus();
  };
  // The carrier's badge must leave the price its room.
  const width = quote ? "grow basis-[11.25rem]" : "grow basis-[8rem]";
  return (
    <div className={`flex min-w-0 items-center ${hasShipping ? width : ""}`}>
      <QuorviCheckbox
        checked={hasShipping}
        onChange={change}
        label={<span className={hasShipping ? "sr-only" : ""}>Envío</span>}
      />
      {hasShipping && quote && <CarrierBadge quote={quote} />}
      {hasShipping && (
        <QuorviNumberInput
          isMoney
          ref={field}
          aria-label="Valor del envío"
          placeholder="valor envío"
          value={amount}
          onChange={({ target }) => sale.setState({ shippingAmount: target.value })}
        />
      )}
    </div>
  );
}

/** The carrier's real price, and who gains or pays the difference. */
export function ShippingCostLine() {
  const isQuoted = usePosSale(
    ({ hasShipping, shippingQuoteSnapshot }) => hasShipping && shippingQuoteSnapshot !== null,
  );
  const { shippingCharge, shippingError } = usePosTotals();
  if (!isQuoted) return null;
  // With a carrier price of 12,500 and 10,000 typed, the discount is 2,500 and the extra isn't
  // shown.
  const { providerAmount, extraProfitAmount, productDiscountAmount } = shippingCharge;
  return (
    <p className={`flex flex-wrap gap-x-3 text-small tabular-nums ${shippingError ? "text-bad" : "text-muted"}`}>
      <span>Costo real transportadora: {formatMoney(providerAmount)}</span>
      {extraProfitAmount > 0 && <span>Extra de envío: +{formatMoney(extraProfitAmount)}</span>}
      {productDiscountAmount > 0 && <span>Subsidio logístico: -{formatMoney(productDiscountAmount)}</span>}
    </p>
  );
}
