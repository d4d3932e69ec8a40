import { sumPrices } from "../../src/core/rules/recordAmounts";
import { numberWithin } from "../../src/core/rules/rounding";
import { readWallClock } from "../../src/core/rules/wallClock";
import { getAddonKey } from "../../src/goods/model/productAddons";
import {
  type AskedCateringStatus,
  CATERING_LIMITS,
  CATERING_SERVICE_MODE_LABELS,
  CATERING_STATUS_LABELS,
  type CateringDetails,
  type CateringEvent,
  type CateringLine,
  type CateringStatus,
  cateringChannels,
  cateringStatusMoves,
  type DueCateringEvent,
  readCateringDetails,
  readCateringEvent,
} from "../../src/restaurant/catering/cateringEvent";
import { findKitchenRoute } from "../../src/restaurant/kitchen/kitchenRoutes";
import { normalizeRestaurantDemandControl } from "../../src/restaurant/settings/demandControl";
import { resolveRestaurantOperatingModel } from "../../src/restaurant/settings/operatingModel";
import type { CartLine } from "../../src/sales/records/cartLine";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readText } from "../plainData";
import { PlainDocuments } from "../plainDocuments";
import { priceDishes } from "./dishPrices";
import { type Restaurant, readBusinessDay, type StaffAtWork } from "./openRestaurant";
import { addRestaurantOrder, type OrderDetails } from "./restaurantOrders";

/** A collection beside the accounts, where no device can read it, since it holds names and phone numbers. */
export const CATERING_COLLECTION = "restaurant_catering_events";

const openRoot = (draft: Draft) => new PlainDocuments(draft, "");

const MOST_LISTED = 200;

/** Lists the events with the latest service, in the order of their service. */
export function listCateringEvents({ draft, place }: Restaurant): CateringEvent[] {
  const latest = { newestBy: "serviceAt", limit: MOST_LISTED };
  const found = openRoot(draft).findPage(CATERING_COLLECTION, { ...place }, latest);
  return found.map(([id, event]) => readCateringEvent({ ...event, id })).reverse();
}

const DAY_MS = 24 * 60 * 60_000;
const MOST_DUE = 5;

/**
 * Lists confirmed events that are served within a day and have no order yet. Nobody would cook them without a reminder.
 * It begins with yesterday's: older ones are over, and would take the place of those to come.
 */
export function listDueEvents({ draft, place, settings }: Restaurant): DueCateringEvent[] {
  if (!resolveRestaurantOperatingModel(settings).capabilities.catering) return [];
  const timeOfDay = readWallClock(new Date(draft.now), settings.timeZone).getTime() % DAY_MS;
  // Each id comes after this key.
  const after = { key: "0", time: addTime(draft.now, -timeOfDay - DAY_MS) };
  const first = { oldestBy: "serviceAt", after, limit: MOST_DUE };
  return openRoot(draft)
    .findPage(CATERING_COLLECTION, { ...place, status: "confirmed" }, first)
    .map(([id, event]) => readCateringEvent({ ...event, id }))
    .filter(({ serviceAt }) => serviceAt < addTime(draft.now, DAY_MS))
    .map(({ id, revision, eventName, serviceAt }) => ({ id, revision, eventName, serviceAt }));
}

function findEvent({ draft, place }: Restaurant, id: string): CateringEvent {
  const event = id ? openRoot(draft).get(CATERING_COLLECTION, id) : undefined;
  if (event?.ownerUid !== place.ownerUid || event.storeId !== place.storeId) {
    throw new ServiceError("NOT_FOUND", "Este evento ya no existe.");
  }
  return readCateringEvent({ ...event, id });
}

/**
 * Saves an event, with the prices of the time when it is served. A form makes one event, however often it is sent: if
 * the answer was lost, it may be corrected and sent again with the same id. When something changes that the customer
 * had agreed to, the event has to be confirmed again.
 */
