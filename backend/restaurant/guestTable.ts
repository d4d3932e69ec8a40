import { sumPrices } from "../../src/core/rules/recordAmounts";
import { sanitizePlainText, toLowerText } from "../../src/core/rules/text";
import { normalizeTableOrderItems, toRequestId } from "../../src/restaurant/guest/tableOrderItems";
import { readServiceRequestType, type TableServiceRequestType } from "../../src/restaurant/guest/tableRequests";
import { PRICES_CHANGED, type TableSessionContext, VISIT_OVER } from "../../src/restaurant/guest/tableSession";
import { normalizeRestaurantSettings } from "../../src/restaurant/settings/restaurantSettings";
import type { TableRecord } from "../../src/restaurant/tables/tableRecord";
import { openShop } from "../catalogCheckout/openShop";
import { countAtTable } from "../catalogCheckout/sendingLimits";
import { addTime } from "../chance";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import { findCatalogStore } from "../publishedStores";
import { addGuestChecks } from "./accounts/guestChecks";
import { priceDishes } from "./dishPrices";
import {
  changeGuest,
  countGuests,
  findGuest,
  type GuestAtTable,
  type GuestChoice,
  hasJoinedVisit,
  isReady,
  isSameSecret,
  joinVisit,
  keepVisit,
  leaveVisit,
  listJoinedVisits,
  type TableVisit,
  writeVisitKey,
} from "./guestVisits";
import { findRestaurant, type Restaurant } from "./openRestaurant";
import { addRestaurantOrder, hasIngredients, type OrderedLine, tellOfOrders } from "./restaurantOrders";
import { endRequest, findOpenRequest, isAskedSince, isToldSince, SERVICE_REQUESTS } from "./serviceRequests";
import { seatGuests } from "./tableOrders";
import { describePlace, findTable, findTableByCode, renewAccess } from "./tables";

/** A guest's phone at its table, for one call. */
interface Seat extends GuestAtTable {
  restaurant: Restaurant;
  table: TableRecord;
  call: FunctionCall;
  request: PlainRecord;
}

/**
 * Opens the table's present visit to whoever has the printed code, since they are at the table. The code opens nothing
 * else.
 */
export function openVisit(request: PlainRecord, call: FunctionCall): PlainRecord {
  const restaurant = openMenu(request, call);
  const { draft, place, store } = restaurant;
  const table = findTableByCode(draft, place, sanitizePlainText(request.tableCode, 80));
  const guestId = toRequestId(request.participantId);
  const isPrinted = isSameSecret(readText(request, "tableAccessKey"), table?.accessKey ?? "");
  const isExpired = table?.accessExpiresAt ? table.accessExpiresAt < draft.now : false;
  if (!table?.active || !isPrinted || isExpired || !guestId) {
    const message = "El código de esta mesa ya no sirve. Pide al mesero que tome tu pedido.";
    throw new ServiceError("NOT_FOUND", message, { code: "table_code_invalid" });
  }
  if (!normalizeRestaurantSettings(store).selfOrderingEnabled) {
    throw refuse("Este restaurante toma los pedidos en la mesa. Llama al mesero.");
  }
  // Fewer than have room at a table: nobody fills it with invented guests, and shuts out those who sit there.
  if (!hasJoinedVisit(restaurant, table.id, guestId)) {
    countAtTable(call, restaurant.place, { tableId: table.id, kind: "guest" });
  }
  renewAccess(draft, table);
  const visit = joinVisit(restaurant, { guestId, tableId: table.id, tableCode: table.tableCode });
  return { sessionAccessKey: writeVisitKey(call, visit, guestId) };
}

/** Called when a guest's page is opened or loaded again. */
export function joinRound(seat: Seat): TableSessionContext {
  return describe(seat, changeGuest(seat.restaurant, seat, { roundId: seat.visit.roundId }));
}

/**
 * Marks a guest's choice as ready to be sent. If it arrives again because the answer was lost, it stays the same
 * choice.
 */
