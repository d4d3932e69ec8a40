import { hasSameContent } from "../../core/rules/fingerprint";
import { layChangeOver, type OrderChange } from "../offline/orderChanges";
import { isOrderOver } from "../orders/orderQueue";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { emptyOperationsState, type OperationFocusRequest, type RestaurantOperationsState } from "./operationsState";

/** The open restaurant's orders, and how far this device knows them. */
export interface OperationsQueue {
  /** The orders that screens show: those that were read, with the changes made here. */
  orders: readonly RestaurantOrder[];
  /** The orders as the cloud last sent them, or the device's copy. */
  readOrders: readonly RestaurantOrder[];
  /** When that reading began, by this device's clock. 0 before the first one. */
  readAt: number;
  /** Changes made here that `readOrders` can't contain yet, the oldest first. */
  changes: readonly OrderChange[];
  operations: RestaurantOperationsState;
  /** The cloud has said what the profile may do. Until then its permissions say so. */
  areCapabilitiesKnown: boolean;
  /** How many changes the cloud has signalled since the last reading began. */
  unreadCount: number;
  isRefreshing: boolean;
  /** The time as it is shown. */
  lastUpdatedAt: string;
  /** Says that the orders come from the device's copy; empty if they don't. */
  cacheNotice: string;
  /** The order whose change has to end before another one of it. */
  updatingOrderId: string;
  focusRequest: OperationFocusRequest | null;
}

export const emptyOperationsQueue: OperationsQueue = {
  orders: [],
  readOrders: [],
  readAt: 0,
  changes: [],
  operations: emptyOperationsState,
  areCapabilitiesKnown: false,
  unreadCount: 0,
  isRefreshing: false,
  lastUpdatedAt: "",
  cacheNotice: "",
  updatingOrderId: "",
  focusRequest: null,
};

/** The shell's store for the queue. */
export interface QueueStore {
  getState(): OperationsQueue;
  setState(update: Partial<OperationsQueue> | ((queue: OperationsQueue) => Partial<OperationsQueue>)): void;
}

type Known = Pick<OperationsQueue, "readOrders" | "changes" | "operations">;

/** The queue with something new known about its orders. Those that stay as they were aren't drawn again. */
export function showOrders(queue: OperationsQueue, news: Partial<Known>): Partial<OperationsQueue> {
  const known = { readOrders: queue.readOrders, changes: queue.changes, operations: queue.operations, ...news };
  const { stations } = known.operations;
  const shown = new Map(queue.orders.map((order) => [order.id, order]));
  const orders = known.readOrders.map((order) => {
    const laidOver = known.changes
      .filter(({ orderId }) => orderId === order.id)
      .reduce((current, change) => layChangeOver(current, change, stations), order);
    const last = shown.get(order.id);
    return last && last !== laidOver && hasSameContent(last, laidOver) ? last : laidOver;
  });
  return { ...known, orders };
}

/**
 * Takes over the cloud's answer about one order. One that is over now leaves the queue. Those that were over before are there to be
 * reopened, or because somebody has searched for them.
 */
export function patchReadOrder(
  queue: OperationsQueue,
  orderId: string,
  patch: (order: RestaurantOrder) => RestaurantOrder,
): Partial<OperationsQueue> {
  const readOrders = queue.readOrders.flatMap((order) => {
    if (order.id !== orderId) return order;
    const patched = patch(order);
    return isOrderOver(patched) && !isOrderOver(order) ? [] : patched;
  });
  return showOrders(queue, { readOrders });
}

/** Has an order's card say that it is being changed, until the answer is called. */
export function holdOrder(queue: QueueStore, orderId: string): () => void {
  queue.setState({ updatingOrderId: orderId });
  return () => queue.setState(({ updatingOrderId }) => (updatingOrderId === orderId ? { updatingOrderId: "" } : {}));
}
