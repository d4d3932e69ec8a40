import { useMemo } from "react";
import type { StoreRow } from "../../core/rules/storeRow";
import { usePosShell } from "../state/PosSaleProvider";
import { useStoredListChanges } from "../storage/useStoredListChanges";
import { listInboxRows } from "./inboxRows";

/** The inbox as it is now: it follows the cloud, and what any window of this device does to its own lists. */
export function useInboxRows(): StoreRow[] {
  const catalogOrders = usePosShell(({ data }) => data.catalogOrders);
  const activeStoreId = usePosShell(({ settings }) => settings.activeStoreId);
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const change = useStoredListChanges();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the device's own lists are read again after each change
  return useMemo(
    () => listInboxRows({ data: { catalogOrders }, settings: { activeStoreId, restaurantMode } }),
    [catalogOrders, activeStoreId, restaurantMode, change],
  );
}
