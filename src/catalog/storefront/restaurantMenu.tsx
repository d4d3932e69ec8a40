import { type ComponentType, lazy, Suspense, useEffect, useState } from "react";
import type { RestaurantMenuContext } from "../../restaurant/guest/menuContext";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";

/** Only a restaurant's guests load what is here. */
const loadMenu = async (catalog: StorefrontCatalog) => {
  const { loadRestaurantMenuContext } = await import("./restaurantDelivery/loadMenuContext");
  return loadRestaurantMenuContext(catalog);
};

const News = lazy(
  (): Promise<{ default: ComponentType<{ menu: RestaurantMenuContext }> }> =>
    import("./restaurantDelivery/RestaurantMenuNews").catch(() => ({ default: () => null })),
);

/** What the restaurant does for its guests at the moment. Null until the cloud has said so, and in any other store. */
export function useRestaurantMenu(catalog: StorefrontCatalog, isRestaurant: boolean): RestaurantMenuContext | null {
  const [menu, setMenu] = useState<RestaurantMenuContext | null>(null);
  useEffect(() => {
    if (!isRestaurant) return;
    let isOver = false;
    const show = (loaded: RestaurantMenuContext) => isOver || setMenu(loaded);
    // Without the code guests read the dishes, as they do without an answer.
    loadMenu(catalog).then(show, () => {});
    return () => {
      isOver = true;
    };
  }, [catalog, isRestaurant]);
  return isRestaurant ? menu : null;
}

export function RestaurantNews({ menu }: { menu: RestaurantMenuContext | null }) {
  return <Suspense>{menu && <News menu={menu} />}</Suspense>;
}
