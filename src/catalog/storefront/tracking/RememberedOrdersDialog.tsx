/*
 * Draws a modal with up to two lists, open orders above cancelled ones, and a button that leads to
 * the tracking page. Choosing an order in either list calls the same handler. The dialog holds no
 * state: closing it, from the modal or by a back press, runs the caller's onClose.
 */
import { type CSSProperties, useEffect, useEffectEvent } from "react";
import { takeBackPresses } from "../../../ui/backLayer/backPresses";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { TrackedOrderList } from "./TrackedOrderRow";
import type { TrackedOrder } from "./trackedOrder";

interface RememberedOrdersDialogProps {
  /** The orders that are still open. */
  orders: readonly TrackedOrder[];
  /** The orders that were paid, and then cancelled by the store. */
  cancelled: readonly TrackedOrder[];
  restaurantMode: boolean;
  themeStyle: CSSProperties;
  onClose: () => void;
  onOpenOrder: (order: TrackedOrder) => void;
  onOpenTrackingPage: () => void;
}

/** Tells a returning buyer about the state of their orders. */
export function RememberedOrdersDialog(props: RememberedOrdersDialogProps) {
  const { orders, cancelled, restaurantMode, themeStyle, onClose, onOpenOrder, onOpenTrackingPage } = props;
  // The effect below runs once per mount. As an effect event, close still calls the onClose of the
  // latest render, where a plain reference would keep the first one.
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const listening = new AbortController();
    const taker = { handledBy: "public-catalog-remembered-orders", decision: "closeRememberedOrders" };
    takeBackPresses(taker, listening.signal, () => close());
    // Aborting on unmount ends the signal that was given to takeBackPresses.
    return () => listening.abort();
  }, []);
  // Open orders decide the title. It speaks of a cancellation only when there are none: with 2
  // open and 1 cancelled this text is used.
  const underWay = restaurantMode ? "Tienes estos pedidos en curso" : "Tienes estas ordenes en curso";
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={orders.length > 0 ? underWay : "Cancelaron lo que habías pedido"}
      maxWidth="sm:max-w-xl"
      panelStyle={themeStyle}
    >
      <div className="flex flex-col gap-4">
        {orders.length > 0 && <TrackedOrderList orders={orders} restaurantMode={restaurantMode} onOpen={onOpenOrder} />}
        {cancelled.length > 0 && (
          <>
            <p>
              {restaurantMode ? "El restaurante" : "La tienda"} canceló lo que ya habías pagado. Ábrelo para saber cómo
              recuperar tu dinero.
            </p>
            <TrackedOrderList orders={cancelled} restaurantMode={restaurantMode} onOpen={onOpenOrder} />
          </>
        )}
        <QuorviSecondaryButton onClick={onOpenTrackingPage}>Consultar otro pedido</QuorviSecondaryButton>
      </div>
    </QuorviModal>
  );
}
