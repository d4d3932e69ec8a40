import { setDoc } from "firebase/firestore";
import { accountDoc } from "../../../core/backend/accountPaths";
import { getCloudTime } from "../../../core/backend/cloudTime";
import { createGuideCostForm, readGuideCost } from "../../../finance/guideCost/guideCost";
import { cancelOrder, requestOrderCancellation } from "../../../orders/cancellation/cancelOrder";
import { listCardButtons, listCardIcons } from "../../../orders/card/cardSteps";
import type { OrderActions } from "../../../orders/card/orderActions";
import { beginOrderEdit, saveCashOnDeliveryOrderEdit } from "../../../orders/edit/saveOrderEdit";
import { decidePaidCatalogOrder } from "../../../orders/flow/buyerPayments";
import { deliverOrder } from "../../../orders/flow/deliverOrder";
import { dispatchOrder } from "../../../orders/flow/dispatchOrder";
import { createOrderTasks } from "../../../orders/flow/orderTasks";
import { OrderRow } from "../../../orders/list/orderRow";
import { buildCashOnDeliveryEditForm } from "../../../pos/commit/corrections/cashOnDeliveryEditForm";
import { hasEnvios99GuideCreated } from "../../../sales/parcel/envios99Guide";
import { isOrderDispatched } from "../../../sales/records/orderStatus";
import type { ConfirmRequest } from "../../../ui/feedback/GlobalConfirmDialog";
import { onCloudRecordsWritten } from "../../actions/cloudRecords";
import { queueOfflineDelivery } from "../../actions/orders";
import { readInTurn } from "../../loading/refreshCollections";
import { useCollections } from "../../state/collections";
import { findTurn, openTill } from "./counter";

/** An order with its sale, or with the money that was paid in advance. */
type PlacedOrder = { [Name in "orders" | "sales" | "finances"]?: { id: string } };

/** What was ordered elsewhere: it takes a connection. */
export async function placeOrder(records: PlacedOrder): Promise<void> {
  for (const name of ["orders", "sales", "finances"] as const) {
    const record = records[name] && { ...records[name], updatedAt: getCloudTime() };
    if (!record) continue;
    await setDoc(accountDoc(name, record.id), record);
    onCloudRecordsWritten(name, [record]);
  }
}

type OrderStep = "accept" | "send" | "hand over" | "change" | "cancel";

/** Presses the button on the order's card. Gives what the person hears. */
export async function takeStep(orderId: string, step: OrderStep): Promise<string> {
  const record = useCollections.getState().orders.find(({ id }) => id === orderId);
  if (!record) return "it isn't known here";
  const notices: string[] = [];
  // What the device looks up afterwards, while the person reads what became of it.
  const lookups: unknown[] = [];
  const { data, settings, actions } = openTill({
    showNotification: (text) => notices.push(text),
    onRefreshRecords: (collection) => lookups.push(readInTurn(collection, record.storeId ?? "")),
  }).getState();
  const page = {
    data,
    settings,
    actions: {
      ...actions,
      setConfirmDialog: ({ action }: ConfirmRequest) => void lookups.push(action?.()),
      onQueueOfflineDelivery: queueOfflineDelivery,
    },
  };
  const permissions = {
    canManageOrders: true,
    canVoidSales: true,
    canViewOrderProfit: true,
    canEditOrdersInCart: false,
    canManageCatalogPayments: true,
  };
  const tasks = createOrderTasks(() => {});
  const steps: Record<OrderStep, OrderActions> = {
    accept: {
      decidePaidCatalogOrder: (order, decision) => decidePaidCatalogOrder(order, decision, { shell: page, tasks }),
    },
    send: { dispatchOrder: (order) => dispatchOrder(order, page) },
    "hand over": { confirmOrderDelivery: (order) => deliverOrder(order, page) },
    change: {
      startOrderEdit(entry) {
        const draft = buildCashOnDeliveryEditForm(entry);
        // One more, or one less.
        const items = draft.items.map((line) => ({ ...line, quantity: 3 - line.quantity }));
        return saveCashOnDeliveryOrderEdit(page, beginOrderEdit(entry, { ...draft, items }));
      },
    },
    cancel: {
      async requestOrderCancellation(entry) {
        if (!requestOrderCancellation(page, entry, permissions)) return;
        const isSent = hasEnvios99GuideCreated(entry) && isOrderDispatched(entry);
        const guideCost = isSent ? readGuideCost(createGuideCostForm(entry)) : 0;
        const agreed = { reason: "Se arrepintió", isGuideVoidedByHand: true, giverId: findTurn()?.id };
        await cancelOrder(page, { entry, ...agreed, guideCost });
      },
    },
  };
  const { entry } = new OrderRow("order", record);
  const context = { permissions, actions: steps[step] };
  const [button] = [...listCardIcons(entry, context), ...listCardButtons(entry, context)];
  await button?.run?.(entry);
  // Without a network nothing is found, however long somebody waits.
  if (navigator.onLine) await Promise.allSettled(lookups);
  return button ? notices.join(" ") : "it isn't offered";
}
