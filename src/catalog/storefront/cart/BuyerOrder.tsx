import { useEffect, useEffectEvent } from "react";
import type { Notification } from "../../../ui/feedback/notification";
import { OrderWindows } from "../buyersWindows";
import { BuyerNotice } from "./BuyerNotice";
import type { OrderWindowsProps } from "./orderWindowsProps";

interface BuyerOrderProps extends Omit<OrderWindowsProps, "onClose"> {
  notice: Notification | undefined;
}

/** The windows that lie over the catalog during an order. Their code is loaded when the first one opens. */
export function BuyerOrder({ notice, ...order }: BuyerOrderProps) {
  const { view, checkout, cart, ordering, steps, navigation } = order;
  // The form stays closed for an empty cart, as when a buyer steps forward in the browser after an order.
  const isFormOpen = ordering.isOrderingEnabled && view.formOpen && cart.lines.length + cart.gone.length > 0;
  // A guest at a table who has finished choosing waits for the others. The window stays open, because nothing that they
  // choose behind it would be sent.
  const isWaiting = ordering.isOrderingEnabled && ordering.menu?.visit?.getSession()?.isReady === true;
  const isCartOpen = view.cartOpen && (ordering.offersCart || ordering.isAtTable);
  const isOpen = checkout !== undefined || isWaiting || isCartOpen || isFormOpen;
  const isAdrift = !isOpen && !ordering.isPending && (view.cartOpen || view.formOpen);
  const leave = useEffectEvent(steps.leaveOrder);
  useEffect(() => {
    if (isAdrift) leave();
  }, [isAdrift]);
  const isLeft = isWaiting && !view.cartOpen;
  const returnToOrder = useEffectEvent(steps.openCart);
  useEffect(() => {
    if (isLeft) returnToOrder();
  }, [isLeft]);
  return (
    <>
      {isOpen && <OrderWindows {...order} onClose={navigation.closeLayer} />}
      {notice && <BuyerNotice notification={notice} onClose={order.dismiss} />}
    </>
  );
}
