import { setDoc } from "firebase/firestore";
import { accountDoc } from "../../../core/backend/accountPaths";
import { getCloudTime } from "../../../core/backend/cloudTime";
import { cancelOrder, requestOrderCancellation } from "../../../orders/cancellation/cancelOrder";
import { listCardIcons } from "../../../orders/card/cardSteps";
import type { OrderActions } from "../../../orders/card/orderActions";
import { deliverOrder } from "../../../orders/flow/deliverOrder";
import { dispatchOrder } from "../../../orders/flow/dispatchOrder";
import { OrderRow } from "../../../orders/list/orderRow";
import { onCloudRecordsWritten } from "../../actions/cloudRecords";
import { queueOfflineDelivery } from "../../actions/offlineDelivery";
import { useCollections } from "../../state/collections";
import { openTill } from "./counter";

/** What was ordered elsewhere: it takes a connection. */
export async function placeOrder(records: { orders: { id: string }; sales?: { id: string } }): Promise<void> {
  for (const name of ["orders", "sales"] as const) {
    const record = records[name] && { ...records[name], updatedAt: getCloudTime() };
    if (!record) continue;
    await setDoc(accountDoc(name, record.id), record);
    onCloudRecordsWritten(name, [record]);
  }
}

export type OrderStep = "send" | "hand over" | "cancel";

/** Presses the button on the order's card. Gives what the person hears. */
export async function takeStep(orderId: string, step: OrderStep): Promise<string> {
  const record = useCollections.getState().orders.find(({ id }) => id === orderId);
  if (!record) return "it isn't known here";
  const notices: string[] = [];
  const { data, settings, actions } = openTill({ showNotification: (text) => notices.push(text) }).getState();
  const page = {
    data,
    settings,
    actions: { ...actions, setConfirmDialog: () => {}, onQueueOfflineDelivery: queueOfflineDelivery },
  };
  const permissions = {
    ...{ canManageOrders: true, canViewOrderProfit: true },
    ...{ canEditOrdersInCart: true, canOpenShippingWallet: true, canManageCatalogPayments: true },
  };
  const steps: Record<OrderStep, OrderActions> = {
    send: { dispatchOrder: (order) => dispatchOrder(order, page) },
    "hand over": { confirmOrderDelivery: (order) => deliverOrder(order, page) },
    cancel: {
      async requestOrderCancellation(entry) {
        if (!requestOrderCancellation(page, entry, permissions)) return;
        await cancelOrder(page, { entry, reason: "Se arrepintió", isGuideVoidedByHand: false });
      },
    },
  };
  const { entry } = new OrderRow("order", record);
  const [button] = listCardIcons(entry, { permissions, actions: steps[step] });
  await button?.run?.(entry);
  return button ? notices.join(" ") : "it isn't offered";
}
