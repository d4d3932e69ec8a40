import { isOpenBuyerOrder } from "../../src/core/rules/orderState";
import { addTime } from "../chance";
import { countAttempt } from "../deviceAccess/attempts";
import { limitForNetwork } from "../deviceAccess/storeNetworks";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import { isOpenToGuest } from "../restaurant/guestOrders";
import { type StorePlace, toStoreKey } from "../storePlace";
import { BUYER_ORDER_COLLECTION } from "./catalogOrders";
import type { OpenShop } from "./openShop";

/**
 * Buyers need no account, so somebody who floods a store can only be recognised by their network, which they may share
 * with many others. This is why the limits are high:
 *
 * | from one network to one store            | what becomes of the next                                         |
 * |------------------------------------------|------------------------------------------------------------------|
 * | 5 orders of a day that nobody answered   | an order by chat arrives, but its goods stay on the shelf until  |
 * |                                          | a till sells them; in a restaurant it waits in the till's inbox, |
 * |                                          | and doesn't go to the kitchen                                    |
 * | 30 orders in an hour, or 30 forms that   | it is refused                                                    |
 * | are new or say something else            |                                                                  |
 * | the same from one table of a restaurant  | it is refused there, and at no other table                       |
 * | 30 new guests in an hour at one table    | they are refused there, and those who came before stay           |
 * | 300 questions an hour to a paid service  | it is refused, and the service isn't asked                       |
 *
 * From the store's own network it is five times as much, since all its guests share that one. A restaurant's kitchen gets
 * all orders from there that aren't refused: on a full evening many wait at once.
 */
const MOST_UNANSWERED = 5;
const MOST_IN_HOUR = 30;
const HOUR_MS = 60 * 60_000;
const DAY_MS = 24 * HOUR_MS;

const REFUSALS = {
  order:
    "Desde tu conexión llegaron muchos pedidos en poco tiempo. Inténtalo de nuevo en una hora o escríbele a la tienda.",
  form: "Desde tu conexión llegaron muchos formularios en poco tiempo. Inténtalo de nuevo en una hora o escríbele a la tienda.",
};

/**
 * Counts an order or a form, and refuses it if there were too many. Called before anything of it is saved, and not for
 * one that is sent again after a lost answer.
 */
export function countSent(call: FunctionCall, place: StorePlace, kind: keyof typeof REFUSALS): void {
  const sender = `${kind}/${toStoreKey(place)}/${call.callerNetwork}`;
  const limit = limitForNetwork(call, place, MOST_IN_HOUR);
  countAttempt(call.draft, sender, limit, { windowMs: HOUR_MS, refusal: REFUSALS[kind] });
}

const TABLE_REFUSALS = {
  order: "Desde esta mesa llegaron muchos pedidos en poco tiempo. Pide al mesero que tome el siguiente.",
  service: "Ya avisamos muchas veces al restaurante. Acércate a la caja, por favor.",
  guest: "Hay demasiados teléfonos en esta mesa. Pide al mesero que te ayude.",
};

/**
 * Counts the guests who come to a restaurant's table, and what they send from there. Each table has its own limit, since
 * guests share the restaurant's network and may send more than thirty orders in an evening.
 */
export function countAtTable(
  call: FunctionCall,
  place: StorePlace,
  { tableId, kind }: { tableId: string; kind: keyof typeof TABLE_REFUSALS },
): void {
  const sender = `table-${kind}/${toStoreKey(place)}/${tableId}/${call.callerNetwork}`;
  const limit = limitForNetwork(call, place, MOST_IN_HOUR);
  countAttempt(call.draft, sender, limit, { windowMs: HOUR_MS, refusal: TABLE_REFUSALS[kind] });
}

const MOST_QUESTIONS_IN_HOUR = 300;
const QUESTION_REFUSALS = {
  address:
    "Desde tu conexión se buscaron muchas direcciones en poco tiempo. Inténtalo de nuevo en una hora o llama al restaurante.",
  delivery:
    "Desde tu conexión se calcularon muchos domicilios en poco tiempo. Inténtalo de nuevo en una hora o llama al restaurante.",
  parcel:
    "Desde tu conexión se calcularon muchos envíos en poco tiempo. Inténtalo de nuevo en una hora o escríbele a la tienda.",
};

/**
 * Counts what buyers ask of a map or of carriers, before they have paid anything. Each answer costs the store money. The
 * limit is high because a page asks again whenever its cart changes.
 */
export function countQuestion(call: FunctionCall, place: StorePlace, kind: keyof typeof QUESTION_REFUSALS): void {
  const asker = `question-${kind}/${toStoreKey(place)}/${call.callerNetwork}`;
  const limit = limitForNetwork(call, place, MOST_QUESTIONS_IN_HOUR);
  countAttempt(call.draft, asker, limit, { windowMs: HOUR_MS, refusal: QUESTION_REFUSALS[kind] });
}

/**
 * Holds, for each network, the orders of the last day that may still wait for the store. It lists at most as many as may
 * hold goods.
 */
const WAITING_TABLE = "waiting-catalog-orders";

/** Adds an order to those that wait for the store. Returns false when too many are waiting already. */
export function joinWaitingOrders(
  { call, place, isRestaurant }: Pick<OpenShop, "call" | "place" | "isRestaurant">,
  orderId: string,
): boolean {
  const sender = `${toStoreKey(place)}/${call.callerNetwork}`;
  const { orderIds = [] } = call.draft.get<{ orderIds: string[] }>(WAITING_TABLE, sender) ?? {};
  const yesterday = addTime(call.now, -DAY_MS);
  const isWaiting = (id: string) => {
    const order = call.rootDocuments.get(BUYER_ORDER_COLLECTION, id);
    if (!order || readText(order, "createdAt") <= yesterday) return false;
    return isOpenToGuest(call.draft, { ...place, orderId: id }) ?? isOpenBuyerOrder(order);
  };
  const limit = limitForNetwork(call, place, MOST_UNANSWERED, isRestaurant ? MOST_IN_HOUR : MOST_UNANSWERED);
  // As long as there is room for all of them, it doesn't matter which still wait.
  const waiting = orderIds.length < limit ? orderIds : orderIds.filter(isWaiting);
  if (waiting.length >= limit) return false;
  const life = { until: addTime(call.now, DAY_MS) };
  call.draft.set(WAITING_TABLE, sender, { orderIds: [...waiting, orderId] }, life);
  return true;
}
