import { useMemo } from "react";
import { listReachableDrawers, type ReachableDrawer } from "../../finance/drawer/openDrawers";
import { getTurnCash } from "../../finance/drawer/turnCash";
import { type Collections, useCollections } from "../state/collections";
import { useOpenStore } from "../state/openStore";
import { getStoreOrders, getStoreRecords, getStoreSales } from "../state/storeRecords";
import { useShownList, useWholeList } from "./wholeLists";

/**
 * The drawers out of which the open store can pay, for pages that move its money. None in a store without turns, and none in a
 * restaurant: its one drawer notes each "Movimiento" itself.
 */
export function useReachableDrawers(): readonly ReachableDrawer[] {
  const { store, profile, flags } = useOpenStore();
  const storeId = store?.cashierMode && !flags.restaurantMode ? store.id : "";
  useShownList("shifts", storeId);
  const shifts = useCollections((collections) => getStoreRecords(collections.shifts, storeId));
  const own = shifts.find(({ status, profileId }) => status === "open" && profileId === profile?.id);
  // Ten thousands of sales are only read for whoever has a drawer.
  const ownStoreId = own ? storeId : "";
  const completeness = [
    useWholeList("sales", ownStoreId),
    useWholeList("orders", ownStoreId),
    useWholeList("layaways", ownStoreId),
    useWholeList("finances", ownStoreId),
  ];
  const isCashKnown = completeness.every((state) => state === "whole");
  const cash = useCollections((collections) =>
    own && isCashKnown ? getTurnCash(own, readTurnRecords(collections, storeId)).expectedCash : undefined,
  );
  return useMemo(() => listReachableDrawers(shifts, profile?.id, () => cash), [shifts, profile?.id, cash]);
}

const readTurnRecords = (collections: Collections, storeId: string) => ({
  storeSales: getStoreSales(collections.sales, storeId),
  allSales: collections.sales,
  orders: getStoreOrders(collections.orders, storeId),
  layaways: getStoreRecords(collections.layaways, storeId),
  storeFinances: getStoreRecords(collections.finances, storeId),
  shifts: getStoreRecords(collections.shifts, storeId),
});
