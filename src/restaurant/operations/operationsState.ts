import type { DueCateringEvent } from "../catering/cateringEvent";
import type { CourierAssignment } from "../delivery/deliveryDetails";
import type { KitchenLineAction, KitchenLineOptions, KitchenTicketAction } from "../kitchen/kitchenActions";
import type { KitchenLine } from "../kitchen/kitchenLines";
import type { KitchenStation } from "../kitchen/stations";
import type { RestaurantOrderStatus } from "../orders/orderContract";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import type { RestaurantOperationCapabilities } from "../staff/operationCapabilities";
import type { TableLayout } from "../tables/tableLayout";

export const TABLE_STATUSES = ["free", "occupied", "waiting", "ready", "requesting_check"] as const;

type TableStatus = (typeof TABLE_STATUSES)[number];

/** A table as the restaurant's staff see it now. */
export interface RestaurantTable {
  id: string;
  tableCode: string;
  label: string;
  diningRoomId: string;
  capacity: number;
  /** "waiting" and "ready" tell of what its guests choose on their telephones; "other" of what a later version knows. */
  operationalStatus: TableStatus | "other";
  /** The open account of who sits there; empty for a free table. */
  accountId: string;
  declaredGuestCount: number;
  joinedCount: number;
  readyCount: number;
  openOrderCount: number;
  serviceRequestCount: number;
  /** True if the table is the profile's own. */
  ownTable: boolean;
  layout: TableLayout;
}

/** What a guest asks for at their table. */
export interface TableServiceRequest {
  id: string;
  tableId: string;
  tableCode: string;
  tableLabel: string;
  /** One of `TABLE_SERVICE_REQUEST_TYPES`, or one of a later version. */
  requestType: string;
  createdAt: string;
}

/** What came with the last reading of the restaurant's orders. */
export interface RestaurantOperationsState {
  stations: KitchenStation[];
  tables: RestaurantTable[];
  pilotMetricsRows: Record<string, unknown>[];
  serviceRequests: TableServiceRequest[];
  serviceRequestsTruncated: boolean;
  dueEvents: DueCateringEvent[];
  advancedOperationsEnabled: boolean;
  canViewAnalytics: boolean;
  capabilities: RestaurantOperationCapabilities;
  activeQueueCoverage: { partial?: boolean };
  /** The server's clock against this device's, as `measureServerLead` found it when the list came: the kitchen's timers follow it. */
  serverLeadMs: number;
  nextCursor: string;
  hasMore: boolean;
  operationSignalId: string;
  /** Reservations that nobody has confirmed yet. */
  unansweredReservations: number;
}

export const emptyOperationsState: RestaurantOperationsState = {
  stations: [],
  tables: [],
  pilotMetricsRows: [],
  serviceRequests: [],
  serviceRequestsTruncated: false,
  dueEvents: [],
  advancedOperationsEnabled: false,
  canViewAnalytics: false,
  capabilities: {},
  activeQueueCoverage: {},
  serverLeadMs: 0,
  nextCursor: "",
  hasMore: false,
  operationSignalId: "",
  unansweredReservations: 0,
};

/** Asks the board to bring one order into view, or a table with all of its orders. */
export interface OperationFocusRequest {
  /** The order to show; empty if a table is asked for. */
  orderId: string;
  tableId?: string;
  /** Finds an order that has left the board; empty if nobody knows the number. */
  orderNumber?: string;
  /** New for every request. */
  nonce: string;
  /** The reading that may bring the order is over, or wasn't needed. */
  refreshSettled: boolean;
}

export type FocusFailure = "not_loaded" | "closed" | "unsupported_source";

export interface StatusChangeDetails {
  reason?: string;
  /** "cancel" at the guest's wish, "void" for the restaurant's own reasons. */
  cancellationType?: "cancel" | "void";
}

export type TicketPrintType = "initial" | "reprint" | "change" | "cancellation";

/**
 * The outcome of a button on the board. `false` means that the change failed and the person was told why: then the
 * window that asked for it stays open. Anything else is a success.
 */
type ChangeOutcome = Promise<boolean>;

export interface OperationActions {
  onRefresh(): void;
  onLoadMore(): void;
  onStatusChange(order: RestaurantOrder, status: RestaurantOrderStatus, details?: StatusChangeDetails): ChangeOutcome;
  onLineUpdate(
    order: RestaurantOrder,
    line: KitchenLine,
    action: KitchenLineAction,
    options?: KitchenLineOptions,
  ): ChangeOutcome;
  onTicketUpdate(
    order: RestaurantOrder,
    lines: readonly KitchenLine[],
    action: KitchenTicketAction,
    stationId: string,
    options?: { courseId?: string },
  ): ChangeOutcome;
  /** Takes a dish that ran out from the order, also once the kitchen has begun. */
  onRemoveMissingLine(order: RestaurantOrder, line: KitchenLine): ChangeOutcome;
  /** Tells everybody that the dish is sold out. */
  onDishSoldOut(productId: string): ChangeOutcome;
  onPrintOrder(
    order: RestaurantOrder,
    stationId: string,
    reason: string,
    options?: { printType?: TicketPrintType; lineIndexes?: readonly number[] },
  ): ChangeOutcome;
  onDeliveryAssign(order: RestaurantOrder, assignment: CourierAssignment): ChangeOutcome;
  /** Finds a paid order that has left the board. If there is none, says so and returns undefined. */
  onFindClosedOrder(orderNumber: string): Promise<RestaurantOrder | undefined>;
  /** Settles once the cloud has answered. */
  onResolveServiceRequest(requestId: string): Promise<void>;
  /** Sends an event to the kitchen. */
  onActivateEvent(event: DueCateringEvent): ChangeOutcome;
}
