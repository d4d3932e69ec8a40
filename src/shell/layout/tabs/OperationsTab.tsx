import { useEffect, useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { TeamProfile } from "../../../core/rules/profiles";
import { getDiscountLimit, getWaiverLimit } from "../../../restaurant/account/discountLimit";
import RestaurantOperationsBoard from "../../../restaurant/operations/RestaurantOperationsBoard";
import { normalizeRestaurantPaymentSettings } from "../../../restaurant/settings/paymentSettings";
import { normalizeRestaurantSettings } from "../../../restaurant/settings/restaurantSettings";
import { getOperationCapabilities } from "../../../restaurant/staff/operationCapabilities";
import { saveCustomerLocalFirst } from "../../actions/customers";
import { onFocusUnavailable } from "../../actions/openRestaurantOrder";
import { accountActions } from "../../actions/restaurantAccounts";
import { operationActions, refreshRestaurantOperations, showCopyMeanwhile } from "../../actions/restaurantOperations";
import { showNotification } from "../../services/notices";
import { sayAloud } from "../../services/operationSignal";
import { useCanReachCloud } from "../../state/cloudSession";
import { useCollections } from "../../state/collections";
import { useOpenStore } from "../../state/openStore";
import { useRestaurantOperations } from "../../state/restaurant";
import { useSession } from "../../state/session";
import { getStoreRecords } from "../../state/storeRecords";
import { useTablesNews } from "../../state/tablesNews";
import { RestaurantTillTools } from "./RestaurantTillTools";
import { SoldOutTool } from "./SoldOutTool";
import { useGuestDoor } from "./useGuestDoor";

const tillTools = <RestaurantTillTools />;
const menuTool = <SoldOutTool />;

const forgetFocus = () => useRestaurantOperations.setState({ focusRequest: null });

/** A restaurant's orders, kitchen and tables. */
export default function OperationsTab() {
  const { store, profile } = useOpenStore();
  if (!store || !profile) return null;
  // Another person, or another restaurant, finds nothing open.
  return <StoreOperations key={`${store.id}:${profile.id}`} store={store} profile={profile} />;
}

function StoreOperations({ store, profile }: { store: StoreRecord; profile: TeamProfile }) {
  const isOnline = useSession((session) => session.isOnline);
  const queue = useRestaurantOperations(
    useShallow(({ readOrders, changes, unreadCount, ...shown }) => ({ ...shown, hasNews: unreadCount > 0 })),
  );
  const { operations } = queue;
  useFirstReading();
  const ownCapabilities = useMemo(() => getOperationCapabilities(profile), [profile]);
  const { deviceAdapters, loyalty, capabilities, diningRooms } = useMemo(
    () => normalizeRestaurantSettings(store),
    [store],
  );
  const guestDoor = useGuestDoor();
  const customers = useCollections((collections) => getStoreRecords(collections.customers, store.id));
  const accounts = useMemo(
    () => ({
      actions: accountActions,
      customers,
      registration: {
        selectedProfile: profile,
        activeStoreId: store.id,
        showNotification,
        onPersistCustomer: saveCustomerLocalFirst,
      },
      loyaltySettings: loyalty,
      paymentSettings: normalizeRestaurantPaymentSettings(store.restaurant),
      discountLimit: getDiscountLimit(store, profile),
      waiverLimit: getWaiverLimit(store, profile),
    }),
    [customers, loyalty, profile, store],
  );
  return (
    <RestaurantOperationsBoard
      {...operations}
      {...operationActions}
      capabilities={queue.areCapabilitiesKnown ? operations.capabilities : ownCapabilities}
      orders={queue.orders}
      focusRequest={queue.focusRequest}
      onFocusShown={forgetFocus}
      onFocusUnavailable={onFocusUnavailable}
      onNews={sayAloud}
      refreshing={queue.isRefreshing}
      hasNews={queue.hasNews}
      updatingOrderId={queue.updatingOrderId}
      lastUpdatedAt={queue.lastUpdatedAt}
      isOnline={isOnline}
      accounts={accounts}
      tillTools={tillTools}
      menuTool={menuTool}
      cacheState={queue.cacheNotice}
      deviceAdapters={deviceAdapters}
      guestDoor={guestDoor}
      diningRooms={capabilities.floorPlan ? diningRooms : undefined}
    />
  );
}

/** So long an unread board waits for the cloud, before it shows the device's copy. */
const COPY_AFTER_MS = 5_000;

/**
 * Reads the orders when the board opens for the first time, so that nobody takes an unread board for empty, and when
 * somebody has done something at a table on this device since. After a start without a network, only the first reading
 * from the cloud makes the device hear of new orders.
 */
function useFirstReading(): void {
  const isOffline = useSession(({ isOnline }) => !isOnline);
  const canReachCloud = useCanReachCloud();
  useEffect(() => {
    const { readAt, operations } = useRestaurantOperations.getState();
    const { isBoardOutdated } = useTablesNews.getState();
    const isMissing = canReachCloud ? isBoardOutdated || !operations.operationSignalId : isOffline && readAt === 0;
    if (canReachCloud) useTablesNews.setState({ isBoardOutdated: false });
    if (isMissing) void refreshRestaurantOperations();
  }, [canReachCloud, isOffline]);
  useEffect(() => {
    if (isOffline) return;
    const waiting = setTimeout(showCopyMeanwhile, COPY_AFTER_MS);
    return () => clearTimeout(waiting);
  }, [isOffline]);
}