export function finalizeChoice(seat: Seat): TableSessionContext {
  const { restaurant, visit, guest, call, request } = seat;
  const items = normalizeTableOrderItems(request.items);
  const key = toRequestId(request.idempotencyKey);
  const sent = visit.sent.find(({ roundId }) => roundId === guest.choice?.roundId);
  if (sent && guest.choice?.key === key) {
    // Another guest has sent this choice in the meantime. If it contains something else now, the rest would be ordered
    // twice.
    if (JSON.stringify(guest.choice.items) === JSON.stringify(items)) return describe(seat, seat, sent.roundId);
    throw refuse("Lo que elegiste antes ya se envió a preparación. Deja en tu pedido solo lo que falta.", CHOICE_SENT);
  }
  requireService(seat);
  openShop(call, request);
  const isSeparate = request.billingMode === "separate";
  const name = isSeparate ? sanitizePlainText(request.guestName, 80) : "";
  if (items.length === 0) throw refuse("Agrega al menos un plato o bebida antes de finalizar.");
  if (isSeparate && !name) throw refuse("Escribe tu nombre para identificar la cuenta separada.");
  const isSame =
    guest.choice?.roundId === visit.roundId && JSON.stringify(guest.choice.items) === JSON.stringify(items);
  const choice: GuestChoice = {
    key,
    roundId: visit.roundId,
    readyAt: (isSame && guest.choice?.readyAt) || restaurant.draft.now,
    items,
    billingMode: isSeparate ? "separate" : "shared",
    guestName: name && chooseCheckName(seat, name),
  };
  requireIngredients(seat, choice);
  const prices = isSame ? guest.choice?.prices : agreeOnPrices(seat, choice);
  const named = choice.guestName && { checkName: choice.guestName };
  return describe(
    seat,
    changeGuest(restaurant, seat, { roundId: visit.roundId, choice: { ...choice, prices }, ...named }),
  );
}

/** Returns the dishes' prices, or refuses if they cost more than the guest has read. Older pages don't say what that was. */
function agreeOnPrices({ restaurant, request }: Seat, choice: GuestChoice): number[] {
  const lines = describeLines(restaurant, choice);
  const total = sumPrices(lines);
  if (typeof request.shownTotal === "number" && total > request.shownTotal) {
    const message = "Cambiaron los precios del menú. Revisa el total y finaliza de nuevo.";
    throw new ServiceError("FAILED_PRECONDITION", message, { code: PRICES_CHANGED, total });
  }
  return lines.map(({ price }) => price);
}

export function refreshRound(seat: Seat): TableSessionContext {
  const { restaurant, visit, guest, request } = seat;
  const roundId = readText(request, "roundId");
  // The page asks by itself where its guest sits. Nobody has to wait for them because of that.
  if (request.isLook === true) return describe(seat, seat, roundId);
  // A guest who looks at the round that was sent with their choice doesn't join the next one by that.
  const isSent = roundId !== visit.roundId && guest.choice?.roundId === roundId;
  return describe(seat, changeGuest(restaurant, seat, isSent ? {} : { roundId: visit.roundId }), roundId);
}

/**
 * Withdraws a choice, so that the guest can change it and finalize it again. The others wait for that as they did for
 * the first one.
 */
export function withdrawChoice(seat: Seat): TableSessionContext {
  const { restaurant, visit, guest } = seat;
  requireUnsent(visit, guest.choice);
  const changes = guest.choice ? { choice: null, awaitedSince: restaurant.draft.now } : {};
  return describe(seat, changeGuest(restaurant, seat, changes));
}

export function leaveRound(seat: Seat): PlainRecord {
  const { restaurant, visit, guest } = seat;
  changeGuest(restaurant, seat, leaveVisit(visit, guest));
  return { left: true };
}

/** Sends all that is ready in this round to the kitchen. This happens once, whichever guest asks for it. */
export function sendRound(seat: Seat): PlainRecord {
  const { restaurant, table, visit, guest, call, request } = seat;
  const roundId = readText(request, "roundId");
  const sent = visit.sent.find((round) => round.roundId === roundId);
  if (guest.choice?.roundId !== roundId) throw refuse("Finaliza tu elección antes de crear la orden de la mesa.");
  if (sent) return { orderId: sent.orderId, orderNumber: sent.orderNumber, idempotent: true };
  requireService(seat);
  openShop(call, request);
  const { joinedCount, readyCount } = countGuests(restaurant, visit);
  if (readyCount < joinedCount) {
    const missing = joinedCount - readyCount;
    const others = missing === 1 ? "Falta 1 comensal" : `Faltan ${missing} comensales`;
    throw refuse(`${others} por finalizar. Pulsa Actualizar mesa antes de crear la orden.`);
  }
  countAtTable(call, restaurant.place, { tableId: table.id, kind: "order" });
  const choices = listReadyChoices(restaurant, visit);
  seatGuests(restaurant, table, { guestCount: choices.length });
  const order = cookChoices(restaurant, table, choices);
  const [orderId, orderNumber] = [order.id, readText(order, "orderNumber")];
  const round = { roundId, orderId, orderNumber, guestCount: choices.length };
  // A choice that was forgotten wasn't sent. It is removed, so that its guest doesn't read that it was.
  const guests = visit.guests.map((other) =>
    other.choice?.roundId === roundId && !isReady(restaurant, visit, other) ? { ...other, choice: null } : other,
  );
  const joined = listJoinedVisits(restaurant, visit).flatMap(({ sent: rounds, guests: others }) =>
    others.filter(({ choice }) => rounds.some((other) => other.roundId === choice?.roundId)),
  );
  addGuestChecks(restaurant, readText(order, "restaurantAccountId"), {
    names: choices.map(({ guestName }) => guestName),
    seatedNames: [...guests, ...joined].flatMap(({ choice }) => choice?.guestName ?? []),
  });
  keepVisit(restaurant, { ...visit, guests, roundId: call.newId(), sent: [...visit.sent, round] });
  return { orderId, orderNumber, idempotent: false };
}