export function saveCateringEvent(restaurant: Restaurant, request: PlainRecord): CateringEvent {
  const { draft, place } = restaurant;
  const savedBy = readText(request, "actionId");
  if (!savedBy) throw new ServiceError("INVALID_ARGUMENT", "Falta la clave de la operación.");
  const known = findSavedEvent(restaurant, readText(request, "eventId"), savedBy);
  const isSentAgain =
    known?.status === "quoted" && openRoot(draft).get(CATERING_COLLECTION, known.id)?.savedBy === savedBy;
  if (known && !isSentAgain) requireRevision(known, request);
  if (known && known.status !== "quoted" && known.status !== "confirmed") throw refuseMove(known);

  const details = checkDetails(restaurant, readCateringDetails(request));
  const lines = priceDishes(restaurant, details.items, { ...describeServing(details), isQuote: true });
  const event = {
    ...details,
    lines: lines.map(describeLine),
    total: sumPrices(lines),
    status: "quoted",
    orderNumber: "",
    revision: (known?.revision ?? 0) + 1,
    savedBy,
    updatedAt: draft.now,
  };
  const id = known?.id ?? draft.newId();
  const created = known ? {} : { ...place, createdBy: savedBy, createdAt: draft.now };
  openRoot(draft).merge(CATERING_COLLECTION, id, { ...event, ...created });
  return readCateringEvent({ ...event, id });
}

/** Returns undefined for a new event. */
function findSavedEvent(restaurant: Restaurant, eventId: string, createdBy: string): CateringEvent | undefined {
  if (eventId) return findEvent(restaurant, eventId);
  const { draft, place } = restaurant;
  const [found] = openRoot(draft).find(CATERING_COLLECTION, { ...place, createdBy });
  return found && findEvent(restaurant, found[0]);
}

function requireRevision({ revision }: CateringEvent, request: PlainRecord): void {
  if (readNumber(request, "expectedRevision") === revision) return;
  throw new ServiceError("ABORTED", "Alguien más cambió este evento. Ábrelo de nuevo para ver cómo quedó.");
}

const refuseMove = ({ eventName, status }: CateringEvent) =>
  refuse(`${eventName} ya está en «${CATERING_STATUS_LABELS[status as CateringStatus] ?? status}».`);

function checkDetails(restaurant: Restaurant, details: CateringDetails): CateringDetails {
  const { eventName, serviceAt, serviceMode, venue, guestCount, items } = details;
  const { guests, items: mostItems, quantity: mostUnits, addons } = CATERING_LIMITS;
  const time = Date.parse(serviceAt);
  if (!eventName) throw refuse("Escribe el nombre del evento.");
  if (Number.isNaN(time)) throw refuse("Elige la fecha y la hora del servicio.");
  const moment = new Date(time).toISOString();
  if (readBusinessDay(restaurant, moment) < readBusinessDay(restaurant)) throw refuse("La fecha del servicio ya pasó.");
  if (serviceMode === "delivery" && !venue) throw refuse("Escribe la dirección de la entrega.");
  if (!isCount(guestCount, guests)) throw refuse("Las personas van de 1 a 5.000.");
  if (items.length === 0 || items.some(({ productId }) => !productId)) throw refuse("Elige los platos y bebidas.");
  if (items.length > mostItems) throw refuse(`Una cotización lleva hasta ${mostItems} platos y bebidas.`);
  if (!items.every(({ quantity }) => isCount(quantity, mostUnits))) {
    throw refuse(`Cada renglón lleva de 1 a ${mostUnits} unidades. Para más, agrega el plato otra vez.`);
  }
  if (items.some(({ addonIds }) => addonIds.length > addons))
    throw refuse(`Cada plato lleva hasta ${addons} adiciones.`);
  return { ...details, serviceAt: moment };
}

const isCount = (count: number, most: number) => Number.isInteger(count) && count >= 1 && count <= most;

const describeServing = ({ serviceMode, serviceAt }: CateringDetails) => ({
  channel: cateringChannels[serviceMode],
  servedAt: serviceAt,
  isByStaff: true as const,
});

const describeLine = ({ productId, name, variantName, addonsSelected, quantity, price }: CartLine): CateringLine => ({
  productId: productId ?? "",
  name: [name, variantName, ...(addonsSelected ?? []).map((addon) => addon.name || getAddonKey(addon))]
    .filter(Boolean)
    .join(" · "),
  quantity,
  unitPrice: price,
});

/** Changes an event's status. If the same request arrives again, the event is returned as it is. */
export function moveCateringEvent(restaurant: Restaurant, request: PlainRecord): CateringEvent {
  const event = findEvent(restaurant, readText(request, "eventId"));
  const status = readText(request, "status");
  if (!isAsked(status)) throw new ServiceError("INVALID_ARGUMENT", "Este estado no se puede pedir.");
  if (event.status === status && readNumber(request, "expectedRevision") === event.revision - 1) return event;
  requireRevision(event, request);
  if (!cateringStatusMoves[status].includes(event.status as CateringStatus)) throw refuseMove(event);
  return changeEvent(restaurant, event, { status });
}

