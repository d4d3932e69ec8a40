import type { StoreRecord } from "../../../core/rules/accountRecords";
import { asArray, toLowerText } from "../../../core/rules/text";
import type { AccessFlags } from "../../settings/accessFlags";
import type { TabId } from "../../settings/tabIds";

/** How many pages the bottom bar holds. All devices of a store show the same ones. */
export const maxQuickNavItems = 6;

const defaultQuickNavItems: readonly TabId[] = ["orders", "inventory", "pos", "finances"];

/** Of what was saved, the pages that can be opened here, each once. */
function keepAllowed(saved: unknown, allowedIds: readonly TabId[]): TabId[] {
  const chosen = new Set(asArray(saved).flatMap((id) => allowedIds.find((allowed) => allowed === id) ?? []));
  return [...chosen].slice(0, maxQuickNavItems);
}

export function normalizeQuickNavItems(saved: unknown, allowedIds: readonly TabId[]): TabId[] {
  const chosen = keepAllowed(saved, allowedIds);
  return chosen.length ? chosen : keepAllowed(defaultQuickNavItems, allowedIds);
}

/** Nobody has chosen a shop's default pages for a restaurant: they stand there from before it was one. */
function resolveRestaurantMobileNavItems(
  saved: unknown,
  allowedIds: readonly TabId[],
  store: StoreRecord | null,
): TabId[] {
  const chosen = keepAllowed(saved, allowedIds);
  if (chosen.length && asArray(saved).join() !== defaultQuickNavItems.join()) return chosen;
  const { operatingModel } = (store?.restaurant ?? {}) as { operatingModel?: unknown };
  const isDeliveryFirst = toLowerText(operatingModel).trim() === "delivery_first";
  const usual = isDeliveryFirst
    ? ["orders", "pos", "inventory", "finances"]
    : ["restaurantHome", "pos", "orders", "inventory", "finances"];
  return keepAllowed(usual, allowedIds);
}

/** The pages in the store's bottom bar, as far as this profile may open them. */
export function chooseBottomBarIds(
  allowedIds: readonly TabId[],
  { flags, store }: { flags: AccessFlags; store: StoreRecord | null },
): TabId[] {
  const saved = store?.mobileNavItems;
  if (flags.sellerMode) return ["pos", "catalog"];
  if (flags.restaurantMode) return resolveRestaurantMobileNavItems(saved, allowedIds, store);
  return normalizeQuickNavItems(saved, allowedIds);
}
