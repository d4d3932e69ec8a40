import { useEffect, useMemo } from "react";
import type { PosSettings } from "../sale/posShell";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { getLocalSavedCartsKey } from "../storage/localSavedCarts";
import { showDeviceSavedCarts } from "./knownSavedCarts";
import type { SavedCart } from "./savedCart";
import type { SavedCarts } from "./savedCartLists";

/** One of the lists, worked out again when a cart comes or goes. */
export function useSavedCarts(list: (carts: SavedCarts, settings: PosSettings) => SavedCart[]) {
  const settings = usePosShell((shell) => shell.settings);
  const deviceSavedCarts = usePosSale((state) => state.deviceSavedCarts);
  const cloudSavedCarts = usePosSale((state) => state.cloudSavedCarts);
  return useMemo(
    () => list({ deviceSavedCarts, cloudSavedCarts }, settings),
    [list, deviceSavedCarts, cloudSavedCarts, settings],
  );
}

/** Each visit starts with what this device knows. What the cloud has is asked for by whoever wants to see it. */
export function useKnownSavedCarts(): void {
  const stores = usePosStores();
  useEffect(() => {
    showDeviceSavedCarts(stores);
    const follow = ({ key }: StorageEvent) => {
      if (key === getLocalSavedCartsKey(stores.shell.getState().settings.activeStoreId)) showDeviceSavedCarts(stores);
    };
    window.addEventListener("storage", follow);
    return () => {
      window.removeEventListener("storage", follow);
      if (stores.sale.getState().cloudSavedCarts.length) stores.sale.setState({ cloudSavedCarts: [] });
    };
  }, [stores]);
}
