import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { TeamProfile } from "../../../core/rules/profiles";
import { isColombiaStore } from "../../../core/rules/storeCountry";
import type { CustomerRecord } from "../../../customers/customerRecord";
import { createOrderReader } from "../../../orders/list/orderReader";
import { OrdersPage } from "../../../orders/screen/OrdersPage";
import type { OrdersShell } from "../../../orders/screen/ordersShell";
import type { ShippingShell } from "../../../orders/shipping/shippingDesk";
import { listReceiptLogoCandidates } from "../../../sales/receipts/picture/receiptLogoCandidates";
import { isEnvios99AccountConnected } from "../../../shipping/account/envios99Connection";
import { getShippingOrigin } from "../../../shipping/quotes/shippingOrigin";
import { findLeastComplete } from "../../../ui/EmptyList";
import { onCloudRecordsReceived } from "../../actions/cloudRecords";
import { readTransferAccount } from "../../actions/creditPayments";
import { addMadeToOrderPayment } from "../../actions/customOrders";
import { openCustomerInCrm } from "../../actions/openCustomer";
import { onEditOrderInCart, queueOfflineDelivery } from "../../actions/orders";
import { openTab } from "../../actions/selectTab";
import { useOpenDrawers } from "../../loading/reachableDrawers";
import { useShownList, useWholeList } from "../../loading/wholeLists";
import { notifyAuthorizationEvent } from "../../notifications/teamNotices";
import { setConfirmDialog, showNotification } from "../../services/notices";
import type { AccessFlags } from "../../settings/accessFlags";
import type { TabId } from "../../settings/tabIds";
import { useCollections } from "../../state/collections";
import { useOpenStore } from "../../state/openStore";
import { useRequests } from "../../state/requests";
import { useSession } from "../../state/session";
import { createStoreMemory } from "../../state/storeMemory";
import { getStoreProducts } from "../../state/storeProducts";
import { getStoreRecords } from "../../state/storeRecords";
import { isMatrixAdmin } from "../../state/storeViews";
import { readPosSettings } from "./posSettings";
import { transactionActions } from "./transactionActions";

const getOrderReader = createStoreMemory(createOrderReader);

export default function OrdersTab() {
  const { store, profile, flags } = useOpenStore();
  if (!store || !profile) return null;
  // Another person, or another store, finds nothing open.
  return <StoreOrders key={`${store.id}:${profile.id}`} store={store} profile={profile} flags={flags} />;
}

interface StoreOrdersProps {
  store: StoreRecord;
  profile: TeamProfile;
  flags: AccessFlags;
}

function StoreOrders({ store, profile, flags }: StoreOrdersProps) {
  const { orders, ...lists } = useCollections(
    useShallow((collections) => ({
      orders: getStoreRecords(collections.orders, store.id),
      // Voided sales are among them, since they are listed too.
      sales: getStoreRecords(collections.sales, store.id),
      layaways: getStoreRecords(collections.layaways, store.id),
      profiles: getStoreRecords(collections.profiles, store.id),
      customers: getStoreRecords(collections.customers, store.id),
      activeInventory: getStoreProducts(collections, store.id),
    })),
  );
  const ordersOnDevice = useShownList("orders", store.id);
  const [salesOnDevice, creditsOnDevice] = [useWholeList("sales", store.id), useWholeList("layaways", store.id)];
  const shell = useOrdersShell({ store, profile, flags });
  const { customLogo, customLogoAsset } = store;
  return (
    <OrdersPage
      {...lists}
      {...actions}
      onEditOrderInCart={flags.inventoryEnabled ? onEditOrderInCart : undefined}
      shell={shell}
      drawers={useOpenDrawers()}
      shippingShell={useShippingShell(shell, store, lists.customers)}
      reader={getOrderReader(store.id)}
      orders={useMemo(() => orders.filter(({ status }) => status !== "deleted"), [orders])}
      activeStoreId={store.id}
      ordersOnDevice={ordersOnDevice}
      historyOnDevice={findLeastComplete([ordersOnDevice, salesOnDevice, creditsOnDevice])}
      storeName={store.name || "Quorvi"}
      storeLogo={useMemo(() => listReceiptLogoCandidates([customLogoAsset, customLogo]), [customLogoAsset, customLogo])}
      selectedProfile={profile}
      isMatrixAdmin={useSession(isMatrixAdmin)}
      restoreOrderDetail={useRequests(({ restoreOrderDetail }) => restoreOrderDetail)}
    />
  );
}

