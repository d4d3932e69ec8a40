import { type ComponentType, lazy, Suspense, useEffect, useState } from "react";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";
import type { KitchenStatusProps } from "./restaurantDelivery/KitchenStatus";
import type { OpenMenu } from "./restaurantDelivery/loadMenuContext";

const loadStatus = () => import("./restaurantDelivery/KitchenStatus");

/** Loads the restaurant's code and state. No other store needs them. */
const loadMenu = async (catalog: StorefrontCatalog) => {
  // The code of the status is loaded while the answer is on its way.
  loadStatus().catch(() => {});
  const { loadRestaurantMenuContext } = await import("./restaurantDelivery/loadMenuContext");
  const menu = await loadRestaurantMenuContext(catalog);
  // At a table, the window is loaded before the first tap on the order needs it.
  if (menu.visit) import("./restaurantTable/TableOrderWindow").catch(() => {});
  return menu;
};

const Status = lazy(
  (): Promise<{ default: ComponentType<KitchenStatusProps> }> => loadStatus().catch(() => ({ default: () => null })),
);

/**
 * Returns what the restaurant offers its guests at the moment. Undefined until the cloud has answered, null in any
 * other store.
 */
export function useRestaurantMenu(catalog: StorefrontCatalog, isRestaurant: boolean): OpenMenu | null | undefined {
  const [menu, setMenu] = useState<OpenMenu | null>();
  useEffect(() => {
    if (!isRestaurant) return;
    let isOver = false;
    const show = (loaded: OpenMenu | null) => isOver || setMenu(loaded);
    // If the code can't be loaded, guests can still read the dishes, as they can without an answer.
    loadMenu(catalog).then(show, () => show(null));
    return () => {
      isOver = true;
    };
  }, [catalog, isRestaurant]);
  return isRestaurant ? menu : null;
}

/** Stands last on the page, so that it moves nothing when it appears. */
export function KitchenStatus({ menu, ...look }: Omit<KitchenStatusProps, "menu"> & { menu: OpenMenu | null }) {
  return <Suspense>{menu && <Status menu={menu} {...look} />}</Suspense>;
}
