/*
 * Marks an order as sent in the cloud and, where it is paid at the door and its stock has not left
 * yet, takes that stock in the same commit. The order is first awaited in the cloud, then read and
 * checked in a transaction, which either writes the new status itself or writes nothing and leaves
 * status and stock to a second, guarded commit. The device's records are updated after the cloud
 * has taken the change; a failure shows a message and reloads the orders.
 */
import type { DocumentData } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { type Fields, sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { buildInventoryDeltas } from "../../goods/stock/inventoryDeltas";
import { noteBackorders } from "../../goods/stock/inventoryPlan";
import { describeMovedStock } from "../../goods/stock/movedStock";
import { followUnansweredChange } from "../../pos/commit/inCloud/unansweredChange";
import {
  applyDispatchPolicy,
  isDispatchStockApplied,
  isDispatchStockPending,
} from "../../sales/records/inventoryDispatch";
import { isCashOnDeliveryOrder } from "../../sales/records/orderLabels";
import type { SaleItem } from "../../sales/records/saleItems";
import { findDispatchProblem } from "../sync/orderDeliverySync";
import type { OrderFlowShell } from "./orderFlowShell";
import { followOrderStock, openOrderInventoryTransaction, prepareOrderInventoryPlan } from "./orderInventory";
import { explainOrderFailure, OrderRefusal } from "./orderRefusals";

/**
 * The parcel leaves the store. What older versions sold to be paid at the door takes its stock along, in one commit of the cloud;
 * any other order took it when it was charged. `waitForOrder` ends once the cloud has the order.
 */
export async function dispatchOrder(
  order: Fields,
  shell: OrderFlowShell,
  waitForOrder = () => shell.actions.onRecordNeededInCloud("orders", { id: toText(order.id) }),
): Promise<void> {
  const { showNotification, onRefreshRecords } = shell.actions;
  const isPaidAtDoor = isCashOnDeliveryOrder(order);
  // Only an order paid at the door stops here when offline. Another one goes on, and a failure of
  // its write ends in the catch below.
  if (isPaidAtDoor && !shell.settings.isOnline) {
    showNotification("Conecta Quorvi para enviar el pedido y descontar el stock de forma segura.", "error");
    return;
  }
  const label = isPaidAtDoor ? "Despachando pedido y actualizando stock..." : "Marcando pedido como enviado...";
  try {
    await runWithBusyIndicator(label, async () => {
      // The transaction in sendOrder refuses an order that it does not find, so one just made on
      // this device has to arrive first.
      await waitForOrder();
      await sendOrder(order, isPaidAtDoor, shell);
    });
    // These statuses repeat the ones that sendOrder and sendWithStock write; change them together.
    shell.actions.onOrderNotification({
      orderId: toText(order.id),
      ...(isPaidAtDoor
        ? { eventType: "order_ready_for_delivery", status: "pending_delivery" }
        : { eventType: "order_status_changed", status: "shipped" }),
    });
    showNotification(
      isPaidAtDoor
        ? "Pedido enviado. El stock salio del inventario y queda pendiente en Contra Entrega."
        : "Pedido marcado como enviado",
    );
  } catch (error) {
    console.error("No se pudo marcar el pedido como enviado:", error);
    showNotification(explainOrderFailure(error, "No se pudo marcar el pedido como enviado."), "error");
    void onRefreshRecords("orders");
    followUnansweredChange(shell.actions, error, "order-dispatched");
  }
}

/**
 * The checks and the status write share one transaction, so they hold for the same state of the
 * order. A result without a change means that nothing was written yet and sendWithStock has to do
 * it.
 */
async function sendOrder(order: Fields, isPaidAtDoor: boolean, shell: OrderFlowShell): Promise<void> {
  const { shippingOwnerUid: ownerUid } = shell.settings;
  const id = toText(order.id);
  const place = ownerDoc(ownerUid, "orders", id);
  const { stored, change } = await awaitCloudWrite(() =>
    runCloudTransaction(place.firestore, async (transaction) => {
      const found = (await transaction.get(place)).data();
      // This gets the transaction to read with, so it stays ahead of the update: Firestore refuses
      // reads after a write in the same transaction.
      const problem = await findDispatchProblem(transaction, { ownerUid }, found);
      if (!found || problem) throw new OrderRefusal(problem, order, "despachar");
      // Paid in another way since, it takes its stock at another moment.
      if (isCashOnDeliveryOrder(found) !== isPaidAtDoor) {
        throw new OrderRefusal("remote-order-content-changed", order, "despachar");
      }
      // Undefined comes only from an order paid at the door whose stock is not applied; the others
      // always get "shipped" and never reach sendWithStock.
      const status = isPaidAtDoor ? describeSentAgain(found) : describeSent("shipped");
      if (status) transaction.update(place, { ...status });
      return { stored: found, change: status };
    }),
  );
  if (!change) return sendWithStock(order, stored, shell);
  const { inventoryDispatch } = stored;
  // The change holds only status and times, so the stock mark found in the cloud is added for a
  // device that may not have it.
  shell.actions.onCloudRecordsWritten("orders", [{ ...change, ...(inventoryDispatch && { inventoryDispatch }), id }]);
  // If the answer to an earlier attempt was lost, nobody has heard yet of the stock that it took.
  if (isPaidAtDoor) await followOrderStock({}, shell, "order-dispatched");
}

function describeSent(status: "pending_delivery" | "shipped") {
  const now = getCloudTime();
  return { status, shippedAt: now, updatedAt: now };
}

/** Stock leaves once: of what a buyer has reserved, or was sent before, only the status moves. */
function describeSentAgain(stored: DocumentData) {
  if (!isDispatchStockApplied(stored)) return undefined;
  const sent = describeSent("pending_delivery");
  // The first departure stays: sent at 10:00 and again at 12:00, the order keeps shippedAt 10:00
  // and gets updatedAt 12:00.
  return { ...sent, shippedAt: firstText(stored.shippedAt) || sent.shippedAt };
}

/**
 * Plans the stock from the order as sendOrder read it, outside that transaction, and therefore
 * commits only under a precondition on that same state.
 */
async function sendWithStock(order: Fields, stored: DocumentData, shell: OrderFlowShell): Promise<void> {
  const { activeStoreId, shippingOwnerUid, selectedProfile } = shell.settings;
  const id = toText(order.id);
  // The cloud's fields win; the device's copy only fills in those that the cloud lacks.
  const current: Fields = { ...order, ...stored };
  // With no stock pending the list is empty, yet the status is still committed.
  const itemsToSell = isDispatchStockPending(current) ? (asArray(current.items) as SaleItem[]) : [];
  const inventoryPlan = await prepareOrderInventoryPlan({ itemsToSell }, shell);
  const sent = describeSent("pending_delivery");
  const inventoryDispatch = applyDispatchPolicy(current, {
    now: sent.updatedAt,
    selectedProfile,
    inventoryPlan: describeMovedStock(inventoryPlan),
  });
  // What was still to be made at the time of the order may be ready by now, and leaves the shelf.
  const items = noteBackorders(itemsToSell, shell.data);
  // Compared by identity: a line that is not the very object passed in counts as changed. One such
  // line writes the whole list; without one, the order's items are left out of the update.
  const hasMadeToOrder = items.some((item) => !itemsToSell.includes(item));
  const change = sanitizeForCloudWrite({ ...sent, inventoryDispatch, ...(hasMadeToOrder && { items }) });

  // Built from store and order alone, with no time or random part, so a repeated attempt carries
  // the same key: store s1 and order o7 always give order-dispatch:s1:o7.
  const idempotencyKey = `order-dispatch:${activeStoreId}:${id}`;
  const transaction = openOrderInventoryTransaction({ source: "order-dispatch", idempotencyKey }, shell);
  transaction.setInventoryDeltas(buildInventoryDeltas(inventoryPlan));
  // The plan and the dispatch record rest on this reading. If another device has changed the
  // status or updatedAt since, the condition no longer holds, and the stock must not move on the
  // old plan.
  const { status, updatedAt } = stored;
  transaction.update(ownerDoc(shippingOwnerUid, "orders", id), change, {
    precondition: { fieldEquals: { status, updatedAt } },
  });
  await awaitCloudWrite(() => transaction.commit());
  await followOrderStock({ itemsToSell }, shell, "order-dispatched");
  // Passes on the very values that were committed, so shippedAt and updatedAt on the device match
  // the cloud's.
  shell.actions.onCloudRecordsWritten("orders", [{ ...change, id }]);
}
