/*
 * Carries out what cooks do with the dishes of an order, for one line in updateLine or for several
 * in updateTicket. Both answer a repeated request from the stored state, and otherwise refuse it
 * if the order is out of the kitchen, a line was changed meanwhile, the action doesn't suit, or an
 * allergy is unconfirmed. What passes goes to change, which applies the action, works out whom to
 * tell, and writes the order once. The answer holds the order's new status and the kitchen state
 * of the lines concerned.
 */
import {
  applyKitchenTicketAction,
  isBlockedByAllergy,
  type KitchenLineAction,
  type KitchenLineOptions,
  suitsKitchenAction,
} from "../../src/restaurant/kitchen/kitchenActions";
import type { KitchenLine, KitchenLineStatus } from "../../src/restaurant/kitchen/kitchenLines";
import { nameOrderPlace, type OperationNews } from "../../src/restaurant/operations/operationNews";
import { addCorrection, type OrderCorrection } from "../../src/restaurant/orders/corrections";
import {
  getOrderKitchenLines,
  type RestaurantOrder,
  wasTicketPrinted,
} from "../../src/restaurant/orders/restaurantOrder";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readRecords, readText } from "../plainData";
import { type StaffAtWork, toActor } from "./openRestaurant";
import { changedMeanwhile } from "./orderStatus";
import {
  changeRestaurantOrder,
  describeStatus,
  findRestaurantOrder,
  keepKitchenStates,
  type StoredRestaurantOrder,
} from "./restaurantOrders";

/** The state in which each action leaves a line. */
const outcomes: Partial<Record<KitchenLineAction, KitchenLineStatus>> = {
  hold: "held",
  fire: "queued",
  start: "preparing",
  ready: "ready",
  missing: "missing",
  requeue: "queued",
};

/**
 * The first two actions leave a line's status alone, so they have no entry in outcomes and are
 * added by name.
 */
const LINE_ACTIONS = ["configure", "acknowledge_allergy", ...Object.keys(outcomes)] as KitchenLineAction[];
/**
 * Configuring, confirming an allergy and reporting a dish as missing concern one dish, so
 * updateTicket refuses them as unknown.
 */
const TICKET_ACTIONS: KitchenLineAction[] = ["start", "ready", "fire", "hold", "requeue"];

export function updateLine(staff: StaffAtWork, request: PlainRecord): PlainRecord {
  const { stored, order } = findRestaurantOrder(staff, readText(request, "orderId"));
  const action = readAction(request, LINE_ACTIONS);
  const line = order.items.find(({ lineIndex }) => lineIndex === request.lineIndex);
  if (!line) throw new ServiceError("NOT_FOUND", "Este artículo ya no está en el pedido.");
  // Comes before the other checks, so that a device that asks again after a lost answer gets one,
  // even if the revision has moved on or the order has left the kitchen since. Nothing is written
  // then.
  if (isDone(line, action)) {
    refuseOthersWork(staff, [line], action);
    return { ...describeLine(order, line), idempotent: true };
  }
  requireInKitchen(order);
  // Checked before the action itself, so a device with an old list learns that the line has
  // changed, and not just that its action is impossible.
  if (isOutdated(line, request.expectedRevision)) throw changedMeanwhile();
  if (!suitsKitchenAction(line, action)) throw refuseAction();
  if (isBlockedByAllergy(line, action)) {
    throw new ServiceError("FAILED_PRECONDITION", "Confirma la alerta de alergia antes de iniciar.");
  }
  const options = readOptions(staff, request);
  const changed = change(staff, stored, order, { lines: [line], action, options });
  // The line is looked up again because the one found above shows the state before the action.
  return describeLine(changed, changed.items.find(({ lineIndex }) => lineIndex === line.lineIndex) ?? line);
}