/** What the steps of an order need of the application. */
function useOrdersShell({ store, profile, flags }: StoreOrdersProps): OrdersShell {
  const isOnline = useSession((session) => session.isOnline);
  const data = useCollections(
    useShallow((collections) => ({
      activeInventory: getStoreProducts(collections, store.id),
      allSales: collections.sales,
      orders: getStoreRecords(collections.orders, store.id),
      layaways: getStoreRecords(collections.layaways, store.id),
      storeFinances: getStoreRecords(collections.finances, store.id),
      authorizationLogs: getStoreRecords(collections.authorization_logs, store.id),
      shifts: getStoreRecords(collections.shifts, store.id),
    })),
  );
  const { cashierMaxDiscount, paysForGuides } = useMemo(() => readPosSettings(store), [store]);
  return useMemo(
    () => ({
      data,
      settings: {
        activeStoreId: store.id,
        shippingOwnerUid: getAccountDataOwner(),
        selectedProfile: profile,
        isOnline,
        cloudSyncEnabled: true,
        financesClosedAt: store.financesClosedAt,
        cashierMode: store.cashierMode === true,
        restaurantMode: flags.restaurantMode,
        sellerMode: flags.sellerMode,
        cashierMaxDiscount,
        paysForGuides,
      },
      actions: {
        ...transactionActions,
        setConfirmDialog,
        onAuthorizationRequested: notifyAuthorizationEvent,
        onQueueOfflineDelivery: queueOfflineDelivery,
        onAddMadeToOrderPayment: addMadeToOrderPayment,
        getTransferAccount: readTransferAccount,
      },
    }),
    [data, store, profile, flags, isOnline, cashierMaxDiscount, paysForGuides],
  );
}

/** Restaurants bring their orders themselves. */
function useShippingShell(
  { data, settings, actions }: OrdersShell,
  store: StoreRecord,
  customers: readonly CustomerRecord[],
): ShippingShell | undefined {
  const autoShippingGuideRequest = useRequests((requests) => requests.autoShippingGuideRequest);
  return useMemo(() => {
    if (settings.restaurantMode) return undefined;
    return {
      data: { ...data, customers, autoShippingGuideRequest },
      settings: {
        ...settings,
        shippingOrigin: getShippingOrigin(store),
        hasEnvios99: isColombiaStore(store),
        isEnvios99Connected: isEnvios99AccountConnected(store.shipping99Connection),
      },
      actions: {
        ...actions,
        onEnvios99AccountConnected: transactionActions.onEnvios99AccountConnected,
        onCloudRecordsReceived,
        findOrder: (id) => useCollections.getState().orders.find((order) => order.id === id),
        onAutoShippingGuideRequestHandled: () => useRequests.setState({ autoShippingGuideRequest: null }),
      },
    };
  }, [data, settings, actions, store, customers, autoShippingGuideRequest]);
}

const actions = {
  showNotification,
  onOpenCustomers: () => openTab("crm"),
  onOpenCustomer: openCustomerInCrm,
  onRestoreOrderDetailConsumed: () => useRequests.setState({ restoreOrderDetail: null }),
  onReturnFromOrderDetail(origin: string) {
    const tab = RETURN_TABS.find((known) => known === origin);
    if (tab) openTab(tab);
  },
};

/** The pages on which an order can be chosen that opens here. */
const RETURN_TABS: readonly TabId[] = ["customOrders", "crm", "fiados", "pos", "admin"];