const isAsked = (status: string): status is AskedCateringStatus => Object.hasOwn(cateringStatusMoves, status);

function changeEvent({ draft }: Restaurant, event: CateringEvent, changes: Partial<CateringEvent>): CateringEvent {
  const changed = { ...changes, revision: event.revision + 1 };
  openRoot(draft).update(CATERING_COLLECTION, event.id, { ...changed, updatedAt: draft.now });
  return { ...event, ...changed };
}

/**
 * Creates the event's order, which takes the ingredients from the stock. Each event has one order, whoever asks for it.
 * Refuses if a price has changed since the customer confirmed it.
 */
export function activateCateringEvent(staff: StaffAtWork, request: PlainRecord): CateringEvent {
  const event = findEvent(staff, readText(request, "eventId"));
  if (event.status === "activated" || event.status === "completed") return event;
  requireRevision(event, request);
  if (event.status !== "confirmed")
    throw refuse(`Confirma ${event.eventName} con el cliente antes de crear el pedido.`);
  const lines = priceDishes(staff, event.items, describeServing(event));
  const changed = lines.find(({ price }, position) => price !== event.lines[position]?.unitPrice);
  if (changed) {
    throw refuse(`${changed.name} cambió de precio. Edita la cotización y confirma el nuevo total con el cliente.`);
  }
  const { orderNumber } = addRestaurantOrder(staff, { lines, details: describeOrder(staff, event, lines) });
  return changeEvent(staff, event, { status: "activated", orderNumber: String(orderNumber) });
}

/**
 * Turns an event into a quote again when its order is voided, so that it can be planned anew or canceled. If the order is
 * reopened before the quote has changed or has another order, it is the event's again.
 */
export function followEventOrder(restaurant: Restaurant, order: PlainRecord, { isVoid }: { isVoid: boolean }): void {
  const orderNumber = readText(order, "orderNumber");
  if (!orderNumber) return;
  const [from, status] = isVoid ? [["activated"], "quoted"] : [["quoted", "confirmed"], "activated"];
  for (const [id] of openRoot(restaurant.draft).find(CATERING_COLLECTION, { ...restaurant.place, orderNumber })) {
    const event = findEvent(restaurant, id);
    if (from.includes(event.status)) changeEvent(restaurant, event, { status });
  }
}

function describeOrder(staff: StaffAtWork, event: CateringEvent, lines: readonly CartLine[]): OrderDetails {
  const { eventName, customerName, customerPhone, serviceAt, serviceMode, guestCount, venue, notes } = event;
  const isBrought = serviceMode === "delivery";
  const place = [serviceMode === "on_site" && CATERING_SERVICE_MODE_LABELS.on_site, !isBrought && venue];
  const head = [customerName && eventName, `${guestCount} personas`, ...place].filter(Boolean).join(" · ");
  return {
    restaurantSource: isBrought ? "delivery" : "pickup",
    deliveryMode: isBrought ? "shipping" : "pickup",
    ...(isBrought && { restaurantDelivery: { address: venue, phone: customerPhone } }),
    customerName: customerName || eventName,
    customerPhone,
    orderNote: [head, notes].filter(Boolean).join("\n"),
    profileId: staff.profile.id,
    profileNameSnapshot: staff.profile.name,
    scheduledFor: serviceAt,
    restaurantPromisedAt: serviceAt,
    restaurantPromisedPrepMinutes: estimatePrepMinutes(staff, lines),
  };
}

/** Limits the time to what devices accept. */
const readPrepMinutes = numberWithin(1, 360, 1);

/**
 * Estimates how long the dishes take. Forty lunches take longer than one, since each station cooks only so many at
 * once.
 */
function estimatePrepMinutes({ settings, stations }: Restaurant, lines: readonly CartLine[]): number {
  const minutes = new Map<string, number>();
  for (const { productId = "", quantity } of lines) {
    const { stationId, prepMinutes } = findKitchenRoute(settings, productId, stations);
    const atOnce = stations.find(({ id }) => id === stationId)?.maxConcurrentLines ?? 1;
    minutes.set(stationId, (minutes.get(stationId) ?? 0) + (prepMinutes * quantity) / atOnce);
  }
  const { promisedPrepMinutes } = normalizeRestaurantDemandControl(settings.onlineOrdering);
  return readPrepMinutes(Math.max(promisedPrepMinutes, ...minutes.values()));
}
