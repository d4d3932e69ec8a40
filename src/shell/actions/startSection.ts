import { useEffect } from "react";
import { readRawRestaurantSettings } from "../../core/rules/restaurantMode";
import { getRestaurantStartSection } from "../../restaurant/staff/startSection";
import type { TabId } from "../settings/tabIds";
import { isPageAskedFor, setActiveTab, useNavigation } from "../state/navigation";
import { type OpenStore, useOpenStore } from "../state/openStore";

/** The page on which a day begins here. Who cooks goes straight to what is to be cooked. */
export function getStartSection({ store, profile, flags }: OpenStore): TabId {
  if (!flags.restaurantMode) return "pos";
  if (flags.canUseOperations && !flags.canCreateOrders) return "orders";
  return getRestaurantStartSection({ role: profile?.role, restaurant: readRawRestaurantSettings(store) });
}

/** The last person who began to work in a restaurant on this device, and in which one. */
let lastStart = { storeId: "", profileId: "" };

/**
 * Opens it for everybody who takes a restaurant's device over. Whoever has chosen a page by then stays there; what somebody
 * else had chosen before them is no reason to.
 */
export function useRestaurantStart(): void {
  const place = useOpenStore();
  const storeId = place.store?.id ?? "";
  const profileId = place.profile?.id ?? "";
  const section = getStartSection(place);
  const { restaurantMode } = place.flags;
  useEffect(() => {
    if (!storeId || !profileId) return;
    if (!restaurantMode) {
      lastStart = { storeId: "", profileId: "" };
      return;
    }
    const before = lastStart;
    if (before.storeId === storeId && before.profileId === profileId) return;
    lastStart = { storeId, profileId };
    const isTakenOver = before.profileId !== "" && before.profileId !== profileId;
    if (isTakenOver || !(isPageAskedFor() || useNavigation.getState().hasUserNavigated)) setActiveTab(section);
  }, [storeId, profileId, restaurantMode, section]);
}
