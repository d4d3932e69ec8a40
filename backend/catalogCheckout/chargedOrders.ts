import { isOpenBuyerOrder } from "../../src/core/rules/orderState";
import { getPendingTransferId } from "../../src/pos/inbox/manualTransfer";
import { PUT_ASIDE } from "../../src/sales/inbox/catalogInbox";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import type { StorePlace } from "../storePlace";
import { BUYER_ORDER_COLLECTION } from "./catalogOrders";

/** The records that a sale consists of, and its store. */
interface Charge extends StorePlace {
  writes: readonly { collectionName: string; id: string }[];
}

/**
 * Marks a buyer's order as sold when a till charges it. Two tills can have the order in their carts, and somebody can
 * turn it down meanwhile. Then its goods are already sold or back on the shelf, and this till must not return them once
 * more. An order that was put aside holds no goods: its saved cart is sold once, and the order only tells its buyer
 * which sale that was.
 */
export function chargeBuyerOrder(
  root: PlainDocuments,
  { id, isReserved, isPutAside }: PlainRecord,
  { writes, ...place }: Charge,
): void {
  const orderId = readText({ id }, "id");
  const order = orderId ? root.get(BUYER_ORDER_COLLECTION, orderId) : undefined;
  const isOfStore = order?.ownerUid === place.ownerUid && order.storeId === place.storeId;
  const findId = (collection: string) => writes.find(({ collectionName }) => collectionName === collection)?.id ?? "";
  const now = root.now;
  const sold = {
    status: "processed",
    processedAt: now,
    updatedAt: now,
    quorviSaleId: findId("sales"),
    quorviOrderId: findId("orders"),
  };
  if (isPutAside === true) {
    if (order && isOfStore && order.status !== "processed") root.update(BUYER_ORDER_COLLECTION, orderId, sold);
    return;
  }
  if (isOfStore && order.status === PUT_ASIDE) {
    throw refuse("Este pedido se guardó en otro dispositivo. Cóbralo desde Pedidos guardados.");
  }
  // A till that hasn't heard of the sale may mark the order as loaded, which opens it again. It must not be sold again.
  const isSold = Boolean(order?.processedAt) || order?.inventoryReservationState === "consumed";
  if (!order || !isOfStore || isSold || !isOpenBuyerOrder(order)) {
    throw refuse("Este pedido ya se cobró o se eliminó en otro dispositivo.");
  }
  if (getPendingTransferId(order)) {
    throw refuse("Confirma el pago de la transferencia antes de procesar esta venta.");
  }
  const isHeld = order.inventoryReservationState === "reserved";
  if (isHeld !== (isReserved === true)) {
    throw refuse("El stock reservado de este pedido cambió. Cárgalo de nuevo desde Pedidos por catálogo y formulario.");
  }
  const changes = { ...sold, ...(isHeld && { inventoryReservationState: "consumed" }) };
  root.update(BUYER_ORDER_COLLECTION, orderId, changes);
}

const refuse = (message: string) => new ServiceError("FAILED_PRECONDITION", message, { reason: "buyer-order-changed" });
