import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import { toOrderDateKey } from "../../sales/records/orderDates";
import { usePosShell } from "../state/PosSaleProvider";
import { buildTodayTransactions, type TodayTransaction } from "./todayTransactions";

/** Worked out again when something was sold, when somebody else sells, and when a new day begins. */
export function useTodayTransactions(): TodayTransaction[] {
  const shop = usePosShell(
    useShallow(({ data, settings }) => ({
      allSales: data.allSales,
      layaways: data.layaways,
      orders: data.orders,
      authorizationLogs: data.authorizationLogs,
      activeStoreId: settings.activeStoreId,
      selectedProfile: settings.selectedProfile,
      restaurantMode: settings.restaurantMode,
    })),
  );
  const today = toOrderDateKey(new Date());
  return useMemo(() => buildTodayTransactions(shop, today), [shop, today]);
}
