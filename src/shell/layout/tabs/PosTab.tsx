import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import { createCustomerActions } from "../../../customers/customerActions";
import { PosSaleScreen } from "../../../pos/PosSaleScreen";
import type { PosActions, PosData, PosShell } from "../../../pos/state/posShell";
import { handleAppTabSelect } from "../../actions/selectTab";
import { showNotification } from "../../services/notices";
import { isCloudSessionReady } from "../../state/cloudSession";
import { useCollections } from "../../state/collections";
import { useDeviceScope } from "../../state/deviceScope";
import { useOpenStore } from "../../state/openStore";
import { useRequests } from "../../state/requests";
import { getAccountEpoch } from "../../state/resetAccount";
import { useSession } from "../../state/session";
import { getStoreOrders, getStoreRecords, getStoreSales } from "../../state/storeRecords";
import { getActiveStoreId } from "../../state/storeViews";
import { readPosSettings } from "./posSettings";

export default function PosTab() {
  const { store, profile, flags } = useOpenStore();
  const { identity } = useDeviceScope();
  const isOnline = useSession((session) => session.isOnline);
  const data = usePosData(store?.id ?? "");
  const shell = useMemo<PosShell | null>(
    () =>
      store && {
        data,
        actions,
        settings: {
          ...readPosSettings(store),
          selectedProfile: profile,
          isOnline,
          shippingOwnerUid: getAccountDataOwner(),
          restaurantMode: flags.restaurantMode,
          sellerMode: flags.sellerMode,
          inventoryEnabled: flags.inventoryEnabled,
          fiadosEnabled: flags.fiadosEnabled,
          customOrdersEnabled: flags.customOrdersEnabled,
          canCreateInventoryFromScan: flags.canEditInventory,
        },
      },
    [store, profile, flags, isOnline, data],
  );
  if (!shell) return null;
  const draftScope = `${identity || "anon"}:${store?.id ?? "none"}:${profile?.id ?? "none"}`;
  return <PosSaleScreen shell={shell} draftScope={draftScope} />;
}

/** Only the open store's part of each list, and the same array until it changes. */
function usePosData(storeId: string): PosData {
  return useCollections(
    useShallow((collections) => ({
      activeInventory: getStoreRecords(collections.inventory, storeId),
      activeCustomers: getStoreRecords(collections.customers, storeId),
      storeSales: getStoreSales(collections.sales, storeId),
      storeFinances: getStoreRecords(collections.finances, storeId),
      orders: getStoreOrders(collections.orders, storeId),
      layaways: getStoreRecords(collections.layaways, storeId),
      discountRequests: getStoreRecords(collections.discount_requests, storeId),
      shifts: getStoreRecords(collections.shifts, storeId),
      authorizationLogs: getStoreRecords(collections.authorization_logs, storeId),
      catalogOrders: NO_CATALOG_ORDERS,
    })),
  );
}

const NO_CATALOG_ORDERS: PosData["catalogOrders"] = [];

const { saveCustomerLocalFirst } = createCustomerActions({
  getScope() {
    const session = useSession.getState();
    return {
      storeId: getActiveStoreId(session),
      profileId: session.selectedProfile?.id ?? "",
      userId: session.authUser?.uid ?? "",
      epoch: getAccountEpoch(),
    };
  },
  isCloudSessionReady: () => isCloudSessionReady(),
  getCustomers: () => useCollections.getState().customers,
  setCustomers: (customers) => useCollections.setState({ customers }),
  sendNow() {},
});

const actions: PosActions = {
  showNotification,
  onOpenOrders: () => handleAppTabSelect("orders"),
  onOpenFullProductCreate(code) {
    useRequests.setState({ initialCreateBarcode: code });
    handleAppTabSelect("inventory");
  },
  onPersistCustomer: saveCustomerLocalFirst,
};
