import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { KITCHEN_COURSES, type KitchenCourseId } from "./kitchenLines";
import { type KitchenStation, readPrepMinutes, readTrimmed, toStationId } from "./stations";

/** Where a dish is prepared, and what the kitchen has to know of it before its ticket comes. */
export interface ProductKitchenRoute {
  productId: string;
  stationId: string;
  courseId: KitchenCourseId;
  prepMinutes: number;
  /** True if its course waits until the kitchen fires it. */
  holdByDefault: boolean;
  allergens: string[];
  allergyNote: string;
}

const MOST_ALLERGENS = 20;

/** A dish that nobody routed goes to the first station, as does one whose station is gone. */
export function findKitchenRoute(
  restaurant: unknown,
  productId: string,
  stations: readonly KitchenStation[],
): ProductKitchenRoute {
  const routes = asArray(toFields(restaurant).productKitchenRoutes).map(toFields);
  return readKitchenRoute(productId && routes.find((route) => readRoutedId(route) === productId), productId, stations);
}

export const readRoutedId = (route: Fields): string => toText(route.productId).trim();

export function readKitchenRoute(
  stored: unknown,
  productId: string,
  stations: readonly KitchenStation[],
): ProductKitchenRoute {
  const route = toFields(stored);
  const station = stations.find(({ id }) => id === toStationId(route.stationId)) ?? stations[0];
  return {
    productId,
    stationId: station?.id ?? "",
    courseId: KITCHEN_COURSES.find(({ id }) => id === toStationId(route.courseId))?.id ?? "main",
    prepMinutes: readPrepMinutes(route.prepMinutes, station?.prepMinutes),
    holdByDefault: route.holdByDefault === true,
    allergens: asArray(route.allergens)
      .map((allergen) => readTrimmed(allergen, 300))
      .filter(Boolean)
      .slice(0, MOST_ALLERGENS),
    allergyNote: readTrimmed(route.allergyNote, 180),
  };
}
