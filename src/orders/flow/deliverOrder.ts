import { doc, getDocFromServer } from "firebase/firestore";
import { ownerCollection, ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { buildSaleFingerprint, type Fields, isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText, toText } from "../../core/rules/text";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { isNetworkError } from "../../core/runtime/networkErrors";
import { createOutboxOperation } from "../../local-first/outbox";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { isBalancePaidAtDoor, isCustomOrderPaidInParts } from "../../sales/customOrders/customOrderState";
import {
  isApprovedCatalogPayment,
  isPaidParcelUnderway,
  isPaidPickupAwaitingDelivery,
} from "../../sales/records/awaitingOrders";
import { isCashOnDeliveryOrder } from "../../sales/records/orderLabels";
import { UNTIL_READ } from "../../ui/feedback/notification";
import { settleBalanceAtDoor } from "../customOrders/finalPayment";
import {
  deliverInCloud,
  getDeliveredPaymentStatus,
  isDelivered,
  isSaleOfAnother,
  SOLD_BY_ANOTHER_DELIVERY,
} from "../sync/orderDeliverySync";
import { buildDeliverySale } from "./deliverySale";
import type { OrderDelivery, OrderDeliveryShell } from "./orderFlowShell";
import { explainOrderFailure, OrderRefusal } from "./orderRefusals";
import { describeDeliverer, describeSoldBefore } from "./soldBefore";

/** Asks whether the buyer has it, and then hands the order over. */
export function confirmOrderDelivery(order: Fields, shell: OrderDeliveryShell): void {
  const number = firstText(order.orderNumber, order.id);
  const isPickup = isPaidPickupAwaitingDelivery(order);
  const isPaidInParts = isCustomOrderPaidInParts(order) && !isBalancePaidAtDoor(order);
  const isPaidBefore = isPickup || isPaidInParts || isPaidParcelUnderway(order);
  const question = {
    title: isPickup ? "Confirmar entrega en tienda" : "Completar entrega",
    msg: isPaidBefore
      ? `Confirma que el pedido ${number} ya fue entregado al cliente.`
      : `Confirmar entrega del pedido ${number}. Esto registrará la contra entrega en finanzas.`,
  };
  shell.actions.setConfirmDialog({ ...question, danger: false, action: () => deliverOrder(order, shell) });
}

/**
 * The order is delivered and paid, in the cloud at once:
 *
 *   read the order there ── cancelled or delivered meanwhile ──► refused
 *          │
 *       deliver ──► done
 *          │
 *          └─ the network failed, or the order itself still waits for it ──► kept on the device, the cloud follows
 */
export async function deliverOrder(order: Fields, shell: OrderDeliveryShell): Promise<void> {
  const saleId = doc(ownerCollection(shell.settings.shippingOwnerUid, "sales")).id;
  let handover = describeHandover(order, saleId, shell);
  // The device's own record stays the base of what it keeps: it may hold changes that the cloud doesn't know yet.
  const keepOnDevice = () =>
    shell.actions.onQueueOfflineDelivery({ ...handover, order: { ...order, id: toText(order.id) } });
  const completed = `Pedido ${firstText(order.orderNumber)} completado`;
  if (!shell.settings.isOnline) {
    try {
      await keepOnDevice();
      shell.actions.showNotification(`${completed} localmente. Se sincronizará al volver la conexión.`, "success");
    } catch (error) {
      console.error("No se pudo guardar la entrega localmente:", error);
      const text = firstText(toFields(error).message) || "No se pudo guardar la entrega localmente.";
      shell.actions.showNotification(text, "error");
    }
    return;
  }

  try {
    // Waiting for the cloud takes the screen: nobody confirms the same delivery twice.
    await runWithBusyIndicator("Completando entrega...", async () => {
      const stored = await readOpenOrder(order, shell);
      const sold = await dropStrangeSale(stored, shell.settings.shippingOwnerUid);
      handover = { ...describeHandover(sold, saleId, shell), baseFingerprint: buildSaleFingerprint(toFields(stored)) };
      await handOver(stored, handover, shell);
    });
    shell.actions.onOrderNotification({
      eventType: "order_status_changed",
      orderId: toText(order.id),
      status: handover.deliveredOrderPatch.status,
    });
    shell.actions.showNotification(completed, "success");
  } catch (error) {
    if (canFollowLater(order, error) && (await queueInstead(keepOnDevice))) {
      shell.actions.showNotification(`${completed} localmente. La sincronización quedó en cola.`, "success");
      return;
    }
    console.error("No se pudo completar la entrega:", error);
    const soldBefore = explainSoldBefore(error, handover, shell);
    if (soldBefore) shell.actions.showNotification(soldBefore, "warning", UNTIL_READ);
    else shell.actions.showNotification(explainOrderFailure(error, "No se pudo completar la entrega"), "error");
    void shell.actions.onRefreshRecords("orders");
  }
}

/** Empty unless the buyer's money may have been taken twice. */
function explainSoldBefore(error: unknown, { sale }: Handover, { settings }: OrderDeliveryShell): string {
  if (!sale || !(error instanceof OrderRefusal) || error.code !== "remote-order-delivered") return "";
  return describeSoldBefore(error.order, sale, settings.selectedProfile?.id ?? "");
}

type Handover = Omit<OrderDelivery, "order">;

function describeHandover(order: Fields, newSaleId: string, shell: OrderDeliveryShell): Handover {
  const now = getCloudTime();
  const earlierSaleId = firstText(order.saleId);
  const isCounted = isApprovedCatalogPayment(order) || isCustomOrderPaidInParts(order);
  const isSoldNow = !earlierSaleId && isCashOnDeliveryOrder(order) && !isCounted;
  const sale = isSoldNow ? buildDeliverySale(order, { ...shell.settings, saleId: newSaleId, now }) : null;
  return {
    sale,
    deliveredOrderPatch: {
      status: "delivered",
      paymentStatus: getDeliveredPaymentStatus(order),
      deliveredAt: now,
      ...describeDeliverer(shell.settings.selectedProfile),
      ...settleBalanceAtDoor({ ...order, id: toText(order.id) }, now),
      saleId: sale?.id ?? earlierSaleId,
      updatedAt: now,
    },
    baseFingerprint: buildSaleFingerprint(order),
  };
}

/** The order in its present state: another device may have changed what is in it. */
async function readOpenOrder(order: Fields, shell: OrderDeliveryShell): Promise<StoreRow> {
  const id = toText(order.id);
  await shell.actions.onRecordNeededInCloud("orders", { id });
  const place = ownerDoc(shell.settings.shippingOwnerUid, "orders", id);
  const stored = (await awaitCloudWrite(() => getDocFromServer(place))).data();
  if (!stored) throw new OrderRefusal("remote-order-missing", order, "entregar");
  if (isDelivered(stored)) throw new OrderRefusal("remote-order-delivered", { ...stored, id }, "entregar");
  return { ...stored, id };
}

/** An order without the sale that it names, where that is another order's: see `isSaleOfAnother`. */
async function dropStrangeSale(order: StoreRow, ownerUid: string): Promise<StoreRow> {
  const saleId = toText(toFields(order).saleId).trim();
  if (!isCashOnDeliveryOrder(order) || !isValidDocumentId(saleId)) return order;
  const sale = await awaitCloudWrite(() => getDocFromServer(ownerDoc(ownerUid, "sales", saleId)));
  const dropped: StoreRow & { saleId: string } = { ...order, saleId: "" };
  return isSaleOfAnother(sale, order.id) ? dropped : order;
}

async function handOver(order: StoreRow, handover: Handover, shell: OrderDeliveryShell): Promise<void> {
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid } = shell.settings;
  const { id: orderId } = order;
  const { sale, baseFingerprint, deliveredOrderPatch } = handover;
  const appliedOrder = { ...deliveredOrderPatch, id: orderId, storeId };
  const operation = createOutboxOperation({ storeId, operationType: "deliver", entityId: orderId });
  const delivery = { orderId, baseFingerprint, appliedOrder, appliedSale: sale };
  const landing = await deliverInCloud(operation, { ownerUid }, delivery);
  // Another device may have been quicker by a moment: the order says whose it was.
  if (landing === SOLD_BY_ANOTHER_DELIVERY) await readOpenOrder(order, shell);
  if (typeof landing === "string") throw new OrderRefusal(landing, order, "entregar");
  if (landing.sale && sale) shell.actions.onCloudRecordsWritten("sales", [{ ...landing.sale, id: sale.id }]);
  // Other changes of the order on this device keep waiting for their turn.
  const { localFirst: _mark, ...change } = landing.order;
  shell.actions.onCloudRecordsWritten("orders", [{ ...change, id: orderId }]);
}

/** An order that was just made may still be on its way to the cloud: its delivery goes after it. */
function canFollowLater(order: Fields, error: unknown): boolean {
  if (!(error instanceof OrderRefusal)) return isNetworkError(error);
  return error.code === "remote-order-missing" && isLocallyDirtyRecord(order);
}

async function queueInstead(keepOnDevice: () => Promise<unknown>): Promise<boolean> {
  try {
    await keepOnDevice();
    return true;
  } catch (error) {
    console.error("No se pudo recuperar la entrega en la cola local:", error);
    return false;
  }
}
