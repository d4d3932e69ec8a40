/*
 * Shows what the order costs: the carrier, the discount, the goods, the delivery, the surcharge
 * and the total. The amounts come from the chosen method and, until one is chosen, from the quote,
 * as an estimate. The discount isn't copied from the quote but measured against the price of the
 * goods before it, because it depends on the method. Everything is derived again on each render
 * from the state, the quote and the page.
 */
import { Truck } from "lucide-react";
import { formatMoney, isNothingShown } from "../../../core/rules/money";
import { subtractAmount } from "../../../core/rules/recordAmounts";
import { getPromotionCodeMessage } from "../../../pos/promotions/catalogPromotions";
import { AmountLine } from "../../../ui/AmountLine";
import type { CheckoutQuote } from "./checkoutRecords";
import { type CheckoutPage, type CheckoutState, findChosenMethod, isRestaurantDelivery } from "./checkoutState";
import { getCheckoutTexts } from "./checkoutTexts";
import { isCashOnDelivery } from "./paymentMethods";

interface OrderTotalsProps {
  state: CheckoutState;
  quote: CheckoutQuote;
  page: CheckoutPage;
}

/** Shows the price with the chosen method. Each method has its own surcharge and its own price for the delivery. */
export function OrderTotals({ state, quote, page }: OrderTotalsProps) {
  const texts = getCheckoutTexts(page);
  const method = findChosenMethod(state);
  // The three amounts are taken together from one source. Mixing the method's subtotal with the
  // quote's total would show lines that don't add up.
  const { subtotal, shipping, total } = method ?? quote;
  // The line about protection waits until the method carries the carrier's final price, and it is
  // left out for a restaurant's own delivery.
  const isProtected = isCashOnDelivery(method) && method?.finalShippingQuote && !isRestaurantDelivery(page);
  return (
    <section aria-label="Total" className="flex flex-col gap-1.5 rounded-card border border-line p-4">
      <Carrier state={state} page={page} />
      <Discount quote={quote} subtotal={subtotal} page={page} />
      <AmountLine label={texts.goods}>{formatMoney(subtotal)}</AmountLine>
      {state.deliveryMode === "shipping" && <AmountLine label={texts.shipping}>{formatMoney(shipping)}</AmountLine>}
      {method && method.adjustmentAmount > 0 && !isNothingShown(method.adjustmentAmount) && (
        <AmountLine label="Recargo de pasarela">{formatMoney(method.adjustmentAmount)}</AmountLine>
      )}
      {isProtected && <AmountLine label="Proteccion del envio">Vovide Zave</AmountLine>}
      <AmountLine label="Total" className="items-baseline border-line border-t pt-2 font-bold text-title">
        {formatMoney(total)}
      </AmountLine>
      {!method && state.methods.length > 0 && (
        <p className="text-muted text-small">Precio estimado segun metodo de pago.</p>
      )}
    </section>
  );
}

/** Shows the discount that the chosen method leaves. Some campaigns exclude payment at the door. */
function Discount({ quote, subtotal, page }: Pick<OrderTotalsProps, "quote" | "page"> & { subtotal: number }) {
  const { originalSubtotal, discountAmount, promotion } = quote;
  // With 80,000 before the discount, a method whose subtotal is 72,000 leaves 8,000, and one whose
  // subtotal is 80,000 leaves nothing.
  const discount = subtractAmount(originalSubtotal, subtotal);
  if (discount > 0) {
    // The campaign's name is shown only if the method leaves the whole discount. If the quote
    // grants 8,000 and the method leaves 4,000, the line is called "Descuento".
    const name = discount === discountAmount && promotion?.name;
    return (
      <>
        <AmountLine label="Subtotal">{formatMoney(originalSubtotal)}</AmountLine>
        <AmountLine label={name || "Descuento"}>-{formatMoney(discount)}</AmountLine>
      </>
    );
  }
  // From here on the method leaves no discount. If the quote had none either, there is nothing to
  // tell; otherwise the buyer reads why it has gone.
  if (discountAmount === 0) return null;
  return (
    <p className="text-small text-warn">
      {page.promotionCode
        ? getPromotionCodeMessage({ status: "payment_method_excluded" })
        : "El descuento no aplica para pagos contra entrega."}
    </p>
  );
}

function Carrier({ state, page }: Pick<OrderTotalsProps, "state" | "page">) {
  const { deliveryMode, shippingOptions, cashOnDeliveryOption } = state;
  // Only the first option is shown, as the carrier assigned to the order. An empty list gives
  // undefined, and then the block is left out.
  const [carrier] = shippingOptions;
  if (deliveryMode !== "shipping" || !carrier) return null;
  return (
    <div className="mb-2 flex items-center gap-3 border-line border-b pb-3">
      <Truck size={20} aria-hidden className="shrink-0 text-muted" />
      <span className="min-w-0 flex-1">
        <span className="block font-semibold">{carrier.carrierName}</span>
        <span className="block text-muted text-small">{getCheckoutTexts(page).assigned}</span>
      </span>
      <span className="tabular-nums">{formatMoney((cashOnDeliveryOption ?? carrier).estimatedPrice)}</span>
    </div>
  );
}
