import { useEffect, useEffectEvent } from "react";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { applyMenuAvailabilitySnapshot } from "../../goods/menu/menuAvailability";
import { askKitchen, type CatalogView } from "./loadPublicCatalog";

/** The kitchen runs out of something while guests choose: within a minute they know. */
const ASK_EVERY_MS = 45_000;

/** As long as somebody looks at a restaurant's menu, it says what there is and costs now. */
export function useKitchenNews(
  { catalog, isCurrent }: CatalogView,
  show: (view: Pick<CatalogView, "catalog">) => void,
) {
  const ask = useEffectEvent(async () => {
    if (!catalog || document.visibilityState !== "visible") return;
    const availability = await askKitchen(catalog);
    if (availability?.products.length) show({ catalog: applyMenuAvailabilitySnapshot(catalog, availability) });
  });
  const isOpen = isCurrent && isRestaurantModeEnabled(catalog);
  useEffect(() => {
    if (!isOpen) return;
    const look = () => void ask();
    const timer = setInterval(look, ASK_EVERY_MS);
    // A telephone comes out of the pocket.
    document.addEventListener("visibilitychange", look);
    return () => {
      clearInterval(timer);
      document.removeEventListener("visibilitychange", look);
    };
  }, [isOpen]);
}
