import { asArray } from "../../../core/rules/text";
import type { NavTab } from "../../settings/tabIds";

/** Reads a stored order. Each person arranges the side menu for each store on each device. */
export function parseMenuOrder(stored: string | null): string[] {
  try {
    return asArray(JSON.parse(stored ?? "")).filter((id): id is string => typeof id === "string" && id !== "");
  } catch {
    return [];
  }
}

/** Sorts the pages. Those that were never placed by hand come last, and the finances after everything else. */
export function orderMenuItems(items: readonly NavTab[], savedOrder: readonly string[]): NavTab[] {
  const isRestaurant = items.some(({ id }) => id === "restaurantHome");
  // An order from the time before the store was a restaurant says nothing about these entries.
  if (isRestaurant && !savedOrder.includes("restaurantHome")) return [...items];
  const getPlace = ({ id }: NavTab) => {
    const place = savedOrder.lastIndexOf(id);
    if (place >= 0) return place;
    return savedOrder.length + (id === "finances" ? 1 : 0);
  };
  return [...items].sort((first, second) => getPlace(first) - getPlace(second));
}

/** Pages that are hidden now keep their place for when they return. */
export function keepHiddenEntries(
  order: readonly string[],
  savedOrder: readonly string[],
  items: readonly NavTab[],
): string[] {
  const hidden = savedOrder.filter((id) => !items.some((item) => item.id === id));
  return [...new Set([...order, ...hidden])];
}
