import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import RestaurantHomePage from "../../../restaurant/home/RestaurantHomePage";
import { normalizeRestaurantSettings } from "../../../restaurant/settings/restaurantSettings";
import { mayListTables } from "../../../restaurant/staff/operationCapabilities";
import { refreshService } from "../../actions/restaurantFigures";
import { handleAppTabSelect } from "../../actions/selectTab";
import { useOpenStore } from "../../state/openStore";
import { useRestaurantFigures, useRestaurantOperations } from "../../state/restaurant";
import { useSession } from "../../state/session";
import { useGuestDoor } from "./useGuestDoor";

/** Where a restaurant's people begin. */
export default function RestaurantHomeTab() {
  const { store, profile, flags } = useOpenStore();
  const isOnline = useSession((session) => session.isOnline);
  const { orders, operations, isRefreshing, lastUpdatedAt } = useRestaurantOperations(
    useShallow(({ orders, operations, isRefreshing, lastUpdatedAt }) => ({
      orders,
      operations,
      isRefreshing,
      lastUpdatedAt,
    })),
  );
  const { shift, isShiftBusy } = useRestaurantFigures();
  const restaurant = useMemo(() => normalizeRestaurantSettings(store), [store]);
  const guestDoor = useGuestDoor();
  return (
    <RestaurantHomePage
      storeName={store?.name || "Quorvi"}
      restaurant={restaurant}
      orders={orders}
      tables={mayListTables(profile) ? operations.tables : undefined}
      guestDoor={guestDoor}
      unansweredReservations={operations.unansweredReservations}
      isOnline={isOnline}
      shift={shift}
      refreshing={isRefreshing || isShiftBusy}
      lastUpdatedAt={lastUpdatedAt}
      canCreateOrders={flags.canCreateOrders}
      canUseOperations={flags.canUseOperations}
      canManageMenu={flags.inventoryEnabled && flags.canEditInventory}
      canViewResults={flags.canViewResults}
      canManageRestaurant={flags.canEditStoreSettings}
      onRefresh={flags.canUseOperations ? refreshService : undefined}
      onNavigate={handleAppTabSelect}
    />
  );
}
