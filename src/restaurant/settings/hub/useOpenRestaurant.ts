import { useEffect, useRef } from "react";
import { restaurantPilotVersion } from "../../../core/rules/restaurantMode";
import type { IdentityValues } from "../../../store-settings/identitySettings";
import type { SettingsSectionProps } from "../../../store-settings/settingsSection";
import type { ShowNotification } from "../../../ui/feedback/notification";
import type { RestaurantHub } from "./restaurantHub";

type RestaurantForm = Pick<
  SettingsSectionProps<Pick<IdentityValues, "businessType" | "restaurant"> & { catalogPickupEnabled: boolean }>,
  "change" | "showNotification"
>;

/**
 * The one way to change a restaurant's settings, and to tell of them. What comes after another one was opened would turn that one
 * into this.
 */
export function useOpenRestaurant({ change, showNotification }: RestaurantForm) {
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  const updateRestaurant: RestaurantHub["updateRestaurant"] = (patch) => {
    if (!isOpen.current) return;
    change(({ restaurant }) => ({
      businessType: "restaurant",
      restaurant: {
        ...restaurant,
        enabled: true,
        pilotVersion: restaurantPilotVersion,
        ...(typeof patch === "function" ? patch(restaurant) : patch),
      },
    }));
  };
  const switchPickup = (catalogPickupEnabled: boolean) => {
    if (isOpen.current) change({ catalogPickupEnabled });
  };
  const tell: ShowNotification = (...notice) => {
    if (isOpen.current) showNotification(...notice);
  };
  return { updateRestaurant, switchPickup, showNotification: tell };
}
