import { restaurantClient } from "../../core/backend/backendClients";
import type { RestaurantFunction } from "../../core/backend/restaurantClient";
import { toFields } from "../../core/rules/cloudValues";
import { firstText, toLowerText, toText } from "../../core/rules/text";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";

/** What waiters and the kitchen do with an order, and the cloud's function for it. */
const FUNCTIONS = new Map<string, RestaurantFunction>([
  ["waiter_create_order", "restaurantStaffCreateOrder"],
  ["status_update", "restaurantOrderUpdateStatus"],
  ["line_update", "restaurantOrderUpdateLine"],
  ["ticket_update", "restaurantOrderUpdateTicket"],
  ["print_register", "restaurantOrderRegisterPrint"],
]);

/** The function looked at the request and said no: it would say so again. */
const REFUSALS = /aborted|failed-precondition|permission-denied|not-found|already-exists|invalid-argument/;

const syncRestaurantOrderAction: OutboxHandler = async ({ payload }, session) => {
  const kind = toText(payload.kind).trim();
  const functionName = FUNCTIONS.get(kind);
  if (!functionName) return refuse("restaurant-operation-kind-unsupported", { kind });
  const request = toFields(payload.callablePayload);
  try {
    const { orderId, idempotent } = toFields(await restaurantClient[functionName](request));
    session.noteCloudChange(["orders"], `restaurant-outbox-${kind}`);
    return { summary: { kind, orderId: firstText(orderId, request.orderId), idempotent: idempotent === true } };
  } catch (error) {
    const { code, details } = toFields(error);
    const reason = firstText(code, toFields(details).code).slice(0, 120);
    if (!REFUSALS.test(toLowerText(reason))) throw error;
    return refuse(reason, { kind, orderId: firstText(request.orderId) });
  }
};

export const restaurantOutboxHandlers: OutboxHandlers = {
  "restaurant_order:create": syncRestaurantOrderAction,
  "restaurant_order:update": syncRestaurantOrderAction,
  "restaurant_order:print": syncRestaurantOrderAction,
};
