import { useEffect, useMemo } from "react";
import type { PosSettings } from "../sale/posShell";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { getLocalSavedCartsKey } from "../storage/localSavedCarts";
import { showDeviceSavedCarts } from "./knownSavedCarts";
import type { SavedCart } from "./savedCart";
import type { SavedCarts } from "./savedCartLists";

/** One of the lists. It is worked out again when a cart is added or removed. */
export function useSavedCarts(list: (carts: SavedCarts, settings: PosSettings) => SavedCart[]) {
  const settings = usePosShell((shell) => shell.settings);
  const deviceSavedCarts = usePosSale((state) => state.deviceSavedCarts);
  const cloudSavedCarts = usePosSale((state) => state.cloudSavedCarts);
  return useMemo(
    () => list({ deviceSavedCarts, cloudSavedCarts }, settings),
    [list, deviceSavedCarts, cloudSavedCarts, settings],
  );
}

/**
 * Shows the carts that this device knows, at the start of each visit. The cloud's are read when somebody wants to see
 * them.
 */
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
      const { cloudSavedCarts, hasReadCloudCarts } = stores.sale.getState();
      if (cloudSavedCarts.length || hasReadCloudCarts) {
        stores.sale.setState({ cloudSavedCarts: [], hasReadCloudCarts: false });
      }
    };
  }, [stores]);
}
