import { useEffect, useEffectEvent } from "react";
import type { Notification } from "../../../ui/feedback/notification";
import { OrderWindows } from "../buyersWindows";
import { BuyerNotice } from "./BuyerNotice";
import type { OrderWindowsProps } from "./orderWindowsProps";

interface BuyerOrderProps extends Omit<OrderWindowsProps, "onClose"> {
  notice: Notification | undefined;
}

/** What lies over the catalog while somebody orders. Its code comes when the first of it opens. */
export function BuyerOrder({ notice, ...order }: BuyerOrderProps) {
  const { view, checkout, cart, ordering, steps, navigation } = order;
  // Nobody fills in a form for an empty cart, as who steps forward again after an order.
  const isFormOpen = view.formOpen && cart.lines.length + cart.gone.length > 0;
  // What a guest at a table has finalized waits there for the others. Behind it they would choose what nobody sends.
  const isWaiting = ordering.isOrderingEnabled && ordering.menu?.visit?.getSession()?.isReady === true;
  const isOpen = checkout !== undefined || isWaiting || (ordering.isOrderingEnabled && (view.cartOpen || isFormOpen));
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
