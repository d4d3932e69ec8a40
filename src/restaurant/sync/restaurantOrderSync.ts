import { restaurantClient } from "../../core/backend/backendClients";
import { toCloudTime } from "../../core/backend/cloudTime";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import { readOutboxOperations } from "../../local-first/outboxQueue";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import { isDoneAtStove } from "../kitchen/kitchenActions";
import { getRestaurantErrorCode, isRestaurantConflictError } from "../offline/restaurantErrors";
import { isRestaurantOutboxKind, outboxFunctions } from "../offline/restaurantOutbox";

const syncRestaurantOrderAction: OutboxHandler = async (operation, session) => {
  const { payload } = operation;
  const kind = toText(payload.kind).trim();
  if (!isRestaurantOutboxKind(kind)) return refuse("restaurant-operation-kind-unsupported", { kind });
  await requireEarlierChanges({ ...operation, dependencies: await listUnanswered(operation) });
  const request = describeWork(toFields(payload.callablePayload));
  try {
    const { orderId, idempotent } = toFields(await restaurantClient[outboxFunctions[kind]](request));
    session.noteCloudChange(["orders"], `restaurant-outbox-${kind}`);
    return { summary: { kind, orderId: firstText(orderId, request.orderId), idempotent: idempotent === true } };
  } catch (error) {
    if (!isRestaurantConflictError(error)) throw error;
    const { message } = toFields(error);
    return refuse(getRestaurantErrorCode(error), {
      kind,
      orderId: firstText(request.orderId),
      reason: toText(message),
    });
  }
};

/**
 * The cloud refuses what was pressed on an older state of a line. Nobody cooks a dish again because its note was changed.
 * When a ticket was taken, the device has noted by its own clock.
 */
function describeWork(request: Fields): Fields {
  if (request.takenAt) return { ...request, takenAt: toCloudTime(toText(request.takenAt)) };
  if (!isDoneAtStove(request.action)) return request;
  const { expectedRevision, expectedRevisions, ...work } = request;
  if (!expectedRevisions) return work;
  const lines = asArray(expectedRevisions).map((line) => ({ lineIndex: toFields(line).lineIndex }));
  return { ...work, expectedRevisions: lines };
}

/**
 * The earlier changes that still wait for the cloud. If it has refused one, those after it are sent all the same: the
 * cloud knows whether they still fit.
 */
async function listUnanswered({ dependencies }: OutboxOperation): Promise<string[]> {
  const earlier = await readOutboxOperations(dependencies);
  return earlier.filter(({ status }) => status !== "conflict").map(({ clientMutationId }) => clientMutationId);
}

export const restaurantOutboxHandlers: OutboxHandlers = {
  "restaurant_order:create": syncRestaurantOrderAction,
  "restaurant_order:update": syncRestaurantOrderAction,
  "restaurant_order:print": syncRestaurantOrderAction,
};
