import { toFields } from "../../../src/core/rules/cloudValues";
import { nameOrderPlace } from "../../../src/restaurant/operations/operationNews";
import { readRestaurantOrder } from "../../../src/restaurant/orders/restaurantOrder";
import type { PlainRecord } from "../../firestore/values";
import { readRecords, readText } from "../../plainData";
import type { Restaurant } from "../openRestaurant";
import { listOpenOrders, tellOfOrders } from "../restaurantOrders";
import { readDiner } from "./storedDiners";

/** Whoever collects points with any of the order's checks, or ordered by their own telephone. */
function listDiners(order: PlainRecord): string[] {
  const checks = readRecords(toFields(order.account) as PlainRecord, "checks");
  return [readText(order, "dinerId"), ...checks.map((check) => readText(check, "customerId"))].filter(Boolean);
}

/**
 * What the guests of these orders have said that they can't eat. No order keeps it: each time somebody reads the orders it is what the
 * guests allow then.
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

/** Who cooks for this guest right now has to hear of it. Other devices may read the news: they don't say what it is. */
export function tellOfAllergens(restaurant: Restaurant, customerId: string): void {
  const served = listOpenOrders(restaurant).find((order) => listDiners(order).includes(customerId));
  if (!served) return;
  const hasAny = readDiner(restaurant, customerId).profile.allergens.length > 0;
  const place = nameOrderPlace(readRestaurantOrder(served));
  tellOfOrders(restaurant, "diner", {
    news: hasAny ? { kind: "change", place, detail: "alergia declarada" } : undefined,
  });
}
