import { useMemo } from "react";
import { listReachableDrawers, type ReachableDrawer } from "../../finance/drawer/reachableDrawers";
import { getTurnCash } from "../../finance/drawer/turnCash";
import { type Collections, useCollections } from "../state/collections";
import { useOpenStore } from "../state/openStore";
import { getStoreOrders, getStoreRecords, getStoreSales } from "../state/storeRecords";
import { useRestaurantShift } from "./restaurantShift";
import { useShownList, useWholeList } from "./wholeLists";

/**
 * The store's turns, and whose page it is. None in a store without turns, and none while a restaurant's shift is open: its
 * "Movimiento" notes what leaves the drawer, in the turn too.
 */
function useTurns() {
  const { store, profile, flags } = useOpenStore();
  const hasShifts = Boolean(store?.cashierMode) && flags.restaurantMode;
  const shift = useRestaurantShift({ isNeeded: hasShifts });
  // One that hasn't been read may be open.
  const isNotedByShift = hasShifts && (shift === undefined || shift?.status === "open");
  const storeId = store?.cashierMode && !isNotedByShift ? store.id : "";
  useShownList("shifts", storeId);
  const shifts = useCollections((collections) => getStoreRecords(collections.shifts, storeId));
  return { storeId, shifts, profileId: profile?.id };
}

/** The drawers of the store's people, for pages on which somebody notes what a colleague took. */
export function useOpenDrawers(): readonly ReachableDrawer[] {
  const { shifts, profileId } = useTurns();
  return useMemo(() => listReachableDrawers(shifts, profileId), [shifts, profileId]);
}

/** Whether the device has all records that tell of a drawer's cash. Without a store's id nothing is read. */
export function useIsCashKnown(storeId: string): boolean {
  const completeness = [
    useWholeList("sales", storeId),
    useWholeList("orders", storeId),
    useWholeList("layaways", storeId),
    useWholeList("finances", storeId),
  ];
  return completeness.every((state) => state === "whole");
}

/** The same with what one's own should hold, for pages that pay the store's bills. */
export function useReachableDrawers(): readonly ReachableDrawer[] {
  const { storeId, shifts, profileId } = useTurns();
  const own = shifts.find((turn) => turn.status === "open" && turn.profileId === profileId);
  // Ten thousands of sales are only read for whoever has a drawer.
  const isCashKnown = useIsCashKnown(own ? storeId : "");
  const cash = useCollections((collections) =>
    own && isCashKnown ? getTurnCash(own, readTurnRecords(collections, storeId)).expectedCash : undefined,
  );
  return useMemo(() => listReachableDrawers(shifts, profileId, cash), [shifts, profileId, cash]);
}

const readTurnRecords = (collections: Collections, storeId: string) => ({
  storeSales: getStoreSales(collections.sales, storeId),
  allSales: collections.sales,
  orders: getStoreOrders(collections.orders, storeId),
  layaways: getStoreRecords(collections.layaways, storeId),
  storeFinances: getStoreRecords(collections.finances, storeId),
  shifts: getStoreRecords(collections.shifts, storeId),
});
