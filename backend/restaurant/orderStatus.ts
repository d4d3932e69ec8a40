import { toText } from "../../src/core/rules/text";
import { applyKitchenTicketAction, type KitchenLineAction } from "../../src/restaurant/kitchen/kitchenActions";
import { isOrderDueForKitchen } from "../../src/restaurant/kitchen/release";
import { nameOrderPlace, type OperationNews } from "../../src/restaurant/operations/operationNews";
import {
  forwardTransitions,
  getNextRestaurantOrderStatuses,
  isAwaitingGuest,
  RESTAURANT_ORDER_STATUSES,
  type RestaurantOrderStatus,
} from "../../src/restaurant/orders/orderContract";
import { mayMoveRestaurantOrder } from "../../src/restaurant/orders/orderMoves";
import type { RestaurantOrder } from "../../src/restaurant/orders/restaurantOrder";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { changeRefused } from "../plainDocuments";
import { closeOrder, closePaidOrders } from "./accounts/closePaidOrders";
import { type CountedAccount, describeAccount, openOrderAccount } from "./accounts/countAccount";
import { followEventOrder } from "./cateringEvents";
import { noteDeliveryStep } from "./courierAssignment";
import { hasKitchenDisplay, type StaffAtWork, toActor } from "./openRestaurant";
import {
  changeRestaurantOrder,
  describeStatus,
  findQueueTime,
  findRestaurantOrder,
  keepKitchenStates,
  returnOrderStock,
  type StoredRestaurantOrder,
  takeOrderStock,
} from "./restaurantOrders";

/**
 * Moves an order to another status, voids it or reopens it. If the order has already come as far, the answer is the
 * same as for whoever moved it.
 */
export function moveOrder(staff: StaffAtWork, request: PlainRecord): PlainRecord {
  const { stored, order } = findRestaurantOrder(staff, readText(request, "orderId"));
  const target = readTarget(request);
  const { restaurantStatus: current, restaurantSource } = order;
  if (!mayMoveRestaurantOrder(staff.capabilities, target, restaurantSource)) throw changeRefused();
  const describe = (account: CountedAccount) => describeMoved(stored, account, request);
  if (hasReached(current, target)) return { ...describe(openOrderAccount(staff, stored)), idempotent: true };
  const expected = readText(request, "expectedStatus");
  if (expected && expected !== current) throw changedMeanwhile();
  if (!getNextRestaurantOrderStatuses(order).includes(target)) throw refuseMove(order, target);
  const move = { stored, order, target, request };
  const changes = { ...describeStatus(target), ...describeMove(staff, move) };
  const movesStock = target === "canceled" || target === "received";
  changeRestaurantOrder(staff, stored.id, changes, {
    reason: `order-${target}`,
    movesStock,
    news: findNews(staff, move),
  });
  if (movesStock) followEventOrder(staff, stored, { isVoid: target === "canceled" });
  return describe(closePaidOrders(staff, openOrderAccount(staff, stored)));
}

function findNews(staff: StaffAtWork, { order, target }: Move): OperationNews | undefined {
  const place = nameOrderPlace(order);
  // The kitchen has nothing to stop once an order is cooked.
  if (target === "canceled") return isAwaitingGuest(order.restaurantStatus) ? undefined : { kind: "void", place };
  // The kitchen hasn't seen an order for later that is begun before its time.
  if (target === "preparing") {
    return isOrderDueForKitchen(order, Date.parse(staff.draft.now)) ? undefined : { kind: "order", place };
  }
  // The kitchen starts again, as with a new order.
  if (target === "received") return { kind: "order", place, detail: order.scheduledFor };
  // Where the kitchen works with single dishes, the staff was already told of each of them.
  return target === "ready" && !hasKitchenDisplay(staff) ? { kind: "ready", place } : undefined;
}

function readTarget(request: PlainRecord): RestaurantOrderStatus {
  const target = Object.values(RESTAURANT_ORDER_STATUSES).find((status) => status === request.nextStatus);
  if (!target) throw new ServiceError("INVALID_ARGUMENT", "Este estado no existe para un pedido de restaurante.");
  return target;
}

/** Describes an order with its account, since the whole table owes something else after a void or a reopening. */
function describeMoved(stored: StoredRestaurantOrder, account: CountedAccount, request: PlainRecord): PlainRecord {
  const order: PlainRecord = account.orders.find(({ id }) => id === stored.id) ?? stored;
  const { restaurantStatus, restaurantDelivery, paymentStatus, items } = order;
  return {
    ...describeAccount(account, request),
    restaurantStatus,
    paymentStatus,
    items,
    ...(restaurantDelivery !== undefined && { restaurantDelivery }),
    closed: restaurantStatus === "closed",
  };
}

/** How far an order has come in each status. */
const progress: Record<Exclude<RestaurantOrderStatus, "canceled">, number> = {
  received: 0,
  preparing: 1,
  ready: 2,
  served: 3,
  dispatched: 3,
  delivered: 4,
  awaiting_payment: 5,
  closed: 6,
};

function hasReached(current: RestaurantOrderStatus, target: RestaurantOrderStatus): boolean {
  if (current === "canceled" || target === "canceled") return current === target;
  return progress[current] >= progress[target];
}

export const changedMeanwhile = () =>
  new ServiceError("ABORTED", "El pedido cambió mientras tanto. Actualiza los pedidos y revísalo antes de seguir.");

