import { buyersClient } from "../../../core/backend/buyersClient";
import { isUnanswered } from "../../../core/backend/refusals";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import type { RestaurantStore } from "../../../core/rules/restaurantMode";
import {
  normalizeRestaurantRuntimeCapabilities,
  type RestaurantMenuContext,
  resolveRestaurantMenuContext,
} from "../../../restaurant/guest/menuContext";
import { readRestaurantTableContext } from "../../../restaurant/guest/tableAddress";
import type { TableVisit } from "../restaurantTable/tableVisit";

/** A restaurant's menu, as it is open for this guest. */
export interface OpenMenu extends RestaurantMenuContext {
  /** The visit of a guest who scanned a table's code. Null for any other guest. */
  visit: TableVisit | null;
  /** Set until the cloud has said whether it calculates binding prices for deliveries. */
  awaitsMap?: boolean;
}

interface LoadedMenu {
  /** Undefined as long as the cloud has never answered. */
  menu: OpenMenu | undefined;
  /** True if a question was lost. The menu is as the cloud has described it before, and the page asks again. */
  isOutdated: boolean;
}

/**
 * Asks the cloud what the restaurant offers its guests at the moment. Until it has answered once, nobody knows whether
 * they can order.
 */
export async function loadRestaurantMenuContext(catalog: RestaurantStore & { id: string }): Promise<LoadedMenu> {
  const [visit, kitchen, map] = await Promise.all([
    openVisit(catalog.id),
    ask("restaurantRuntimeCapabilities", catalog.id),
    ask("restaurantGeoRuntimeCapabilities", catalog.id),
  ]);
  if (kitchen.isLost && !kitchen.answer) return { menu: undefined, isOutdated: true };
  const { verified, authoritativeDeliveryQuotes } = toFields(map.answer);
  const capabilities = kitchen.answer && {
    ...kitchen.answer,
    authoritativeDeliveryQuotes: verified === true && authoritativeDeliveryQuotes === true,
  };
  const context = resolveRestaurantMenuContext(catalog, { capabilities, tableAccessKey: visit?.getAccessKey() });
  const tableLabel = visit?.getTableLabel() || context.tableLabel;
  const awaitsMap = map.isLost && !map.answer;
  return { menu: { ...context, tableLabel, visit, awaitsMap }, isOutdated: kitchen.isLost || map.isLost };
}

/** Returns true once a restaurant that has paused its orders takes them again. Without an answer, nobody knows. */
export async function isPauseOver(catalogId: string): Promise<boolean> {
  const { answer, isLost } = await ask("restaurantRuntimeCapabilities", catalogId);
  return !isLost && normalizeRestaurantRuntimeCapabilities(answer).onlineOrdering.status !== "paused";
}

const lastAnswers = new Map<string, Fields>();

/**
 * Asks about a restaurant. If the answer doesn't come, the last one counts: somebody may be in the middle of an order.
 */
async function ask(
  question: "restaurantRuntimeCapabilities" | "restaurantGeoRuntimeCapabilities",
  catalogId: string,
): Promise<{ answer: Fields | undefined; isLost: boolean }> {
  const name = `${question}/${catalogId}`;
  try {
    const answer = toFields(await buyersClient[question]({ catalogId }));
    lastAnswers.set(name, answer);
    return { answer, isLost: false };
  } catch (error) {
    return { answer: lastAnswers.get(name), isLost: isUnanswered(error) };
  }
}

/** Returns null for guests who aren't at a table. */
async function openVisit(catalogId: string): Promise<TableVisit | null> {
  const { serviceMode, tableCode, accessKey } = readRestaurantTableContext();
  if (serviceMode !== "table" || !tableCode) return null;
  const { openTableVisit } = await import("../restaurantTable/tableVisit");
  return openTableVisit({ catalogId, tableCode, printedKey: accessKey });
}
