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
  const loaded = await loadRestaurantMenuContext(catalog);
  // At a table, the window is loaded before the first tap on the order needs it.
  if (loaded.menu?.visit) import("./restaurantTable/TableOrderWindow").catch(() => {});
  return loaded;
};

const Status = lazy(
  (): Promise<{ default: ComponentType<KitchenStatusProps> }> => loadStatus().catch(() => ({ default: () => null })),
);

const ASK_AGAIN_MS = 10_000;
/** How often guests who look at a paused menu learn whether the pause is over. */
const PAUSE_CHECK_MS = 45_000;

/**
 * Returns what the restaurant offers its guests at the moment. If a question is lost, it is asked again after some
 * seconds, or as soon as there is a network. It is also asked again once the restaurant no longer pauses its orders.
 * Undefined until the cloud has answered, however often the question or the code for it was lost. Null in any other store.
 */
export function useRestaurantMenu(catalog: StorefrontCatalog, isRestaurant: boolean): OpenMenu | null | undefined {
  const [menu, setMenu] = useState<OpenMenu>();
  const isPaused = menu?.settings.onlineOrdering.status === "paused";
  const pausesOver = usePauseEnds(catalog.id, isPaused);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once a pause is over, the restaurant offers more
  useEffect(() => {
    if (!isRestaurant) return;
    let isOver = false;
    let nextTry: ReturnType<typeof setTimeout> | undefined;
    const ask = async () => {
      const loaded = await loadMenu(catalog).catch(() => null);
      if (isOver) return;
      setMenu((shown) => loaded?.menu ?? shown);
      loaded?.menu?.visit?.followTable((tableLabel) => isOver || setMenu((shown) => shown && { ...shown, tableLabel }));
      nextTry = !loaded || loaded.isOutdated ? setTimeout(ask, ASK_AGAIN_MS) : undefined;
    };
    const askNow = () => {
      if (nextTry === undefined) return;
      clearTimeout(nextTry);
      nextTry = undefined;
      void ask();
    };
    void ask();
    window.addEventListener("online", askNow);
    return () => {
      isOver = true;
      clearTimeout(nextTry);
      window.removeEventListener("online", askNow);
    };
  }, [catalog, isRestaurant, pausesOver]);
  useTable(menu?.visit);
  return isRestaurant ? menu : null;
}

/** Counts the pauses that have ended while guests were looking at the menu. */
function usePauseEnds(catalogId: string, isPaused: boolean): number {
  const [ended, setEnded] = useState(0);
  useEffect(() => {
    if (!isPaused) return;
    let isOver = false;
    const look = async () => {
      if (document.visibilityState !== "visible") return;
      const { isPauseOver } = await import("./restaurantDelivery/loadMenuContext");
      if ((await isPauseOver(catalogId)) && !isOver) setEnded((before) => before + 1);
    };
    const lookNow = () => void look().catch(() => {});
    const timer = setInterval(lookNow, PAUSE_CHECK_MS);
    document.addEventListener("visibilitychange", lookNow);
    return () => {
      isOver = true;
      clearInterval(timer);
      document.removeEventListener("visibilitychange", lookNow);
    };
  }, [catalogId, isPaused]);
  return ended;
}

/** Asks where guests sit when they take the phone out of their pocket: a waiter may have given them another table. */
function useTable(visit: OpenMenu["visit"] | undefined): void {
  useEffect(() => {
    if (!visit) return;
    const look = () => document.visibilityState === "visible" && void visit.look();
    document.addEventListener("visibilitychange", look);
    return () => document.removeEventListener("visibilitychange", look);
  }, [visit]);
}

/** Stands last on the page, so that it moves nothing when it appears. */
export function KitchenStatus({ menu, ...look }: Omit<KitchenStatusProps, "menu"> & { menu: OpenMenu | null }) {
  return <Suspense>{menu && <Status menu={menu} {...look} />}</Suspense>;
}
