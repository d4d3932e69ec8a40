import { useLayoutEffect, useMemo, useRef } from "react";
import { listStoreSales } from "../cancellation/cancellationShell";
import { requestOrderCancellation } from "../cancellation/cancelOrder";
import type { OrderActions } from "../card/orderActions";
import { findEditRoad } from "../edit/editRoad";
import { decideCatalogTransfer, decidePaidCatalogOrder } from "../flow/buyerPayments";
import { confirmOrderDelivery } from "../flow/deliverOrder";
import { dispatchOrder } from "../flow/dispatchOrder";
import type { OrderTasks } from "../flow/orderTasks";
import { refreshMarketplaceOrder } from "../flow/refreshMarketplaceOrder";
import type { OrderListEntry } from "../list/orderRow";
import type { OpenWindows } from "./OrderWindows";
import type { OrderPermissions } from "./orderPermissions";
import type { OrdersShell } from "./ordersShell";
import { createPurchaseReceipts, type ReceiptStore, type ShowNotice } from "./purchaseReceipts";

interface OrderActionsSource extends ReceiptStore {
  shell: OrdersShell;
  permissions: OrderPermissions;
  tasks: OrderTasks;
  showNotification: ShowNotice;
  show: (change: Partial<OpenWindows>) => void;
  /** Leads to the sale screen. */
  onEditOrderInCart: (order: OrderListEntry) => unknown;
}

export const describeEditing = (shell: OrdersShell, { canEditOrdersInCart }: OrderPermissions) => ({
  canEditOrdersInCart,
  activeStoreId: shell.settings.activeStoreId,
  sales: listStoreSales(shell),
  layaways: shell.data.layaways,
});

/** All that the page can do with an order. */
export function useOrderActions(source: OrderActionsSource) {
  const { shell, permissions, tasks, storeName, storeLogo, showNotification, show, onEditOrderInCart } = source;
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
        const road = findEditRoad(edited, describeEditing(current.current, permissions));
        if (road.place === "cart") return onEditOrderInCart(edited);
        if (road.place === "dialog") show({ edited });
        else showNotification(road.reason, "error");
      },
      refreshMarketplaceOrder: (order) =>
        tasks.run("marketplaceRefresh", order.id, () => refreshMarketplaceOrder(order, current.current)),
      ...(permissions.canManageCatalogPayments && {
        decideCatalogTransfer: (order, decision) =>
          decideCatalogTransfer(order, decision, { shell: current.current, tasks }),
        decidePaidCatalogOrder: (order, decision) =>
          decidePaidCatalogOrder(order, decision, { shell: current.current, tasks }),
      }),
    };
    return { actions, prefetchOrderReceiptImage: receipts.prefetchOrderReceiptImage };
  }, [permissions, tasks, storeName, storeLogo, showNotification, show, onEditOrderInCart]);
}
