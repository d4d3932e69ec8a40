import { useEffect, useState } from "react";
import { waitForIdlePage } from "../../../core/runtime/idlePage";
import { lateWindow } from "../lateWindow";
import type { OrderTrackingProps } from "./OrderTrackingWindows";
import { listUnansweredOrders, ORDER_ADDED_EVENT, readCatalogOrderTrackingRefs } from "./orderReferences";

const OrderTrackingWindows = lateWindow(() => import("./OrderTrackingWindows"));

/** Shows the buyer's orders. Its code isn't loaded for buyers who have none and don't ask for any. */
export function OrderTracking(props: OrderTrackingProps) {
  const catalogId = props.catalog.id;
  // Buyers who come back from a gateway have just read about their order, so they need no reminder.
  const [isBack] = useState(!props.isOrdering);
  const [buyer, setBuyer] = useState<"new" | "returning" | "ordering">("new");
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    const prepare = async (next: typeof buyer) => {
      await waitForIdlePage({ limitMs: 2_500, fallbackMs: 250 });
      await OrderTrackingWindows.loadAhead();
      if (!signal.aborted) setBuyer(next);
    };
    // Without a network there is also nothing to remind the buyer of, so failures are ignored.
    const prepareQuietly = (next: typeof buyer) => void prepare(next).catch(() => {});
    const sent = [...readCatalogOrderTrackingRefs(catalogId), ...listUnansweredOrders(catalogId)];
    if (sent.length > 0) prepareQuietly("returning");
    // A buyer who orders now may look for the order when the network is gone, so the code is loaded in advance.
    else window.addEventListener(ORDER_ADDED_EVENT, () => prepareQuietly("ordering"), { signal, once: true });
    return () => listening.abort();
  }, [catalogId]);
  if (buyer === "new" && !props.isPageOpen) return null;
  return <OrderTrackingWindows {...props} isReturning={isBack && buyer === "returning"} />;
}