/** Applies an action to several lines at once. Lines that the action doesn't suit are left out. */
export function updateTicket(staff: StaffAtWork, request: PlainRecord): PlainRecord {
  const { stored, order } = findRestaurantOrder(staff, readText(request, "orderId"));
  const action = readAction(request, TICKET_ACTIONS);
  // Without revisions the ticket isn't limited to certain lines. With them, just the lines that
  // the device has seen take part, so a dish added since isn't started unnoticed.
  const revisions = new Map(
    readRecords(request, "expectedRevisions").map(({ lineIndex, revision }) => [lineIndex, revision]),
  );
  const courseId = readText(request, "courseId");
  const lines = getOrderKitchenLines(order, readText(request, "stationId") || "all").filter(
    ({ lineIndex, kitchen }) =>
      (revisions.size === 0 || revisions.has(lineIndex)) && (!courseId || kitchen.courseId === courseId),
  );
  const suitable = lines.filter((line) => suitsKitchenAction(line, action));
  // Asked a second time to make a ticket ready, it finds no line that suits but finds some that
  // are ready, and answers with those. If no line is in that state either, the action is refused.
  if (suitable.length === 0) {
    const done = lines.filter((line) => isDone(line, action));
    if (done.length === 0) throw refuseAction();
    refuseOthersWork(staff, done, action);
    return { ...describeLines(order, done), idempotent: true };
  }
  requireInKitchen(order);
  // One outdated line refuses the whole ticket before anything is written, so it is never carried
  // out in part. Lines that the action doesn't suit aren't compared.
  if (suitable.some((line) => isOutdated(line, revisions.get(line.lineIndex)))) throw changedMeanwhile();
  if (suitable.some((line) => isBlockedByAllergy(line, action))) {
    throw new ServiceError("FAILED_PRECONDITION", "Confirma todas las alertas de alergia antes de iniciar.");
  }
  const changed = change(staff, stored, order, { lines: suitable, action });
  const indexes = suitable.map(({ lineIndex }) => lineIndex);
  return describeLines(
    changed,
    changed.items.filter(({ lineIndex }) => indexes.includes(lineIndex)),
  );
}

function readAction(request: PlainRecord, known: readonly KitchenLineAction[]): KitchenLineAction {
  const action = known.find((name) => name === request.action);
  if (!action) throw new ServiceError("INVALID_ARGUMENT", "Esta acción de cocina no existe.");
  return action;
}

/**
 * An action counts as done if the line is already in the state it leads to. "configure" leads to
 * none, so it is never done and is applied each time.
 */
function isDone(line: KitchenLine, action: KitchenLineAction): boolean {
  const { status, allergyAcknowledgedAt } = line.kitchen;
  return action === "acknowledge_allergy" ? allergyAcknowledgedAt !== "" : status === outcomes[action];
}

/** Refuses to start a dish that somebody else is making already: of two cooks who start it, one has to be told. */
function refuseOthersWork({ profile }: StaffAtWork, lines: readonly KitchenLine[], action: KitchenLineAction): void {
  if (action !== "start") return;
  // The cook who started the dish passes, and gets the answer to a repeated request.
  const other = lines.find(({ kitchen }) => kitchen.startedByProfileId !== profile.id);
  if (!other) return;
  const { startedByProfileName } = other.kitchen;
  throw new ServiceError("ABORTED", `${startedByProfileName || "Alguien más"} ya está preparando ${other.name}.`);
}

/**
 * Returns true if the line has changed since the device read it. A request that says nothing of it counts as up to
 * date.
 */
const isOutdated = ({ kitchen }: KitchenLine, seen: unknown): boolean =>
  seen !== undefined && Number(seen) !== kitchen.revision;

const refuseAction = () =>
  new ServiceError("FAILED_PRECONDITION", "Los artículos ya no están en un estado que permita esta acción.");

/**
 * Lets received, preparing and ready orders pass. A cancelled order gets a message of its own, and
 * any other status, such as served, means that the food has left the kitchen.
 */
function requireInKitchen({ restaurantStatus }: RestaurantOrder): void {
  if (restaurantStatus === "canceled") throw new ServiceError("FAILED_PRECONDITION", "Este pedido está anulado.");
  if (["received", "preparing", "ready"].includes(restaurantStatus)) return;
  throw new ServiceError("FAILED_PRECONDITION", "Este pedido ya salió de cocina.");
}

function readOptions({ stations }: StaffAtWork, request: PlainRecord): KitchenLineOptions {
  const { courseId, seatLabel, prepMinutes, note, missingReason } = request as KitchenLineOptions;
  // The label is taken from the restaurant's own stations and not from the request. An id that
  // isn't among them leaves the station out of the options.
  const station = stations.find(({ id }) => id === request.stationId);
  return {
    ...(station && { stationId: station.id, stationLabel: station.label }),
    courseId,
    seatLabel,
    prepMinutes,
    note,
    missingReason,
  };
}

/**
 * The lines are those before the action when change is called, and those after it when findNews
 * is.
 */
interface KitchenChange {
  lines: readonly KitchenLine[];
  action: KitchenLineAction;
  options?: KitchenLineOptions;
}

