/*
 * Sorts open orders into the two tabs of work that waits for the store. Each view joins its
 * Spanish texts to a test on the order, and listPendingOrders runs both tests over the entries of
 * the open rows. getPendingOrderView turns an id of unknown origin into one of the same two view
 * objects.
 */
import type { Fields } from "../../core/rules/cloudValues";
import {
  isCashOnDeliveryPending,
  isEndedByRefund,
  isOrderReadyToDispatch,
  isPickupExpected,
} from "../../sales/records/awaitingOrders";
import { listOpenRows, type OrderRow } from "./orderRow";

export type PendingOrderViewId = "shipping" | "delivery";

interface PendingOrderView {
  id: PendingOrderViewId;
  title: string;
  shortTitle: string;
  description: string;
  emptyText: string;
  includes(order: Fields): boolean;
}

const shippingView: PendingOrderView = {
  id: "shipping",
  title: "Pendientes de envío/entrega",
  shortTitle: "Pendientes",
  description: "Pedidos por despachar, y encargos y compras online pagados pendientes de entrega en tienda.",
  emptyText: "No hay pedidos pendientes de envío o entrega.",
  // One match is enough, so an order ended by a refund is listed here even if it is neither ready
  // to dispatch nor expected for pickup.
  includes: (order) => isOrderReadyToDispatch(order) || isPickupExpected(order) || isEndedByRefund(order),
};

const deliveryView: PendingOrderView = {
  id: "delivery",
  title: "Pedidos contra entrega",
  shortTitle: "Contra Entrega",
  description: "Pedidos enviados con pago pendiente al momento de la entrega.",
  emptyText: "No hay pedidos contra entrega pendientes.",
  includes: isCashOnDeliveryPending,
};

/** Lists of orders that wait for the store, in the order of their tabs. An order can be in both. */
export const pendingOrderViews: readonly PendingOrderView[] = [shippingView, deliveryView];

export function getPendingOrderView(id: unknown): PendingOrderView {
  // Whatever isn't exactly "delivery", undefined included, gives the shipping view, so a caller
  // needs no check for null.
  return id === deliveryView.id ? deliveryView : shippingView;
}

export function listPendingOrders(rows: readonly OrderRow[]): Record<PendingOrderViewId, OrderRow[]> {
  // Each view filters the open rows by itself, which is why taking a row for one list doesn't keep
  // it out of the other.
  const list = (view: PendingOrderView) => listOpenRows(rows).filter(({ entry }) => view.includes(entry));
  return { shipping: list(shippingView), delivery: list(deliveryView) };
}
