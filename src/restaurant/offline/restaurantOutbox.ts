/*
 * Turns restaurant work done on this device into outbox operations, and names the cloud function
 * that belongs to each kind of work. The two exported builders clean the ids, throw if something
 * essential is lacking, and pass the rest to one shared builder that adds the key, the summary and
 * the metadata. The request for the cloud travels whole in `payload.callablePayload`, while the
 * summary beside it holds a few short fields. Keys are derived from store, kind and action id, so
 * building the same action twice gives the same key.
 */
import type { RestaurantFunction } from "../../core/backend/restaurantClient";
import { type Fields, parseNonNegative, toFields } from "../../core/rules/cloudValues";
import { numberWithin } from "../../core/rules/rounding";
import { firstText, sanitizeMultilineText, sanitizePlainText } from "../../core/rules/text";
import type { OutboxOperation, OutboxOperationInput, OutboxOperationType } from "../../local-first/outboxTypes";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { sanitizeRestaurantId } from "./cleanValues";

/** What may be done without a network, and what the cloud does with it afterwards. */
export const RESTAURANT_OUTBOX_KINDS = {
  WAITER_CREATE_ORDER: "waiter_create_order",
  STATUS_UPDATE: "status_update",
  LINE_UPDATE: "line_update",
  TICKET_UPDATE: "ticket_update",
  PRINT_REGISTER: "print_register",
} as const;

export type RestaurantOutboxKind = (typeof RESTAURANT_OUTBOX_KINDS)[keyof typeof RESTAURANT_OUTBOX_KINDS];

/**
 * The type demands an entry for each kind, so a new kind doesn't compile until it has a function
 * here. isRestaurantOutboxKind uses the same keys as its list of valid kinds.
 */
export const outboxFunctions: Readonly<Record<RestaurantOutboxKind, RestaurantFunction>> = {
  waiter_create_order: "restaurantStaffCreateOrder",
  status_update: "restaurantOrderUpdateStatus",
  line_update: "restaurantOrderUpdateLine",
  ticket_update: "restaurantOrderUpdateTicket",
  print_register: "restaurantOrderRegisterPrint",
};

/**
 * Kinds are also read back from stored payloads as plain text. Looking only at own keys keeps
 * inherited names such as "toString" from passing as a kind.
 */
export const isRestaurantOutboxKind = (kind: string): kind is RestaurantOutboxKind =>
  Object.hasOwn(outboxFunctions, kind);

/** Whether the kitchen refused what a waiter had taken down without a network. */
export const isRefusedTicket = ({ status, payload }: Pick<OutboxOperation, "status" | "payload">): boolean =>
  status === "conflict" && payload.kind === RESTAURANT_OUTBOX_KINDS.WAITER_CREATE_ORDER;

/**
 * A kind that isn't listed here becomes an "update".
 */
const operationTypes: Partial<Record<RestaurantOutboxKind, OutboxOperationType>> = {
  waiter_create_order: "create",
  print_register: "print",
};

/** Who does it, and in which restaurant. */
export interface OutboxAuthor {
  ownerUid: string;
  storeId: string;
  profileId: string;
  userId?: string;
}

/** The beginning of the keys of all changes in a restaurant. */
export const getIdempotencyStart = (storeId: string): string => `${sanitizeRestaurantId(storeId)}:restaurant:`;

interface RestaurantOperation extends OutboxAuthor {
  kind: RestaurantOutboxKind;
  entityId: string;
  /** Made once, when the button is pressed. The cloud carries out each id only once. */
  actionId: string;
  callablePayload: Fields;
  /**
   * Cut down to five cleaned fields in the operation, whereas `callablePayload` goes in as it is
   * given.
   */
  summary: Fields;
}

/**
 * Checks nothing itself: callers must already have made sure that the store, entity and action ids
 * they need are there. The owner isn't a field of the result and is found only inside the request.
 */
function buildRestaurantOutboxOperation(operation: RestaurantOperation): OutboxOperationInput {
  const { kind, callablePayload, summary } = operation;
  const storeId = sanitizeRestaurantId(operation.storeId);
  // Store "s1", kind "status_update" and action "status-x" give the key
  // "s1:restaurant:status_update:status-x". Its beginning must stay what getIdempotencyStart
  // returns, since listKeptChanges finds a restaurant's operations by it.
  return {
    storeId,
    profileId: sanitizeRestaurantId(operation.profileId),
    userId: sanitizeRestaurantId(operation.userId),
    entityType: "restaurant_order",
    operationType: operationTypes[kind] ?? "update",
    entityId: operation.entityId,
    idempotencyKey: `${getIdempotencyStart(storeId)}${kind}:${operation.actionId}`,
    payload: {
      kind,
      callablePayload,
      summary: {
        orderNumber: sanitizePlainText(summary.orderNumber, 80),
        tableLabel: sanitizePlainText(summary.tableLabel, 80),
        itemCount: parseNonNegative(summary.itemCount),
        nextStatus: sanitizeRestaurantId(summary.nextStatus, 40),
        stationId: sanitizeRestaurantId(summary.stationId, 60),
      },
    },
    metadata: { restaurantOperation: kind, requiresManualReviewOnConflict: true },
  };
}

