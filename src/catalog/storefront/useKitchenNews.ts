import { useEffect, useEffectEvent } from "react";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { applyMenuAvailabilitySnapshot } from "../../goods/menu/menuAvailability";
import { askKitchen, type CatalogView } from "./loadPublicCatalog";

/** Short enough for guests to learn within a minute that the kitchen has run out of something. */
const ASK_EVERY_MS = 45_000;

/** What open menus do when they are asked to look. */
const looks = new Set<() => void>();

/** Looks at once, because the restaurant has refused an order for its price. */
export const lookForNews = () => {
  for (const look of looks) look();
};

/** Updates what is available and what it costs, as long as somebody looks at a restaurant's menu. */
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
    // The menu becomes visible again when a guest takes the phone out of their pocket.
    document.addEventListener("visibilitychange", look);
    looks.add(look);
    return () => {
      looks.delete(look);
      clearInterval(timer);
      document.removeEventListener("visibilitychange", look);
    };
  }, [isOpen]);
}
