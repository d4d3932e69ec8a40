/*
 * Gathers what can be done with an order into one memoized object for the cards and the detail.
 * Some actions work on the order at once, through the shell, the shipping desk or the tasks;
 * others put the entry into the page's window state with show and leave the rest to that window.
 * The permissions, the shipping desk and the cart callback decide which actions exist at all. The
 * shell reaches the actions through a ref, which is read at the press and not when the object is
 * built.
 */
import { useLayoutEffect, useMemo, useRef } from "react";
import { isOnStoreCredit } from "../../core/rules/orderState";
import { UNSENT_EDIT_MESSAGES } from "../../pos/commit/saleRoute";
import { getOrderDialogEditBlockReason } from "../../sales/records/orderEditGuards";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { ShowNotification } from "../../ui/feedback/notification";
import { requestOrderCancellation } from "../cancellation/cancelOrder";
import { isLeftToAdministrators, needsApprovalToVoid } from "../cancellation/voidApproval";
import type { OrderActions } from "../card/orderActions";
import { decideCatalogTransfer, decidePaidCatalogOrder } from "../flow/buyerPayments";
import { confirmOrderDelivery } from "../flow/deliverOrder";
import { dispatchOrder } from "../flow/dispatchOrder";
import type { OrderTasks } from "../flow/orderTasks";
import { refreshMarketplaceOrder } from "../flow/refreshMarketplaceOrder";
import { orderGuideTexts, shareGuideImage } from "../sharing/guideSharing";
import { createPurchaseReceipts, type ReceiptStore } from "../sharing/purchaseReceipts";
import { createShippingActions } from "../shipping/shippingActions";
import type { ShippingDesk } from "../shipping/shippingDesk";
import { waitForOrderInCloud } from "../shipping/waitForOrderInCloud";
import type { OpenWindows } from "./OrderWindows";
import type { OrderPermissions } from "./orderPermissions";
import type { OrdersShell } from "./ordersShell";

interface OrderActionsSource extends ReceiptStore {
  shell: OrdersShell;
  permissions: OrderPermissions;
  tasks: OrderTasks;
  shippingDesk: ShippingDesk | undefined;
  showNotification: ShowNotification;
  show: (change: Partial<OpenWindows>) => void;
  /** Leads to the sale screen. */
  onEditOrderInCart?: (order: OrderListEntry) => unknown;
}

/** All that the page can do with an order. */
export function useOrderActions(source: OrderActionsSource) {
  const { shell, permissions, tasks, storeName, storeLogo, showNotification, show, onEditOrderInCart, shippingDesk } =
    source;
  // The shell changes with each sale. The actions read it when somebody presses, so they stay the same for the cards.
  const current = useRef(shell);
  // A layout effect runs before the browser paints, so a press on what was just drawn already
  // finds the shell that belongs to it.
  useLayoutEffect(() => {
    current.current = shell;
  }, [shell]);
  // The shell is left out of the dependencies on purpose. Whoever calls this hook has to keep
  // show, showNotification and onEditOrderInCart the same between renders, or the actions are
  // built anew each time.
  return useMemo(() => {
    // Copying and prefetching a receipt share this one object, so both move to a new one together
    // when the store's name or logo changes.
    const receipts = createPurchaseReceipts({ storeName, storeLogo }, showNotification, (order, receipt) =>
      show({ shared: { order, receipt } }),
    );
    // Spreading undefined or false adds nothing: without a shipping desk, or without the
    // permission further down, the keys are missing from the object instead of holding a function
    // that refuses.
    const actions: OrderActions = {
      ...(shippingDesk && {
        ...createShippingActions(shippingDesk, tasks),
        shareOrderGuideImage(order) {
          // The guide takes the place of a receipt that was copied before.
          show({ shared: null });
          shareGuideImage(shippingDesk.shell.getState().settings, order, orderGuideTexts, showNotification);
        },
      }),
      openOrderDetail: (entry) => show({ detail: { entry, originTab: "" } }),
      openCancelAudit: (audited) => show({ audited }),
      openFormAnswers: (answered) => show({ answered }),
      copyPurchaseReceipt: receipts.copyPurchaseReceipt,
      dispatchOrder(order) {
        // Passed on as a function, so that the waiting begins when dispatchOrder calls it. Without
        // a shipping desk it is undefined.
        const waitForOrder = shippingDesk && (() => waitForOrderInCloud(shippingDesk, order.id));
        return dispatchOrder(order, current.current, waitForOrder);
      },
      openMadeToOrderPayment: (paid) => show({ paid }),
      confirmOrderDelivery: (order) => confirmOrderDelivery(order, current.current),
      requestOrderCancellation(cancelled) {
        // This calls the imported function, not the method around it, whose name isn't in scope in
        // its own body. A falsy answer ends the request before any window opens.
        if (!requestOrderCancellation(current.current, cancelled, permissions)) return;
        if (!isLeftToAdministrators(cancelled, permissions)) {
          // An order that isn't left to administrators leads to one of two windows: the request
          // for an approval, or the cancellation itself.
          const isAsked = needsApprovalToVoid(cancelled, current.current, permissions);
          return show(isAsked ? { asked: { entry: cancelled, requestedAction: "delete" } } : { cancelled });
        }
        // Here the order is one that administrators alone may void, and the text gives the reason:
        // store credit was paid, anything else was handed over.
        const what = isOnStoreCredit(cancelled) ? "Este fiado ya se pagó" : "Este encargo ya se entregó";
        showNotification(`${what}. Pide a un administrador que lo anule.`, "error");
      },
      // Stores without an inventory have no cart: they void a sale, and type it anew.
      ...(onEditOrderInCart &&
        !permissions.canEditOrdersInCart && {
          // Uses the same window as the approval of a cancellation; requestedAction tells the two
          // apart.
          requestSaleEdit: (entry: OrderListEntry) => show({ asked: { entry, requestedAction: "edit" } }),
        }),
      startOrderEdit(edited) {
        // Somebody who can't change it there is told why by the sale screen.
        if (permissions.canEditOrdersInCart) return onEditOrderInCart?.(edited);
        // The connection is looked up at the press. The order's own reason comes first, so one
        // that can't be edited says so even offline. An editable order gives "" online, which
        // opens the dialog, and the message about unsent edits offline.
        const { isOnline } = current.current.settings;
        const reason = getOrderDialogEditBlockReason(edited) || (isOnline ? "" : UNSENT_EDIT_MESSAGES.order);
        if (reason) showNotification(reason, "error");
        else show({ edited });
      },
      // The work is handed over as a function, so the shell is read when the task starts it.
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
  }, [permissions, tasks, storeName, storeLogo, showNotification, show, onEditOrderInCart, shippingDesk]);
}
