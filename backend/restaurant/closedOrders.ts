import { addTime } from "../chance";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { type Restaurant, readBusinessDay } from "./openRestaurant";
import { nameOrder, ORDERS } from "./restaurantOrders";

const DAY_MS = 86_400_000;

/**
 * Finds an order that has left the board, by the number on its guests' receipt. If the number has no day, it is an
 * order of today or of last night.
 */
export function findClosedOrder(restaurant: Restaurant, request: PlainRecord): PlainRecord {
  const { account, place } = restaurant;
  const names = listNames(restaurant, readText(request, "orderNumber").trim().toUpperCase());
  const found = names.flatMap((orderNumber) => account.find(ORDERS, { storeId: place.storeId, orderNumber }));
  // A canceled order leaves the board by itself after some hours, even while its guest still waits for their money.
  const [over] = ["closed", "canceled"].flatMap((status) =>
    found.filter(([, order]) => order.restaurantStatus === status),
  );
  if (over) return { order: { ...over[1], id: over[0] } };
  const message = found.length
    ? "Este pedido no está cerrado: búscalo en el tablero."
    : "No hay un pedido cerrado con ese número.";
  throw new ServiceError("FAILED_PRECONDITION", message);
}

/**
 * Lists the order numbers that may be meant. What guests order from the menu has letters in its number, as
 * "CAT-260305-4K2M".
 */
function listNames(restaurant: Restaurant, typed: string): string[] {
  if (typed.startsWith("CAT-")) return [typed];
  const { now } = restaurant.draft;
  const [first = "", number] = typed.match(/\d+/g) ?? [];
  if (number) return [`R-${first}-${number}`];
  const days = [now, addTime(now, -DAY_MS)].map((moment) => readBusinessDay(restaurant, moment));
  return days.map((day) => nameOrder(day, Number(first)));
}
