import { type ComponentType, lazy, Suspense, useEffect, useState } from "react";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";
import type { KitchenStatusProps } from "./restaurantDelivery/KitchenStatus";
import type { OpenMenu } from "./restaurantDelivery/loadMenuContext";

const loadStatus = () => import("./restaurantDelivery/KitchenStatus");

/** Only a restaurant's guests load what is here. */
const loadMenu = async (catalog: StorefrontCatalog) => {
  // Its code comes beside the answer.
  loadStatus().catch(() => {});
  const { loadRestaurantMenuContext } = await import("./restaurantDelivery/loadMenuContext");
  const menu = await loadRestaurantMenuContext(catalog);
  // At a table, the first tap on the order finds its window here.
  if (menu.visit) import("./restaurantTable/TableOrderWindow").catch(() => {});
  return menu;
};

const Status = lazy(
  (): Promise<{ default: ComponentType<KitchenStatusProps> }> => loadStatus().catch(() => ({ default: () => null })),
);

/** What the restaurant does for its guests at the moment. Undefined until the cloud has said so, null in any other store. */
export function useRestaurantMenu(catalog: StorefrontCatalog, isRestaurant: boolean): OpenMenu | null | undefined {
  const [menu, setMenu] = useState<OpenMenu | null>();
  useEffect(() => {
    if (!isRestaurant) return;
    let isOver = false;
    const show = (loaded: OpenMenu | null) => isOver || setMenu(loaded);
    // Without the code guests read the dishes, as they do without an answer.
    loadMenu(catalog).then(show, () => show(null));
    return () => {
      isOver = true;
    };
  }, [catalog, isRestaurant]);
  return isRestaurant ? menu : null;
}

/** Stands last on a page, where nothing is below it that it could move. */
export function KitchenStatus({ menu, ...look }: Omit<KitchenStatusProps, "menu"> & { menu: OpenMenu | null }) {
  return <Suspense>{menu && <Status menu={menu} {...look} />}</Suspense>;
}
