import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { measureSlowOperation } from "../../core/diagnostics/slowOperations";
import { parseNonNegative, toFields } from "../../core/rules/cloudValues";
import { createDateStyle } from "../../core/rules/dateTexts";
import { hasSameContent } from "../../core/rules/fingerprint";
import { asArray, toText } from "../../core/rules/text";
import { shareRunning } from "../../core/runtime/shareRunning";
import { withTimeout } from "../../core/runtime/timeLimits";
import type { DueCateringEvent } from "../catering/cateringEvent";
import { notifyRestaurantOperations } from "../devices/deviceHealth";
import { normalizeKitchenStations } from "../kitchen/stations";
import {
  type CopyScope,
  cacheRestaurantOperations,
  cacheRestaurantTables,
  readCachedRestaurantOperations,
  readCachedRestaurantTables,
} from "../offline/operationsCopy";
import { listKeptChanges, type OrderChange } from "../offline/orderChanges";
import { isRetryableNetworkError } from "../offline/restaurantErrors";
import { isOrderOver } from "../orders/orderQueue";
import { createOrderReader } from "../orders/orderReader";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import type { RestaurantOperationCapabilities } from "../staff/operationCapabilities";
import { type OperationsQueue, type QueueStore, showOrders } from "./operationsQueue";
import type { RestaurantOperationsState, RestaurantTable } from "./operationsState";
import { readRestaurantTables, readServiceRequests, settleServiceRequest } from "./restaurantTables";
import { measureServerLead } from "./serverClock";
import { ANSWER_LIMIT_MS, awaitAnswer, beginVisit, type OperationsServices } from "./shellServices";

interface RefreshServices extends OperationsServices {
  /** Reads the orders that buyers have sent from the catalog. */
  refreshCatalogOrders(): Promise<unknown>;
  /** Whether the profile may see the tables, which are read only then. */
  mayListTables(): boolean;
}

export interface RefreshOptions {
  /** Adds the next page to what is shown. */
  append?: boolean;
}

const PAGE_SIZE = 40;
const SLOW_MS = 1_500;
const MOST_METRICS_ROWS = 200;

const minuteStyle = createDateStyle({ hour: "numeric", minute: "2-digit" });
const secondStyle = createDateStyle({ hour: "numeric", minute: "2-digit", second: "2-digit" });

type Visit = ReturnType<typeof beginVisit>;

/**
 * Reads the restaurant's orders, from the cloud or from the device's copy. Neither may know yet what was done on this device:
 * that is laid over them each time.
 */