interface WaiterOrder extends OutboxAuthor {
  tableId: string;
  tableLabel?: string;
  /** When it was taken, and the account that was open at the table. */
  takenAt: string;
  accountId: string;
  guestCount?: number;
  idempotencyKey: string;
  orderNote?: string;
  items: readonly object[];
}

/**
 * The request carries at most this many items, taken from the start of the list.
 */
const MOST_LINES = 120;
const readGuestCount = numberWithin(1, 100, 1);

/** A table's order that a waiter takes without a network. */
export function buildWaiterOrderOutboxOperation(order: WaiterOrder): OutboxOperationInput {
  const { items } = order;
  const callablePayload = {
    ownerUid: sanitizeRestaurantId(order.ownerUid),
    storeId: sanitizeRestaurantId(order.storeId),
    profileId: sanitizeRestaurantId(order.profileId),
    tableId: sanitizeRestaurantId(order.tableId),
    takenAt: order.takenAt,
    accountId: order.accountId,
    guestCount: readGuestCount(order.guestCount),
    idempotencyKey: sanitizeRestaurantId(order.idempotencyKey),
    orderNote: sanitizeMultilineText(order.orderNote, 500),
    items: items.slice(0, MOST_LINES),
  };
  // The cleaned ids are tested, not the ones passed in, because the cleaned ones are what the
  // request and the key are made of.
  const { storeId, tableId, idempotencyKey } = callablePayload;
  if (!storeId || !tableId || !idempotencyKey || items.length === 0) {
    throw new Error("restaurant-waiter-outbox-payload-invalid");
  }
  // The order has no id from the cloud yet, so its entity id is made from its key: "waiter 1" is
  // cleaned to "waiter-1" and gives "waiter-waiter-1". The same cleaned key serves as the action
  // id, which keeps a repeated build of one order under one idempotency key.
  return buildRestaurantOutboxOperation({
    ownerUid: order.ownerUid,
    storeId,
    profileId: order.profileId,
    userId: order.userId,
    kind: "waiter_create_order",
    entityId: `waiter-${idempotencyKey}`,
    actionId: idempotencyKey,
    callablePayload,
    summary: { tableLabel: order.tableLabel, itemCount: items.length },
  });
}

/** Returns a refused ticket as if it were taken now, for whoever sits at its table. */
export function takeTicketAnew<Ticket extends Pick<OutboxOperation, "payload">>(operation: Ticket): Ticket {
  // Only these two fields are replaced. The items, the table and the idempotency key stay, and the
  // spreads copy each level that changes, so the operation passed in is left as it was.
  const taken = { takenAt: new Date().toISOString(), accountId: "" };
  const callablePayload = { ...toFields(operation.payload.callablePayload), ...taken };
  return { ...operation, payload: { ...operation.payload, callablePayload } };
}

interface OrderOperation extends OutboxAuthor {
  order: Pick<RestaurantOrder, "id" | "orderNumber" | "tableLabel">;
  kind: RestaurantOutboxKind;
  actionId: string;
  /** The request that the cloud's function gets. */
  callablePayload?: Fields;
}

/** A change of an order that the cloud knows. */
export function buildRestaurantOperationOutboxOperation(operation: OrderOperation): OutboxOperationInput {
  const { order, kind, callablePayload = {} } = operation;
  // The order's own id comes first, and the one in the request is used only if that is lacking.
  // The action id below follows the same rule.
  const orderId = sanitizeRestaurantId(firstText(order.id, callablePayload.orderId));
  const actionId = sanitizeRestaurantId(firstText(operation.actionId, callablePayload.actionId));
  // The kind is tested at run time as well, since its type says nothing about a value that was
  // cast.
  if (!orderId || !actionId || !isRestaurantOutboxKind(kind)) {
    throw new Error("restaurant-operation-outbox-payload-invalid");
  }
  // Read only for the summary; both stay in the request too. They are undefined for kinds of work
  // that don't use them.
  const { nextStatus, stationId } = callablePayload;
  // In the request, the cleaned ids are spread after the caller's fields and so replace any of the
  // same name. The request therefore can't name another order or action than the operation's own
  // entity id and key.
  return buildRestaurantOutboxOperation({
    ownerUid: operation.ownerUid,
    storeId: operation.storeId,
    profileId: operation.profileId,
    userId: operation.userId,
    kind,
    entityId: orderId,
    actionId,
    callablePayload: {
      ...callablePayload,
      ownerUid: sanitizeRestaurantId(operation.ownerUid),
      storeId: sanitizeRestaurantId(operation.storeId),
      profileId: sanitizeRestaurantId(operation.profileId),
      orderId,
      actionId,
    },
    summary: { orderNumber: order.orderNumber, tableLabel: order.tableLabel, nextStatus, stationId },
  });
}
