import { toFields } from "../../../src/core/rules/cloudValues";
import { nameOrderPlace } from "../../../src/restaurant/operations/operationNews";
import { readRestaurantOrder } from "../../../src/restaurant/orders/restaurantOrder";
import type { PlainRecord } from "../../firestore/values";
import { readRecords, readText } from "../../plainData";
import type { Restaurant } from "../openRestaurant";
import { listOpenOrders, tellOfOrders } from "../restaurantOrders";
import { readDiner } from "./storedDiners";

/**
 * Lists the diners of an order: those who collect points with one of its checks, and whoever ordered from their own
 * phone.
 */
function listDiners(order: PlainRecord): string[] {
  const checks = readRecords(toFields(order.account) as PlainRecord, "checks");
  return [readText(order, "dinerId"), ...checks.map((check) => readText(check, "customerId"))].filter(Boolean);
}

/**
 * Returns a function that lists what the guests of some orders can't eat. No order stores this. It is read again each
 * time, so that it is always what the guests allow at that moment.
 */
export function createAllergenReader(restaurant: Restaurant): (orders: readonly PlainRecord[]) => string[] {
  const known = new Map<string, string[]>();
  const read = (customerId: string): string[] => {
    const allergens = known.get(customerId) ?? readDiner(restaurant, customerId).profile.allergens;
    known.set(customerId, allergens);
    return allergens;
  };
  return (orders) => [...new Set(orders.flatMap(listDiners).flatMap(read))];
}

/**
 * Tells those who are cooking for this guest right now. Other devices may read the news, too, so it doesn't say which
 * allergens they are.
 */
export function tellOfAllergens(restaurant: Restaurant, customerId: string): void {
  const served = listOpenOrders(restaurant).find((order) => listDiners(order).includes(customerId));
  if (!served) return;
  const hasAny = readDiner(restaurant, customerId).profile.allergens.length > 0;
  const place = nameOrderPlace(readRestaurantOrder(served));
  tellOfOrders(restaurant, "diner", {
    news: hasAny ? { kind: "change", place, detail: "alergia declarada" } : undefined,
  });
}
