import { addTime } from "../chance";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { type Restaurant, readBusinessDay } from "./openRestaurant";
import { nameOrder, ORDERS } from "./restaurantOrders";

const DAY_MS = 86_400_000;

/** One that has left the board, by the number that stands on its guests' receipt. Without a day it is of today, or of last night. */
export function findClosedOrder(restaurant: Restaurant, request: PlainRecord): PlainRecord {
  const { account, place, draft } = restaurant;
  const typed = readText(request, "orderNumber").match(/\d+/g) ?? [];
  const [first = "", number] = typed;
  const days = [draft.now, addTime(draft.now, -DAY_MS)].map((moment) => readBusinessDay(restaurant, moment));
  const names = number ? [`R-${first}-${number}`] : days.map((day) => nameOrder(day, Number(first)));
  const found = names.flatMap((orderNumber) => account.find(ORDERS, { storeId: place.storeId, orderNumber }));
  const closed = found.find(([, order]) => order.restaurantStatus === "closed");
  if (closed) return { order: { ...closed[1], id: closed[0] } };
  const message = found.length
    ? "Este pedido no está cerrado: búscalo en el tablero."
    : "No hay un pedido cerrado con ese número.";
  throw new ServiceError("FAILED_PRECONDITION", message);
}