function refuseMove(order: RestaurantOrder, target: RestaurantOrderStatus): ServiceError {
  const { restaurantStatus, restaurantSource } = order;
  const isOnItsWay = forwardTransitions.some(
    ({ from, to, sources }) => from === restaurantStatus && to === target && sources.includes(restaurantSource),
  );
  if (restaurantStatus === "canceled") return new ServiceError("FAILED_PRECONDITION", "Este pedido está anulado.");
  if (isOnItsWay && target === "closed") {
    const lack = order.balanceDue === null ? "No se sabe cuánto falta por cobrar" : "Todavía hay un saldo por cobrar";
    return new ServiceError("FAILED_PRECONDITION", `${lack}: registra el pago en la cuenta antes de cerrar el pedido.`);
  }
  if (target === "canceled") {
    return new ServiceError("FAILED_PRECONDITION", "Este pedido ya está terminado y no se puede anular.");
  }
  return new ServiceError("FAILED_PRECONDITION", "El pedido no puede pasar a ese estado todavía.");
}

interface Move {
  stored: StoredRestaurantOrder;
  order: RestaurantOrder;
  target: RestaurantOrderStatus;
  request: PlainRecord;
}

/** Returns what changes besides the status. */
function describeMove(staff: StaffAtWork, move: Move): PlainRecord {
  const { order, target } = move;
  switch (target) {
    case "preparing":
      return hasKitchenDisplay(staff) ? queueNow(staff, move) : changeAllLines(staff, move, "start");
    case "ready":
      if (!hasKitchenDisplay(staff)) return changeAllLines(staff, move, "ready");
      if (order.items.length > 0 && order.items.every(({ kitchen }) => kitchen.status === "ready")) return {};
      throw new ServiceError("FAILED_PRECONDITION", "Todos los artículos deben estar listos y sin faltantes.");
    case "dispatched":
      if (!order.restaurantDelivery?.assignee?.name) {
        throw new ServiceError("FAILED_PRECONDITION", "Asigna un domiciliario antes de despachar.");
      }
      return { restaurantDelivery: noteDeliveryStep(staff, order.restaurantDelivery, target) };
    case "delivered":
      return { restaurantDelivery: noteDeliveryStep(staff, order.restaurantDelivery ?? {}, target) };
    case "closed":
      return closeOrder(staff);
    case "canceled":
      return { ...cancelOrder(staff, move), cancellationType: readCancellationType(move) };
    case "received":
      return reopenOrder(staff, move);
    default:
      return {};
  }
}

/** An order for later that is begun before its time is in the kitchen's queue from now on. */
function queueNow({ draft: { now } }: StaffAtWork, { stored, order }: Move): PlainRecord {
  if (isOrderDueForKitchen(order, Date.parse(now))) return {};
  const items = order.items.map((line) => ({ ...line, kitchen: { ...line.kitchen, queuedAt: now } }));
  return { items: keepKitchenStates(stored, items) };
}

/** Lets all lines follow their order, where the kitchen works with whole orders. */
function changeAllLines(staff: StaffAtWork, { stored, order }: Move, action: KitchenLineAction): PlainRecord {
  const lineIndexes = order.items.map(({ lineIndex }) => lineIndex);
  const { items } = applyKitchenTicketAction(order, lineIndexes, action, toActor(staff));
  return { items: keepKitchenStates(stored, items) };
}

const readCancellationType = ({ request }: Move) => (request.cancellationType === "void" ? "void" : "cancel");

function readReason({ request, target }: Move): string {
  const reason = toText(request.reason).trim().slice(0, 240);
  if (reason) return reason;
  const what = target === "canceled" ? "la anulación" : "la reapertura";
  throw new ServiceError("INVALID_ARGUMENT", `Escribe el motivo de ${what}.`);
}

/** What nobody came for, or took at the door, was cooked: its ingredients stay used. */
function cancelOrder(staff: StaffAtWork, move: Move): PlainRecord {
  const { stored, order } = move;
  const reason = readReason(move);
  if (!isAwaitingGuest(order.restaurantStatus)) return voidOrder(staff, stored, reason);
  // The report of movements reads by the empty plan that nothing came back.
  const uneaten = { ...describeVoid(staff, reason), inventoryRollbackPlan: [] };
  if (order.restaurantSource !== "delivery") return uneaten;
  const restaurantDelivery = noteDeliveryStep(staff, order.restaurantDelivery ?? {}, "undelivered");
  return { ...uneaten, restaurantDelivery };
}

/** Returns the order's ingredients to stock. The result has the fields that record this and the cancellation. */
export function voidOrder(staff: StaffAtWork, stored: StoredRestaurantOrder, cancelReason: string): PlainRecord {
  return { ...returnOrderStock(staff, stored), ...describeVoid(staff, cancelReason) };
}

const describeVoid = ({ draft, profile }: StaffAtWork, cancelReason: string): PlainRecord => ({
  cancelReason,
  canceledAt: draft.now,
  canceledByProfileId: profile.id,
  canceledByProfileName: profile.name,
});

/** Reopens an order. The kitchen starts again, so each station gets a first ticket once more. */
function reopenOrder(staff: StaffAtWork, move: Move): PlainRecord {
  const reopenReason = readReason(move);
  const lineIndexes = move.order.items.map(({ lineIndex }) => lineIndex);
  const { items } = applyKitchenTicketAction(move.order, lineIndexes, "requeue", toActor(staff));
  const queuedAt = findQueueTime(move.order, staff.draft.now);
  const queued = items.map((line) => ({ ...line, kitchen: { ...line.kitchen, queuedAt } }));
  const taken = takeOrderStock(staff, move.stored);
  return {
    ...taken,
    items: keepKitchenStates(taken, queued),
    printedStations: [],
    cancelReason: "",
    reopenReason,
    reopenedAt: staff.draft.now,
  };
}