/**
 * Applies the action to a copy of the order's state in memory, derives the correction and the news
 * from before and after, and stores all of it in one call. The callers must have made their
 * checks, as none are made here.
 */
function change(
  staff: StaffAtWork,
  stored: StoredRestaurantOrder,
  order: RestaurantOrder,
  { lines, action, options }: KitchenChange,
): RestaurantOrder {
  const indexes = lines.map(({ lineIndex }) => lineIndex);
  const changed = applyKitchenTicketAction(order, indexes, action, toActor(staff), options);
  // Of the actions, configuring is the one that can alter the station, note or seat that a printed
  // ticket shows.
  const correction = action === "configure" ? findPaperChange(staff, order, changed, indexes) : undefined;
  const changes = {
    ...describeStatus(changed.restaurantStatus),
    items: keepKitchenStates(stored, changed.items),
    ...(correction && addCorrection(order.corrections, correction)),
  };
  // Taken from the changed order, so that the news can give the reason that was just entered for a
  // missing dish.
  const touched = changed.items.filter(({ lineIndex }) => indexes.includes(lineIndex));
  const news = findNews(changed, { lines: touched, action }, correction);
  changeRestaurantOrder(staff, stored.id, changes, { reason: `kitchen-${action}`, news });
  return changed;
}

/**
 * Returns what somebody has to be told: that dishes are ready to be fetched, that guests wait for one that can't be
 * had, or that a dish was changed after its ticket was printed.
 */
function findNews(
  order: RestaurantOrder,
  { lines, action }: KitchenChange,
  correction: OrderCorrection | undefined,
): OperationNews | undefined {
  const place = nameOrderPlace(order);
  if (action === "ready" || action === "missing") {
    // A dish without a reason is named alone: "Ajiaco · Se acabó, Jugo" tells of two dishes, the
    // first with its reason.
    const dishes = lines.map(({ name, kitchen }) => [name, kitchen.missingReason].filter(Boolean).join(" · "));
    return { kind: action, place, detail: dishes.join(", ") };
  }
  // Starting, holding and similar actions have no correction, so nobody is told of them.
  return correction && { kind: "change", place, detail: correction.reason };
}

const describeLine = ({ restaurantStatus }: RestaurantOrder, { lineIndex, kitchen }: KitchenLine): PlainRecord => ({
  restaurantStatus,
  line: { lineIndex, kitchen },
});

const describeLines = ({ restaurantStatus }: RestaurantOrder, lines: readonly KitchenLine[]): PlainRecord => ({
  restaurantStatus,
  items: lines.map(({ lineIndex, kitchen }) => ({ lineIndex, kitchen })),
});

/**
 * Returns a change that a station with its ticket on paper wouldn't learn of otherwise. It can then be printed, as after
 * a correction.
 */
function findPaperChange(
  { draft }: StaffAtWork,
  order: RestaurantOrder,
  changed: RestaurantOrder,
  indexes: readonly number[],
): OrderCorrection | undefined {
  // Finds one line, which is enough because "configure" is accepted by updateLine alone and so
  // comes with a single index.
  const [before, after] = [order, changed].map(({ items }) =>
    items.find(({ lineIndex }) => indexes.includes(lineIndex)),
  );
  if (!before || !after) return undefined;
  const [old, current] = [before.kitchen, after.kitchen];
  // It matters if either the station that gives the dish away or the one that gets it has printed
  // its ticket.
  const isOnPaper = [old, current].some(({ stationId }) => wasTicketPrinted(order, stationId));
  // A new note "sin sal" gives "Nota: sin sal", and a removed one gives "Ya no lleva nota". A seat
  // that was cleared gives an empty text, which the filter drops.
  const news = [
    old.stationId !== current.stationId && `Pasa a ${current.stationLabel}`,
    old.note !== current.note && (current.note ? `Nota: ${current.note}` : "Ya no lleva nota"),
    old.seatLabel !== current.seatLabel && current.seatLabel && `Asiento: ${current.seatLabel}`,
  ].filter(Boolean);
  if (!isOnPaper || news.length === 0) return undefined;
  const { lineId, name: productName, quantity } = after;
  const reason = `${productName}: ${news.join(" · ")}`.slice(0, 180);
  // The quantity is the same before and after, as just the way the dish is made or served has
  // changed.
  const quantities = { previousQuantity: quantity, nextQuantity: quantity };
  // Goes to the station that had the dish before, since its paper would otherwise go on showing
  // the old instructions.
  return { lineId, productName, stationId: old.stationId, ...quantities, reason, correctedAt: draft.now };
}