export function createRefreshActions(queue: QueueStore, services: RefreshServices) {
  const readOrders = createOrderReader();
  /** Reads once at a time. Whoever asks meanwhile waits for the same answer. */
  const readOnce = shareRunning(async (_visit: string, append: boolean) => {
    const visit = beginVisit(services);
    queue.setState({ isRefreshing: true });
    try {
      await (services.isOnline() ? readCloud(visit, append) : readCopy(visit));
    } catch (error) {
      await goOnWithCopy(visit, error);
    } finally {
      if (visit.isCurrent()) queue.setState({ isRefreshing: false });
    }
  });

  const refreshRestaurantOperations = ({ append = false }: RefreshOptions = {}): Promise<void> =>
    readOnce(services.getVisit(), append);

  async function readCloud(visit: Visit, append: boolean): Promise<void> {
    const startedAt = Date.now();
    const { operations: shown, readAt: shownSince, unreadCount: readCount } = queue.getState();
    const cursor = append ? shown.nextCursor : "";
    const list = () => restaurantClient.restaurantOperationsList({ ...visit.request, pageSize: PAGE_SIZE, cursor });
    const context = { module: "restaurants", append, thresholdMs: SLOW_MS };
    // The till's inbox is read along. If it can't be reached, the orders are shown all the same.
    if (!append) void services.refreshCatalogOrders().catch(() => {});
    const [answer, tables] = await withTimeout(
      Promise.all([
        measureSlowOperation("restaurant.operations.refresh", list, context),
        append ? undefined : readTables(visit),
      ]),
      ANSWER_LIMIT_MS,
    );
    // The pages that are there already are as old as before.
    const readAt = append ? shownSince : startedAt;
    const listChanges = await readKeptChanges(visit, readAt);
    if (!visit.isCurrent()) return;

    const before = queue.getState();
    const reply = toFields(answer);
    const stations = normalizeKitchenStations(reply.stations);
    const answers = asArray(reply.orders).filter((order) => toFields(order).restaurantMode !== false);
    const read = readOrders(answers, stations);
    const operations = readOperations(reply, before.operations, { append, tables });
    queue.setState((held) => ({
      ...showOrders(held, {
        operations,
        readOrders: append ? joinPages(held.readOrders, read) : joinPages(read, held.readOrders.filter(isFound)),
        changes: listChanges(held.changes),
      }),
      readAt,
      unreadCount: append ? held.unreadCount : held.unreadCount - readCount,
      areCapabilitiesKnown: true,
      cacheNotice: "",
      lastUpdatedAt: secondStyle.format(new Date()),
    }));
    if (append) return;
    tellNews(before.orders, queue.getState().orders);
    await keepCopy(visit.author, queue.getState(), tables);
  }

  /** The tables; undefined without an answer. A profile that may not see them gets none. */
  const readTables = async ({ request }: Visit): Promise<unknown> =>
    services.mayListTables()
      ? restaurantClient
          .restaurantStaffListTables(request)
          .catch((error) => (isRetryableNetworkError(error) ? undefined : {}))
      : {};

  async function readCopy(visit: Visit): Promise<void> {
    const scope = visit.author;
    const [copy, tables] = await Promise.all([
      readCachedRestaurantOperations(scope),
      readCachedRestaurantTables(scope),
    ]);
    if (!copy?.orders.length) {
      throw new Error("Conéctate una vez para preparar caja y cocina en este dispositivo.");
    }
    const notice = copy.stale
      ? "Copia local antigua · reconcilia antes de continuar"
      : "Copia local · cambios compatibles quedan en cola";
    const notes = { cacheNotice: notice, lastUpdatedAt: minuteStyle.format(new Date(copy.cachedAt)) };
    await showCopy(visit, { ...copy, tables: tables?.tables ?? [] }, notes);
  }

  /**
   * Shows the device's copy on a page that has nothing else yet. If the line is dead, the cloud's refusal comes late, or
   * never.
   */
  async function showCopyMeanwhile(): Promise<void> {
    const visit = beginVisit(services);
    const isUnread = () => visit.isCurrent() && queue.getState().readAt === 0;
    if (isUnread()) await readCopy({ ...visit, isCurrent: isUnread }).catch(() => {});
  }

  type Copy = NonNullable<Awaited<ReturnType<typeof readCachedRestaurantOperations>>> & { tables?: RestaurantTable[] };

  /** Shows the device's copy, except where the page already knows more. */
  async function showCopy(visit: Visit, copy: Copy, notes: Partial<OperationsQueue>): Promise<void> {
    const copiedAt = Date.parse(copy.cachedAt) || 0;
    const { readAt: shownAt, readOrders: shown } = queue.getState();
    const isShownNewer = shown.length > 0 && shownAt >= copiedAt;
    const readAt = isShownNewer ? shownAt : copiedAt;
    const listChanges = await readKeptChanges(visit, readAt);
    if (!visit.isCurrent()) return;
    const { advancedOperationsEnabled, tables } = copy;
    queue.setState((held) => ({
      ...showOrders(held, {
        operations: {
          ...held.operations,
          stations: [...copy.stations],
          advancedOperationsEnabled,
          tables: tables ?? held.operations.tables,
          nextCursor: "",
          hasMore: false,
        },
        readOrders: isShownNewer ? held.readOrders : copy.orders,
        changes: listChanges(held.changes),
      }),
      ...notes,
      readAt,
    }));
  }

  /** Changes made on this device since that time, or while the orders were read. */
  async function readKeptChanges({ author }: Visit, readAt: number) {
    const keptBefore = new Set(
      queue
        .getState()
        .changes.filter(({ isKept }) => isKept)
        .map(({ actionId }) => actionId),
    );
    const kept = await listKeptChanges(author.storeId, readAt);
    const keptIds = new Set(kept.map(({ actionId }) => actionId));
    // A change that is no longer in the outbox was refused, or given up.
    const isHeldOnly = ({ actionId, settledAt = Number.POSITIVE_INFINITY }: OrderChange) =>
      settledAt >= readAt && !keptIds.has(actionId) && !keptBefore.has(actionId);
    return (held: readonly OrderChange[]) => [...kept, ...held.filter(isHeldOnly)];
  }

  async function goOnWithCopy(visit: Visit, error: unknown): Promise<void> {
    const copy =
      services.isOnline() && isRetryableNetworkError(error)
        ? await readCachedRestaurantOperations(visit.author).catch(() => null)
        : null;
    if (!copy?.orders.length) {
      visit.tell(describeFailure(error, "No fue posible actualizar los pedidos del restaurante."), "error");
      return;
    }
    const cacheNotice = "Conexión inestable · mostrando copia local pendiente de reconciliar";
    await showCopy(visit, copy, { cacheNotice });
    visit.tell("No respondió el servidor. Caja y cocina continúan con la copia local protegida.", "error");
  }

  async function resolveTableServiceRequest(requestId: string): Promise<void> {
    const { request, isCurrent, tell } = beginVisit(services);
    try {
      await awaitAnswer(restaurantClient.restaurantServiceRequestResolve({ ...request, requestId }));
      if (!isCurrent()) return;
      queue.setState(({ operations }) => ({
        operations: { ...operations, ...settleServiceRequest(operations, requestId) },
      }));
      tell("Solicitud de mesa atendida.");
    } catch (error) {
      tell(describeFailure(error, "No fue posible atender la solicitud de mesa."), "error");
    }
  }

  return { refreshRestaurantOperations, showCopyMeanwhile, resolveTableServiceRequest };
}

