import type { StoreRecord } from "../../../core/rules/accountRecords";
import { readRawRestaurantSettings } from "../../../core/rules/restaurantMode";
import { asArray } from "../../../core/rules/text";
import { isDeliveryFirst } from "../../../restaurant/staff/startSection";
import type { AccessFlags } from "../../settings/accessFlags";
import type { TabId } from "../../settings/tabIds";

/** How many pages the bottom bar holds. All devices of a store show the same ones. */
export const maxQuickNavItems = 6;

const defaultQuickNavItems: readonly TabId[] = ["orders", "inventory", "pos", "finances"];

/** The saved pages that can be opened here, each once. */
function keepAllowed(saved: unknown, allowedIds: readonly TabId[]): TabId[] {
  const chosen = new Set(asArray(saved).flatMap((id) => allowedIds.find((allowed) => allowed === id) ?? []));
  return [...chosen].slice(0, maxQuickNavItems);
}

export function normalizeQuickNavItems(saved: unknown, allowedIds: readonly TabId[]): TabId[] {
  const chosen = keepAllowed(saved, allowedIds);
  return chosen.length ? chosen : keepAllowed(defaultQuickNavItems, allowedIds);
}

/** A restaurant's pages. A shop's default pages don't count as chosen: they date from before it was a restaurant. */
function resolveRestaurantMobileNavItems(
  saved: unknown,
  allowedIds: readonly TabId[],
  store: StoreRecord | null,
): TabId[] {
  const chosen = keepAllowed(saved, allowedIds);
  if (chosen.length && asArray(saved).join() !== defaultQuickNavItems.join()) return chosen;
  const usual = isDeliveryFirst(readRawRestaurantSettings(store))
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
  if (flags.sellerMode) return keepAllowed(["pos", "catalog"], allowedIds);
  if (flags.restaurantMode) return resolveRestaurantMobileNavItems(saved, allowedIds, store);
  return normalizeQuickNavItems(saved, allowedIds);
}
