/*
 * Asks the cloud for one closed order by its number and adds it to the queue's readOrders through
 * showOrders, so that it can be opened from the board. The caller gets the same order back, or
 * undefined when the device is offline, when the search fails, or when the visit is over before
 * the answer comes.
 */
import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { withTimeout } from "../../core/runtime/timeLimits";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import { type QueueStore, showOrders } from "./operationsQueue";
import type { OperationActions } from "./operationsState";
import { ANSWER_LIMIT_MS, beginVisit, type OperationsServices } from "./shellServices";

/** Finds what was paid and has left the board, so that its payments can be looked at and given back. */
export function createClosedOrderSearch(
  queue: QueueStore,
  services: OperationsServices,
): OperationActions["onFindClosedOrder"] {
  return async (orderNumber) => {
    const { request, isCurrent, tell } = beginVisit(services);
    if (!services.isOnline()) {
      tell("Conéctate para buscar un pedido cerrado.", "error");
      return undefined;
    }
    try {
      const search = restaurantClient.restaurantOrderFindClosed({ ...request, orderNumber });
      const answer = toFields(await withTimeout(search, ANSWER_LIMIT_MS));
      // An answer to a visit that is over ends here, without a message, and never reaches the
      // queue.
      if (!isCurrent()) return undefined;
      const order = readRestaurantOrder(answer.order, queue.getState().operations.stations);
      // An earlier copy with the same id goes first: searching twice for one order leaves a single
      // entry, the newest, at the end.
      queue.setState((held) =>
        showOrders(held, { readOrders: [...held.readOrders.filter(({ id }) => id !== order.id), order] }),
      );
      return order;
    } catch (error) {
      tell(describeFailure(error, "No fue posible buscar el pedido."), "error");
      return undefined;
    }
  };
}