/** Long enough for a waiter to come. They don't always tick the request off. */
const CALL_AGAIN_MS = 5 * 60_000;

/**
 * Calls a waiter. If these guests have just asked for the same, it is on the waiter's list and nobody is called again. If
 * they still need somebody after some minutes, the restaurant hears of it once more.
 */
export function requestService(seat: Seat): PlainRecord {
  const { restaurant, table, visit, call, request } = seat;
  const { account, place, draft } = restaurant;
  const requestType = readServiceRequestType(request.requestType);
  if (!requestType) throw refuse("Selecciona una solicitud válida para el restaurante.");
  changeGuest(restaurant, seat);
  const known = findOpenRequest(restaurant, { tableId: table.id, requestType });
  const own = known && isAskedSince(restaurant, known, visit.openedAt) ? known : "";
  if (own && isToldSince(restaurant, own, addTime(draft.now, -CALL_AGAIN_MS))) return { requestId: own };
  countAtTable(call, place, { tableId: table.id, kind: "service" });
  const requestId = own || call.newId();
  if (own) account.update(SERVICE_REQUESTS, own, { updatedAt: draft.now });
  else {
    // Earlier guests are gone, and nobody has ticked theirs off.
    if (known) endRequest(restaurant, known);
    account.set(SERVICE_REQUESTS, requestId, {
      storeId: place.storeId,
      status: "open",
      requestType: requestType satisfies TableServiceRequestType,
      tableId: table.id,
      tableCode: table.tableCode,
      tableLabel: table.label,
      createdAt: draft.now,
      updatedAt: draft.now,
    });
  }
  const news = { kind: "request", place: table.label, detail: requestType, tableId: table.id } as const;
  tellOfOrders(restaurant, "service-request", { news });
  return { requestId };
}

/**
 * Wraps what a guest does after the scan. A key of another table or of an earlier visit opens nothing, and the refusal
 * reveals nothing. Each answer says where the guest sits now, since a waiter may have given them another table.
 */
export function atTable(act: (seat: Seat) => object) {
  return (request: PlainRecord, call: FunctionCall): PlainRecord => {
    const restaurant = openMenu(request, call);
    const shown = { guestId: toRequestId(request.participantId), key: readText(request, "tableAccessKey") };
    const found = findGuest(restaurant, call, shown);
    const table = found && findTable(restaurant.draft, restaurant.place, found.visit.tableId);
    const isNamed = (name: string, expected: string | undefined) => (readText(request, name) || expected) === expected;
    const isSame = isNamed("tableCode", found?.guest.tableCode) && isNamed("tableSessionId", found?.visit.id);
    if (!found || !table || !isSame) {
      throw new ServiceError("NOT_FOUND", VISIT_OVER, { code: "table_visit_over" });
    }
    return { tableLabel: `Mesa ${table.tableCode}`, ...act({ ...found, restaurant, table, call, request }) };
  };
}

function openMenu(request: PlainRecord, call: FunctionCall): Restaurant {
  const restaurant = findRestaurant(call.draft, findCatalogStore(call, readText(request, "catalogId")));
  if (!restaurant) throw new ServiceError("NOT_FOUND", "Este menú ya no está disponible.");
  return restaurant;
}

/** The most lines of one order, since kitchens keep no more for when there is no network. */
const MOST_LINES = 100;

const CHOICE_SENT = "table_choice_sent";

const refuse = (message: string, code = "table_order_refused") =>
  new ServiceError("FAILED_PRECONDITION", message, { code });

function requireService({ table }: Seat): void {
  if (!table.active) throw refuse(`${table.label} está en pausa. Llama al mesero.`);
}

