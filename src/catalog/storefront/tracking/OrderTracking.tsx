import { useEffect, useState } from "react";
import { waitForIdlePage } from "../../../core/runtime/idlePage";
import { lateWindow } from "../lateWindow";
import type { OrderTrackingProps } from "./OrderTrackingWindows";
import { listUnansweredOrders, readCatalogOrderTrackingRefs } from "./orderReferences";

const OrderTrackingWindows = lateWindow(() => import("./OrderTrackingWindows"));

/** Of the buyer's orders nothing is loaded for those who have none and ask for none. */
export function OrderTracking(props: OrderTrackingProps) {
  const catalogId = props.catalog.id;
  const [isReminderReady, setIsReminderReady] = useState(false);
  useEffect(() => {
    const sent = [...readCatalogOrderTrackingRefs(catalogId), ...listUnansweredOrders(catalogId)];
    if (sent.length === 0) return;
    let isOver = false;
    const prepare = async () => {
      await waitForIdlePage({ limitMs: 2_500, fallbackMs: 250 });
      await OrderTrackingWindows.loadAhead();
      if (!isOver) setIsReminderReady(true);
    };
    // Without a network there is nothing to remind of either.
    prepare().catch(() => {});
    return () => {
      isOver = true;
    };
  }, [catalogId]);
  return (isReminderReady || props.isPageOpen) && <OrderTrackingWindows {...props} />;
}
