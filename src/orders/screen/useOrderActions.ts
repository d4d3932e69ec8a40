import { useLayoutEffect, useMemo, useRef } from "react";
import { requestOrderCancellation } from "../cancellation/cancelOrder";
import type { OrderActions } from "../card/orderActions";
import { confirmOrderDelivery } from "../flow/deliverOrder";
import { dispatchOrder } from "../flow/dispatchOrder";
import { getOrderDialogEditBlockReason } from "../orderEditGuards";
import type { OpenWindows } from "./OrderWindows";
import type { OrderPermissions } from "./orderPermissions";
import type { OrdersShell } from "./ordersShell";
import { createPurchaseReceipts, type ReceiptStore, type ShowNotice } from "./purchaseReceipts";

interface OrderActionsSource extends ReceiptStore {
  shell: OrdersShell;
  permissions: OrderPermissions;
  showNotification: ShowNotice;
  show: (change: Partial<OpenWindows>) => void;
}

/** All that the page can do with an order. */
export function useOrderActions(source: OrderActionsSource) {
  const { shell, permissions, storeName, storeLogo, showNotification, show } = source;
  // Each sale changes it. The actions read it when somebody presses, and stay the same for the cards.
  const current = useRef(shell);
  useLayoutEffect(() => {
    current.current = shell;
  }, [shell]);
  return useMemo(() => {
    const receipts = createPurchaseReceipts({ storeName, storeLogo }, showNotification, (order, receipt) =>
      show({ shared: { order, receipt } }),
    );
    const actions: OrderActions = {
      openOrderDetail: (entry) => show({ detail: { entry, originTab: "" } }),
      openCancelAudit: (audited) => show({ audited }),
      openFormAnswers: (answered) => show({ answered }),
      copyPurchaseReceipt: receipts.copyPurchaseReceipt,
      dispatchOrder: (order) => dispatchOrder(order, current.current),
      confirmOrderDelivery: (order) => confirmOrderDelivery(order, current.current),
      requestOrderCancellation(cancelled) {
        if (requestOrderCancellation(current.current, cancelled, permissions)) show({ cancelled });
      },
      startOrderEdit(edited) {
        const problem = getOrderDialogEditBlockReason(edited);
        if (problem) showNotification(problem, "error");
        else show({ edited });
      },
    };
    return { actions, prefetchOrderReceiptImage: receipts.prefetchOrderReceiptImage };
  }, [permissions, storeName, storeLogo, showNotification, show]);
}
