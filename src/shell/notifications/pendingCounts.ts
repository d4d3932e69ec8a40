/*
 * Counts the open store's waiting orders, custom orders, due credits and products running out, and
 * puts the numbers where the menus read them. Each kind pairs a list with a test and hands both to
 * useCount, which works through the list in slices while the page is idle. A new list or a new
 * test starts that count afresh and ends the one under way, so the tests must keep their identity
 * between renders.
 */
import { useCallback, useEffect, useMemo } from "react";
import type { Fields } from "../../core/rules/cloudValues";
import { readRawRestaurantSettings } from "../../core/rules/restaurantMode";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import { isLayawayDue } from "../../customers/credit/creditStatus";
import { findCancelledCredit } from "../../customers/credit/layawayLinks";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { isRunningOut } from "../../inventory/screen/inventoryAlerts";
import { readStockAlertThreshold } from "../../notifications/stockThresholds";
import { isOpenCustomOrder } from "../../sales/customOrders/customOrderState";
import { isOrderAwaitingStoreAction } from "../../sales/records/awaitingOrders";
import { isOrderInService } from "../layout/pendingWork";
import { useToday } from "../services/today";
import { type StoredRecord, useCollections } from "../state/collections";
import { useCustomOrderStatuses } from "../state/customOrderStatuses";
import { useOpenStore } from "../state/openStore";
import { noPendingCounts, usePendingCounts } from "../state/pendingCounts";
import { useRestaurantOperations } from "../state/restaurant";
import { getStoreOrders, getStoreRecords } from "../state/storeRecords";

/** Counts for the menus what waits for somebody. Each list is looked through again when it has changed. */
export function useCountedWork(): void {
  const { store, flags } = useOpenStore();
  const storeId = store?.id ?? "";
  // Entering a store sets nothing here. The returned cleanup does the work when the store changes
  // or the component goes away.
  useEffect(() => {
    // The last store's numbers say nothing of this one.
    if (storeId) return () => usePendingCounts.setState(noPendingCounts);
  }, [storeId]);

  const orders = useCollections((collections) => getStoreOrders(collections.orders, storeId));
  // Until the restaurant's orders are read, the device's own list gives their number.
  const restaurantOrders = useRestaurantOperations((queue) => (queue.readAt > 0 ? queue.orders : null));
  // Only null falls back to the device's list. A queue that was read and is empty stays empty and
  // counts 0.
  const currentOrders: readonly object[] = restaurantOrders ?? orders;
  useCount("orders", currentOrders, flags.restaurantMode ? isOrderInService : isAwaitingAction);

  const statuses = useCustomOrderStatuses();
  const isOpen = useCallback((order: StoredRecord) => isOpenCustomOrder(order, statuses), [statuses]);
  useCount("customOrders", orders, isOpen);

  const today = useToday();
  const layaways = useCollections((collections) => getStoreRecords(collections.layaways, storeId));
  // The cancelled credits are looked up when the first due layaway appears, and then kept for the
  // rest of the count. Without a due one the search through the orders doesn't run. The set
  // compares objects by identity, so it is built from the same list that is counted, and a change
  // to either list starts a new one.
  const isDue = useMemo(() => {
    let cancelled: Set<Fields> | undefined;
    const isCancelled = (layaway: Fields) => {
      cancelled ??= findCancelledCredit<Fields>(layaways, orders);
      return cancelled.has(layaway);
    };
    return (layaway: Fields) => isLayawayDue(layaway, today) && !isCancelled(layaway);
  }, [layaways, orders, today]);
  useCount("dueCredits", layaways, isDue);

  const inventory = useCollections((collections) => getStoreRecords(collections.inventory, storeId));
  const threshold = store ? readStockAlertThreshold(store) : 0;
  const restaurant = flags.restaurantMode ? readRawRestaurantSettings(store) : undefined;
  const isShort = useCallback(
    (product: InventoryProduct) => isRunningOut(product, { restaurant, inventory }, threshold),
    [restaurant, inventory, threshold],
  );
  // The menus only show that there is one.
  useCount("lowStockProducts", inventory, isShort, 1);
}

const isAwaitingAction = (order: object) => isOrderAwaitingStoreAction(order);

/**
 * Merges its one number into the shared counts, leaving the other names as they are. An empty list
 * skips the loop and gives 0 without waiting.
 */
function useCount<Row>(
  name: keyof typeof noPendingCounts,
  rows: readonly Row[],
  matches: (row: Row) => boolean,
  most = Number.POSITIVE_INFINITY,
): void {
  useEffect(() => {
    let isOver = false;
    const count = async () => {
      let found = 0;
      // With 1,501 rows it waits twice, for rows 0 to 999 and for the rest. Once enough are found,
      // the remaining slices are skipped.
      for (let start = 0; start < rows.length && found < most; start += SLICE) {
        await waitForIdlePage(IDLE_PAGE);
        // The list or the store may have changed during the wait; going on would spend time on
        // rows that no longer count.
        if (isOver) return;
        found += rows.slice(start, start + SLICE).filter(matches).length;
      }
      // A slice is always counted whole, so it can find more than asked for: 2 found with a limit
      // of 1 becomes 1.
      const value = Math.min(found, most);
      // The menus are drawn again for another number only.
      if (!isOver) usePendingCounts.setState((counts) => (counts[name] === value ? counts : { [name]: value }));
    };
    void count();
    return () => {
      isOver = true;
    };
  }, [name, rows, matches, most]);
}

/** A store can have tens of thousands of orders, and a cheap phone shows each tap at once all the same. */
const SLICE = 1_000;
const IDLE_PAGE = { limitMs: 1_000, fallbackMs: 50 };
