import { toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { type CatalogCategory, createCategoryResolver } from "../../goods/model/catalogCategories";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { listMenuItems } from "../menu/menuItems";
import type { KitchenCourseId } from "./kitchenLines";
import { findKitchenRoute, type ProductKitchenRoute, readKitchenRoute, readRoutedId } from "./kitchenRoutes";
import type { KitchenStation } from "./stations";

const MOST_ROUTES = 500;

/** Products that a kitchen can prepare. */
export const listRoutableProducts = (products: readonly InventoryProduct[]): readonly InventoryProduct[] =>
  listMenuItems(products).slice(0, MOST_ROUTES);

/** The routes as somebody set them, in their order. Of two for the same dish the first holds. */
export function readKitchenRoutes(restaurant: unknown, stations: readonly KitchenStation[]): ProductKitchenRoute[] {
  const stored = asArray(toFields(restaurant).productKitchenRoutes).slice(0, MOST_ROUTES).map(toFields);
  const routes = new Map<string, ProductKitchenRoute>();
  for (const route of stored) {
    const productId = readRoutedId(route);
    if (productId && !routes.has(productId)) routes.set(productId, readKitchenRoute(route, productId, stations));
  }
  return [...routes.values()];
}

/** A menu changes for years: where there is no room for a new dish, the routes of those that are gone make it. */
const makeRoom = (routes: readonly ProductKitchenRoute[], products: readonly InventoryProduct[]) =>
  routes.length > MOST_ROUTES ? routes.filter(({ productId }) => products.some(({ id }) => id === productId)) : routes;

/** The first dish without one gets one. */
export function addKitchenRoute(
  routes: readonly ProductKitchenRoute[],
  products: readonly InventoryProduct[],
  stations: readonly KitchenStation[],
): readonly ProductKitchenRoute[] {
  const next = products.find(({ id }) => !routes.some(({ productId }) => productId === id));
  return next ? makeRoom([...routes, findKitchenRoute({}, next.id, stations)], products) : routes;
}

/** The dishes of one category, and where they go now: empty where they go to several places. */
export interface RoutedCategory {
  id: string;
  name: string;
  productIds: readonly string[];
  stationId: string;
  courseId: KitchenCourseId | "";
}

interface Kitchen {
  routes: readonly ProductKitchenRoute[];
  products: readonly InventoryProduct[];
  stations: readonly KitchenStation[];
}

/** Categories in the menu's order. Dishes without a category that guests see come last. */
export function listRoutedCategories(categories: readonly CatalogCategory[], kitchen: Kitchen): RoutedCategory[] {
  const findCategoryId = createCategoryResolver(categories);
  const dishes = kitchen.products.map((product) => ({ id: product.id, categoryId: findCategoryId(product) }));
  const routes = new Map(kitchen.routes.map((route) => [route.productId, route]));
  const usual = findKitchenRoute({}, "", kitchen.stations);
  return [...categories, { id: "", name: "Otros platos" }].flatMap(({ id, name }) => {
    const productIds = dishes.filter(({ categoryId }) => categoryId === id).map((dish) => dish.id);
    if (productIds.length === 0) return [];
    const taken = productIds.map((productId) => routes.get(productId) ?? usual);
    const stationIds = new Set(taken.map(({ stationId }) => stationId));
    const courseIds = new Set(taken.map(({ courseId }) => courseId));
    const [stationId, courseId] = [stationIds, courseIds].map((ids) => (ids.size === 1 ? [...ids][0] : ""));
    return { id, name, productIds, stationId, courseId } as RoutedCategory;
  });
}

/**
 * Sends all dishes of a category to a station. A dish with the old station's usual time gets that of the new one; its
 * other settings stay.
 */
export function routeCategory(
  { productIds }: RoutedCategory,
  patch: Partial<Pick<ProductKitchenRoute, "stationId" | "courseId">>,
  { routes, products, stations }: Kitchen,
): readonly ProductKitchenRoute[] {
  const findMinutes = (id: string) => stations.find((station) => station.id === id)?.prepMinutes;
  const change = (route: ProductKitchenRoute): ProductKitchenRoute => {
    const changed = { ...route, ...patch };
    const isUsualTime = route.prepMinutes === findMinutes(route.stationId);
    return { ...changed, prepMinutes: (isUsualTime && findMinutes(changed.stationId)) || route.prepMinutes };
  };
  const known = new Set(routes.map(({ productId }) => productId));
  const added = productIds.filter((id) => !known.has(id)).map((id) => findKitchenRoute({}, id, stations));
  const isMeant = new Set(productIds);
  return makeRoom([...routes, ...added], products).map((route) =>
    isMeant.has(route.productId) ? change(route) : route,
  );
}
