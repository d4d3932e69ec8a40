import { useEffect, useState } from "react";
import { waitForIdlePage } from "../../../core/runtime/idlePage";
import { lateWindow } from "../lateWindow";
import type { OrderTrackingProps } from "./OrderTrackingWindows";
import { listUnansweredOrders, ORDER_ADDED_EVENT, readCatalogOrderTrackingRefs } from "./orderReferences";

const OrderTrackingWindows = lateWindow(() => import("./OrderTrackingWindows"));

/** Of the buyer's orders nothing is loaded for those who have none and ask for none. */
export function OrderTracking(props: OrderTrackingProps) {
  const catalogId = props.catalog.id;
  // Whoever comes back from the gateway has just read of their order.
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
    // Without a network there is nothing to remind of either.
    const prepareQuietly = (next: typeof buyer) => void prepare(next).catch(() => {});
    const sent = [...readCatalogOrderTrackingRefs(catalogId), ...listUnansweredOrders(catalogId)];
    if (sent.length > 0) prepareQuietly("returning");
    // Who orders now may look for it once the line is lost.
    else window.addEventListener(ORDER_ADDED_EVENT, () => prepareQuietly("ordering"), { signal, once: true });
    return () => listening.abort();
  }, [catalogId]);
  if (buyer === "new" && !props.isPageOpen) return null;
  return <OrderTrackingWindows {...props} isReturning={isBack && buyer === "returning"} />;
}