function requireUnsent(visit: TableVisit, choice: GuestChoice | null): void {
  if (!visit.sent.some(({ roundId }) => roundId === choice?.roundId)) return;
  throw refuse("Tu elección ya se envió a preparación. Pulsa Actualizar mesa para ver la orden.", CHOICE_SENT);
}

/**
 * Sends the choices to the kitchen. If something has run out since it was chosen, only the guest who chose it can
 * change it.
 */
function cookChoices(restaurant: Restaurant, table: TableRecord, choices: readonly GuestChoice[]) {
  try {
    return addRestaurantOrder(restaurant, {
      lines: choices.flatMap((choice) => describeLines(restaurant, choice)),
      details: {
        restaurantSource: "table",
        ...describePlace(table),
        profileNameSnapshot: "Comensales",
      },
    });
  } catch (error) {
    if (!(error instanceof ServiceError) || choices.length === 1) throw error;
    throw refuse(`${error.message} Quien eligió ese plato debe pulsar Editar mi elección.`);
  }
}

/**
 * Refuses a choice for which there aren't enough ingredients. So guests learn it while they still hold the menu, and
 * not when somebody sends the round. If another guest's choice can't be cooked any more, that is no reason to refuse
 * this one.
 */
function requireIngredients({ restaurant, visit, guest }: Seat, choice: GuestChoice): void {
  const own = describeLines(restaurant, choice);
  const ready = listReadyChoices(restaurant, visit).filter((other) => other !== guest.choice);
  const others = ready.flatMap((other) => findLines(restaurant, other));
  if (others.length + own.length > MOST_LINES) {
    throw refuse("La mesa ya eligió demasiados platos para un solo pedido. Pide al mesero que tome los tuyos.");
  }
  if (hasIngredients(restaurant, [...others, ...own])) return;
  const taken = hasIngredients(restaurant, others) ? others : [];
  const missing = own.find((_, place) => !hasIngredients(restaurant, [...taken, ...own.slice(0, place + 1)]));
  if (missing) throw refuse(`Ya no alcanza para ${missing.name || "uno de tus platos"}. Quítalo o pide menos.`);
}

/** Returns no lines if something of the choice is no longer available. */
function findLines(restaurant: Restaurant, choice: GuestChoice): OrderedLine[] {
  try {
    return describeLines(restaurant, choice);
  } catch (error) {
    if (error instanceof ServiceError) return [];
    throw error;
  }
}

const listReadyChoices = (restaurant: Restaurant, visit: TableVisit): GuestChoice[] =>
  visit.guests.flatMap((guest) => (isReady(restaurant, visit, guest) && guest.choice ? guest.choice : []));

/** Returns a name that no other guest's check has: two guests called Ana get two checks. */
function chooseCheckName({ restaurant, visit, guest }: Seat, name: string): string {
  const others = [visit, ...listJoinedVisits(restaurant, visit)].flatMap(({ guests }) => guests);
  const taken = others.filter(({ id }) => id !== guest.id).map(({ checkName }) => toLowerText(checkName));
  let chosen = name;
  for (let place = 2; taken.includes(chosen.toLowerCase()); place++) chosen = `${name} ${place}`;
  return chosen;
}

/**
 * Describes the lines of a choice. Dishes that everybody shares have no guest's name. If a dish has become dearer since
 * its guest chose it, they pay what they had read.
 */
const describeLines = (restaurant: Restaurant, { items, guestName, readyAt, prices = [] }: GuestChoice) =>
  priceDishes(restaurant, items, { chosenAt: readyAt }).map((line, position) => {
    const sharedItem = items[position]?.sharedItem === true;
    const price = Math.min(line.price, prices[position] ?? line.price);
    return { ...line, price, sharedItem, guestName: sharedItem ? "" : guestName };
  });

/** Tells a guest how many have chosen, and the number of an order that contains something of theirs. */
function describe({ restaurant }: Seat, { visit, guest }: GuestAtTable, roundId = visit.roundId): TableSessionContext {
  const sent = visit.sent.find((round) => round.roundId === roundId && round.roundId === guest.choice?.roundId);
  if (sent) {
    const { orderId, orderNumber, guestCount } = sent;
    const counts = { joinedCount: guestCount, readyCount: guestCount };
    return { tableSessionId: visit.id, roundId, ...counts, isReady: true, orderId, orderNumber };
  }
  return {
    tableSessionId: visit.id,
    roundId: visit.roundId,
    ...countGuests(restaurant, visit),
    isReady: isReady(restaurant, visit, guest),
  };
}
