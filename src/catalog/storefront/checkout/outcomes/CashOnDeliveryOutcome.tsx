/*
 * Confirms an order that the buyer pays at the door. The order's number, carrier and amounts come
 * from `cashOnDelivery` in the checkout's store, while the page decides the wording and whether a
 * carrier is named. Until the store holds such an order, nothing is rendered. The component
 * changes nothing itself: notices and closing are left to the child components.
 */
import { useStore } from "zustand";
import { formatMoney } from "../../../../core/rules/money";
import { AmountLine } from "../../../../ui/AmountLine";
import { CheckoutNotice } from "../CheckoutNotice";
import { type CheckoutPage, type CheckoutViewProps, isRestaurantDelivery } from "../checkoutState";
import { describeCashOnDelivery, getCheckoutTexts } from "../checkoutTexts";
import { OrderNoticesSwitch } from "./OrderNoticesCard";
import { OutcomeActions } from "./OutcomeActions";
import { OutcomeHeading } from "./OutcomeHeading";

/** Shown after an order was placed that is paid on delivery. */
export function CashOnDeliveryOutcome({ checkout, page, onClose }: CheckoutViewProps) {
  // The selector limits new renders to changes of this order, so other changes in the checkout's
  // state don't render this component again. The child components subscribe to what they need on
  // their own.
  const order = useStore(checkout.store, (state) => state.cashOnDelivery);
  if (!order) return null;
  const texts = getCheckoutTexts(page);
  return (
    <div className="flex flex-col gap-4">
      <OutcomeHeading sign="done" title={describeCashOnDelivery(page).created}>
        {describePayment(page)}
      </OutcomeHeading>
      <CheckoutNotice checkout={checkout} />
      <section className="flex flex-col gap-1.5 rounded-card border border-line p-4">
        <AmountLine label={texts.order}>{order.orderId}</AmountLine>
        {order.carrierName && !isRestaurantDelivery(page) && (
          <AmountLine label="Transportadora">{order.carrierName}</AmountLine>
        )}
        <AmountLine label={texts.finalShipping}>{formatMoney(order.shipping)}</AmountLine>
        <AmountLine label="Total a pagar" className="items-baseline border-line border-t pt-2 font-bold text-title">
          {formatMoney(order.total)}
        </AmountLine>
      </section>
      <OrderNoticesSwitch checkout={checkout} page={page} />
      <p className="text-center text-muted text-small">
        Tu pedido esta procesado y en espera de confirmacion. Puedes seguirlo desde Consulta el estado de tu pedido.
      </p>
      <OutcomeActions page={page} onClose={onClose} />
    </div>
  );
}

/**
 * The cases are asked from the special to the general. Restaurant mode comes first and needs no
 * further check. A page without that mode can still deliver like a restaurant, and then its text
 * speaks of the kitchen, too, but of an "orden".
 */
function describePayment(page: CheckoutPage): string {
  if (page.restaurantMode) return "Caja y cocina ya recibieron tu pedido. Paga el total al recibir tu domicilio.";
  // The last text is the one that mentions a rate, which suits orders sent with a carrier. The
  // carrier's line above is hidden by the same `isRestaurantDelivery` check, so the two should
  // change together.
  return isRestaurantDelivery(page)
    ? "Caja y cocina ya recibieron tu orden. Paga el total cuando llegue el domicilio."
    : "Paga el total al recibir. La tarifa incluye Vovide Zave antidevolucion.";
}
