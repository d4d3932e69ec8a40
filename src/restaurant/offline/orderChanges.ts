import { toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { readLocalDb } from "../../local-first/localTransaction";
import { getMutationTime } from "../../local-first/outbox";
import { getOperationTime, listQueuedChanges, readOutboxOperations } from "../../local-first/outboxQueue";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import {
  applyKitchenTicketAction,
  isDoneAtStove,
  type KitchenActor,
  type KitchenLineAction,
  suitsKitchenAction,
} from "../kitchen/kitchenActions";
import type { KitchenLine } from "../kitchen/kitchenLines";
import type { KitchenStation } from "../kitchen/stations";
import { getRestaurantOrderStatus } from "../orders/orderContract";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { getIdempotencyStart, isRestaurantOutboxKind, type RestaurantOutboxKind } from "./restaurantOutbox";

/**
 * Something that was done to an order on this device. Whatever is read of the order afterwards may not know of it yet:
 *
 *   pressed ──> on its way ──┬──> the cloud has it ──> a later reading holds it
 *      │                     └──> refused: the order shows what the cloud says
 *      └──> kept in the outbox, until the cloud can be reached
 */
export interface OrderChange {
  /** Made when the button is pressed. The cloud carries out each id only once. */
  actionId: string;
  orderId: string;
  kind: Exclude<RestaurantOutboxKind, "waiter_create_order">;
  /** The request for the cloud's function. */
  request: Record<string, unknown>;
  actor: KitchenActor;
  /** True if the change is in the outbox, and outlives this page. */
  isKept: boolean;
  /** When the cloud had it, by this device's clock. Undefined while it hasn't. */
  settledAt?: number;
  /** A ticket that the cloud may have noted, and that no paper has come out for. */
  isOwed?: boolean;
}

/**
 * The order as it stands after the change. One that the order holds already, or that somebody has overtaken, changes nothing:
 * each names the state that it was made for.
 */
export function layChangeOver(
  order: RestaurantOrder,
  change: OrderChange,
  stations: readonly KitchenStation[] = [],
): RestaurantOrder {
  const changed = applyChange(order, change, stations);
  if (changed === order || !change.isKept || change.settledAt !== undefined) return changed;
  return { ...changed, restaurantOfflinePending: true };
}

function applyChange(
  order: RestaurantOrder,
  { kind, request, actor, isKept, isOwed }: OrderChange,
  stations: readonly KitchenStation[],
): RestaurantOrder {
  switch (kind) {
    case "status_update":
      if (order.restaurantStatus !== request.expectedStatus) return order;
      return { ...order, restaurantStatus: getRestaurantOrderStatus(request.nextStatus) };
    case "line_update": {
      const station = stations.find(({ id }) => id === request.stationId);
      const options = { ...request, stationLabel: station?.label };
      return applyToLines(order, [{ ...request, revision: request.expectedRevision }], {
        request,
        options,
        actor,
        isKept,
      });
    }
    case "ticket_update":
      return applyToLines(order, asArray(request.expectedRevisions).map(toFields), {
        request,
        options: {},
        actor,
        isKept,
      });
    case "print_register": {
      const stationId = toText(request.stationId);
      return isOwed ? forgetPrint(order, stationId) : notePrint(order, stationId, actor.now);
    }
  }
}

interface KitchenWork extends Pick<OrderChange, "request" | "actor" | "isKept"> {
  options: object;
}

/** Lines that are still as they were when somebody pressed, and those that were cooked without a network. */
function applyToLines(
  order: RestaurantOrder,
  seen: readonly { lineIndex?: unknown; revision?: unknown }[],
  { request, options, actor, isKept }: KitchenWork,
): RestaurantOrder {
  const action = request.action as KitchenLineAction;
  const isMeant = (line: KitchenLine) => {
    const { revision } = seen.find(({ lineIndex }) => lineIndex === line.lineIndex) ?? {};
    const wasCooked = isKept && isDoneAtStove(action) && Number(revision) < line.kitchen.revision;
    return revision === line.kitchen.revision || (wasCooked && suitsKitchenAction(line, action));
  };
  const indexes = order.items.filter(isMeant).map(({ lineIndex }) => lineIndex);
  if (indexes.length === 0) return order;
  return applyKitchenTicketAction(order, indexes, action, actor, options);
}

/** A station's ticket is on paper. */
export function notePrint(order: RestaurantOrder, stationId: string, printedAt: string): RestaurantOrder {
  const { printedStations, printCount } = order;
  if (printedStations?.includes(stationId)) return order;
  return {
    ...order,
    printCount: printCount + 1,
    printedStations: [...(printedStations ?? []), stationId],
    lastPrintedAt: printedAt,
  };
}

function forgetPrint(order: RestaurantOrder, stationId: string): RestaurantOrder {
  const { printedStations, printCount } = order;
  if (!printedStations?.includes(stationId)) return order;
  return { ...order, printCount: printCount - 1, printedStations: printedStations.filter((id) => id !== stationId) };
}

const WEEK_MS = 7 * 24 * 3_600_000;

/** Changes that a reading at that time can't contain: unsent ones, and those that reached the cloud only later. */
export async function listKeptChanges(storeId: string, readAt: number): Promise<OrderChange[]> {
  const [queue, ids] = await Promise.all([
    listQueuedChanges(storeId),
    readLocalDb(["outbox"], (transaction) =>
      transaction.findKeys("outbox", "idempotencyKey", getIdempotencyStart(storeId)),
    ),
  ]);
  const waitingIds = new Set(queue.map(({ clientMutationId }) => clientMutationId));
  // A device keeps what it has sent for good: hardly any of it can be newer than the reading.
  const isWanted = (id: string) => waitingIds.has(id) || getMutationTime(id) > readAt - WEEK_MS;
  const operations = await readOutboxOperations(ids.filter(isWanted));
  return operations
    .sort((one, other) => getOperationTime(one) - getOperationTime(other))
    .flatMap(readKeptChange)
    .filter(({ settledAt = Number.POSITIVE_INFINITY }) => settledAt >= readAt);
}

function readKeptChange(operation: OutboxOperation): OrderChange[] {
  const { payload, status, syncedAtLocal = "", createdAtLocal, entityId, profileId } = operation;
  const kind = toText(payload.kind);
  const isRefused = status === "conflict" || status === "discarded";
  if (isRefused || !isRestaurantOutboxKind(kind) || kind === "waiter_create_order") return [];
  const request = toFields(payload.callablePayload);
  return [
    {
      actionId: toText(request.actionId),
      orderId: entityId,
      kind,
      request,
      actor: { now: createdAtLocal, profileId, profileName: "" },
      isKept: true,
      settledAt: status === "synced" ? Date.parse(syncedAtLocal) : undefined,
    },
  ];
}