function readOperations(
  reply: Record<string, unknown>,
  before: RestaurantOperationsState,
  { append, tables }: { append: boolean; tables: unknown },
): RestaurantOperationsState {
  const rows = asArray(reply.pilotMetricsRows).map(toFields);
  return {
    stations: keepSame(before.stations, normalizeKitchenStations(reply.stations)),
    // Without an answer the tables stay as they were.
    tables: tables === undefined ? before.tables : readRestaurantTables(toFields(tables).tables),
    pilotMetricsRows: append ? joinMetrics(before.pilotMetricsRows, rows) : rows,
    serviceRequests: readServiceRequests(reply.serviceRequests),
    serviceRequestsTruncated: reply.serviceRequestsTruncated === true,
    dueEvents: keepSame(before.dueEvents, asArray(reply.dueEvents) as DueCateringEvent[]),
    advancedOperationsEnabled: reply.advancedOperationsEnabled === true,
    canViewAnalytics: reply.canViewAnalytics === true,
    capabilities: keepSame(before.capabilities, toFields(reply.capabilities) as RestaurantOperationCapabilities),
    activeQueueCoverage: toFields(reply.activeQueueCoverage),
    serverLeadMs: measureServerLead(toText(reply.fetchedAt).trim()),
    nextCursor: toText(reply.nextCursor).trim(),
    hasMore: reply.hasMore === true,
    operationSignalId: toText(reply.operationSignalId).trim(),
    unansweredReservations: parseNonNegative(reply.unansweredReservations),
  };
}

function joinMetrics(before: readonly Record<string, unknown>[], rows: readonly Record<string, unknown>[]) {
  const known = new Set(before.map(({ orderId }) => orderId));
  const added = rows.filter(({ orderId }) => !orderId || !known.has(orderId));
  return [...before, ...added].slice(0, MOST_METRICS_ROWS);
}

/** The list has no closed orders: somebody searched for it, and may be looking at it. */
const isFound = ({ restaurantStatus }: RestaurantOrder) => restaurantStatus === "closed";

function joinPages(held: readonly RestaurantOrder[], next: readonly RestaurantOrder[]): RestaurantOrder[] {
  const heldIds = new Set(held.map(({ id }) => id));
  return [...held, ...next.filter(({ id }) => !heldIds.has(id))];
}

/** Keeps the former object if the content is the same: otherwise each reading would draw the whole board anew. */
const keepSame = <Part>(before: Part, now: Part): Part => (hasSameContent(before, now) ? before : now);

/** Tells the staff outside the page about new orders. Whoever has the page open sees them anyway. */
function tellNews(before: readonly RestaurantOrder[], now: readonly RestaurantOrder[]): void {
  if (before.length === 0) return;
  const statuses = new Map(before.map(({ id, restaurantStatus }) => [id, restaurantStatus]));
  // An order that was voided here returns with the list, so that somebody can open it again.
  const newCount = now.filter(
    ({ id, restaurantStatus }) => !statuses.has(id) && restaurantStatus !== "canceled",
  ).length;
  const readyCount = now.filter(
    ({ id, restaurantStatus }) => restaurantStatus === "ready" && statuses.get(id) !== "ready",
  ).length;
  if (newCount + readyCount === 0) return;
  const counts = [newCount > 0 && `${newCount} nuevo(s)`, readyCount > 0 && `${readyCount} listo(s)`];
  void notifyRestaurantOperations({
    title: readyCount > 0 ? "Pedidos listos para entregar" : "Nuevos pedidos recibidos",
    body: counts.filter(Boolean).join(" · "),
  });
}

/**
 * Stores the copy without orders that are over: a voided one would appear in the kitchen again. If it can't be written,
 * the former copy stays.
 */
export async function keepOperationsCopy(scope: CopyScope, queue: OperationsQueue): Promise<void> {
  const { stations, advancedOperationsEnabled } = queue.operations;
  const orders = queue.readOrders.filter((order) => !isOrderOver(order));
  const readAt = new Date(queue.readAt).toISOString();
  await cacheRestaurantOperations(scope, { orders, stations, advancedOperationsEnabled }, readAt).catch(() => {});
}

async function keepCopy(scope: CopyScope, queue: OperationsQueue, tables: unknown): Promise<void> {
  await keepOperationsCopy(scope, queue);
  if (toFields(tables).tables) await cacheRestaurantTables(scope, queue.operations.tables).catch(() => {});
}
