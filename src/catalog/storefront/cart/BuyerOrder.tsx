import { type ComponentProps, type ComponentType, lazy, Suspense, useEffect, useEffectEvent } from "react";
import type { Notification } from "../../../ui/feedback/notification";
import type { TopBanner } from "../../../ui/feedback/TopBanner";
import { OrderWindows } from "../buyersWindows";
import type { OrderWindowsProps } from "./orderWindowsProps";

/** Without its code the order goes on all the same. */
const BuyerNotice = lazy(
  async (): Promise<{ default: ComponentType<ComponentProps<typeof TopBanner>> }> =>
    import("../../../ui/feedback/TopBanner").then(
      (module) => ({ default: module.TopBanner }),
      () => ({ default: () => null }),
    ),
);

interface BuyerOrderProps extends Omit<OrderWindowsProps, "onClose"> {
  notice: Notification | undefined;
}

/** What lies over the catalog while somebody orders. Its code comes when the first of it opens. */
export function BuyerOrder({ notice, ...order }: BuyerOrderProps) {
  const { view, checkout, cart, ordering, steps, navigation } = order;
  // Nobody fills in a form for an empty cart, as after the page was loaded again.
  const isFormOpen = view.formOpen && cart.lines.length > 0;
  const isOpen = checkout !== undefined || (ordering.isOrderingEnabled && (view.cartOpen || isFormOpen));
  const isAdrift = !isOpen && !ordering.isPending && (view.cartOpen || view.formOpen);
  const leave = useEffectEvent(steps.leaveOrder);
  useEffect(() => {
    if (isAdrift) leave();
  }, [isAdrift]);
  return (
    <>
      {isOpen && <OrderWindows {...order} onClose={navigation.closeLayer} />}
      <Suspense>{notice && <BuyerNotice notification={notice} onClose={order.dismiss} />}</Suspense>
    </>
  );
}
