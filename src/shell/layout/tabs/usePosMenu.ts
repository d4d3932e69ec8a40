/*
 * Watches the restaurant's scheduled prices for the point of sale. The raw settings give the
 * dishes that have such prices, their offers of the moment are joined into one text of ids, and
 * the menu object depends on that text. Outside restaurant mode the result is undefined.
 */
import { useMemo, useSyncExternalStore } from "react";
import { getCloudTime } from "../../../core/backend/cloudTime";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { toFields } from "../../../core/rules/cloudValues";
import { isRestaurantModeEnabled, readRawRestaurantSettings } from "../../../core/rules/restaurantMode";
import { toText } from "../../../core/rules/text";
import { listGastronomyProfiles } from "../../../goods/menu/gastronomyProfile";
import { restaurantPriceChannels } from "../../../goods/menu/menuData";
import { getRestaurantSchedulePromotion } from "../../../goods/menu/schedulePrices";
import type { PosMenu } from "../../../pos/menu/menuOffer";
import { watchClock } from "../../../ui/useMinute";

/** The restaurant's menu. It is a new object when the menu changes, and when a happy hour begins or ends. */
export function usePosMenu(store: StoreRecord | null): PosMenu | undefined {
  const restaurant = isRestaurantModeEnabled(store) ? readRawRestaurantSettings(store) : undefined;
  const timeZone = toText(toFields(restaurant).timeZone);
  const scheduled = useMemo(
    () =>
      listGastronomyProfiles(restaurant)
        .filter(({ schedulePrices }) => schedulePrices.length > 0)
        .map(({ schedulePrices }) => ({ restaurantMenu: { schedulePrices, timeZone } })),
    [restaurant, timeZone],
  );
  // The snapshot is a text because React compares snapshots by identity: a new array at each
  // reading would look like a change every time. A dish with no offer in the first channel and
  // offer "a" in the second adds ",a". Without scheduled dishes the clock isn't watched.
  const hour = useSyncExternalStore(scheduled.length > 0 ? watchClock : watchNothing, () => {
    const now = new Date(getCloudTime());
    return scheduled
      .flatMap((dish) =>
        restaurantPriceChannels.map(({ value }) => getRestaurantSchedulePromotion(dish, { channel: value, now })),
      )
      .map((offer) => offer?.id ?? "")
      .join();
  });
  return useMemo(() => (restaurant ? { restaurant, hour } : undefined), [restaurant, hour]);
}

/**
 * Defined outside the hook, since React subscribes again whenever it is given a different
 * function.
 */
const watchNothing = () => () => {};
