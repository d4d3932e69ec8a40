import { Suspense, useMemo, useState } from "react";
import { useShallow } from "zustand/react/shallow";
import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { PosSaleScreen } from "../../../pos/PosSaleScreen";
import type { PosActions, PosData, PosSettings, PosShell } from "../../../pos/sale/posShell";
import type { OrderListEntry } from "../../../sales/records/orderListEntry";
import { isOnItsWay } from "../../../ui/EmptyList";
import { lazyWindow } from "../../../ui/modal/lazyWindow";
import { saveCustomerLocalFirst } from "../../actions/customers";
import { saveCustomOrderLocalFirst } from "../../actions/customOrders";
import { persistFinanceLocalFirst } from "../../actions/finances";
import { getCreditOrderOpener } from "../../actions/openOrderActions";
import { saveStorePromotionCampaigns } from "../../actions/promotionCampaigns";

import { onRestaurantSettlementCompleted, onRestaurantSettlementDropped } from "../../actions/restaurantSettlement";
import { onInvoiceCartTaken } from "../../actions/scannedInvoices";
import { openTab } from "../../actions/selectTab";
import { tableService } from "../../actions/tableService";
import { isEntitledTo, refreshCatalogOrders } from "../../loading/buyersInbox";
import { isDeviceListShown } from "../../loading/deviceLists";
import { useShownList } from "../../loading/wholeLists";
import { notifyAuthorizationEvent } from "../../notifications/teamNotices";
import { onCatalogInboxOpenRequestConsumed, onOrderEditRequestResolved } from "../../services/handOffs";
import { setConfirmDialog, showNotification } from "../../services/notices";
import { adminSettingsRequest, requestScreen } from "../../settings/screenRequests";
import { mayOpenTab } from "../../settings/tabAccess";
import { closeInboxOrder, listOpenOrders, patchInboxOrder, useBuyersRecords } from "../../state/buyersInbox";
import { useCollections } from "../../state/collections";
import { useDeviceScope } from "../../state/deviceScope";
import { useInvite } from "../../state/invite";
import { useOpenStore } from "../../state/openStore";
import { useRequests } from "../../state/requests";
import { createSaleDateActions, useSaleDates } from "../../state/saleDate";
import { useSession } from "../../state/session";
import { getStoreProducts } from "../../state/storeProducts";
import { getStoreOrders, getStoreRecords, getStoreSales } from "../../state/storeRecords";
import { useTablesNews } from "../../state/tablesNews";
import { readPosSettings } from "./posSettings";
import { transactionActions } from "./transactionActions";
import { useGuestDoor } from "./useGuestDoor";
import { usePosMenu } from "./usePosMenu";

const CashOnDeliveryEditDialog = lazyWindow(() => import("../../../orders/edit/CashOnDeliveryEditDialog"));
const GuestFlowDialog = lazyWindow(() => import("../../../restaurant/guestFlow/GuestFlowDialog"));

export default function PosTab() {
  const { store, profile, flags } = useOpenStore();
  const { identity, uid } = useDeviceScope();
  const isOnline = useSession((session) => session.isOnline);
  const seesCatalogOrders = useInvite(({ session }) => isEntitledTo("orders", profile, session));
  const haveTablesNews = useTablesNews((news) => news.haveTablesNews);
  const data = usePosData(store);
  const menu = usePosMenu(store);
  const nameScope = (person: string) => `${person || "anon"}:${store?.id ?? "none"}:${profile?.id ?? "none"}`;
  const draftScope = nameScope(identity);
  const backdatedSaleDate = useSaleDates((dates) => dates[draftScope] ?? "");
  const [editedOrder, setEditedOrder] = useState<OrderListEntry>();
  const [isReceivingGuests, setReceivingGuests] = useState(false);
  const guestDoor = useGuestDoor();
  const receivesGuests = guestDoor !== undefined;
  const openCreditOrder = getCreditOrderOpener(flags, "pos");
  const { canEditStoreSettings } = flags;
  const actions = useMemo(
    () => ({
      ...sharedActions,
      ...createSaleDateActions(draftScope),
      onEditOrderAtDoor: setEditedOrder,
      onOpenCreditOrder: openCreditOrder,
      ...(canEditStoreSettings && settingsActions),
      ...(receivesGuests && { onReceiveGuests: () => setReceivingGuests(true) }),
    }),
    [draftScope, receivesGuests, openCreditOrder, canEditStoreSettings],
  );
  const settings = useMemo<PosSettings | null>(
    () =>
      store && {
        ...readPosSettings(store),
        selectedProfile: profile,
        isOnline,
        cloudSyncEnabled: true,
        shippingOwnerUid: getAccountDataOwner(),
        restaurantMode: flags.restaurantMode,
        menu,
        sellerMode: flags.sellerMode,
        inventoryEnabled: flags.inventoryEnabled,
        fiadosEnabled: flags.fiadosEnabled,
        customOrdersEnabled: flags.customOrdersEnabled,
        canCreateInventoryFromScan: flags.canEditInventory,
        canOpenOrders: mayOpenTab("orders", flags),
        seesCatalogOrders,
        backdatedSaleDate,
        haveTablesNews,
      },
    [store, profile, flags, menu, isOnline, seesCatalogOrders, backdatedSaleDate, haveTablesNews],
  );
  const shell = useMemo<PosShell | null>(() => settings && { data, settings, actions }, [data, settings, actions]);
  if (!shell) return null;
  return (
    <>
      <PosSaleScreen shell={shell} draftScope={draftScope} formerDraftScope={nameScope(uid)} />
      <Suspense fallback={null}>
        {editedOrder && (
          <CashOnDeliveryEditDialog entry={editedOrder} shell={shell} onClose={() => setEditedOrder(undefined)} />
        )}
        {guestDoor && isReceivingGuests && <GuestFlowDialog {...guestDoor} onClose={() => setReceivingGuests(false)} />}
      </Suspense>
    </>
  );
}

/** The open store's part of each list. The arrays stay the same until they change. */
function usePosData(store: StoreRecord | null): PosData {
  const storeId = store?.id ?? "";
  const lists = useCollections(
    useShallow((collections) => ({
      activeInventory: getStoreProducts(collections, storeId),
      activeCustomers: getStoreRecords(collections.customers, storeId),
      storeSales: getStoreSales(collections.sales, storeId),
      allSales: collections.sales,
      storeFinances: getStoreRecords(collections.finances, storeId),
      areFinancesKnown: isDeviceListShown("finances", storeId),
      orders: getStoreOrders(collections.orders, storeId),
      layaways: getStoreRecords(collections.layaways, storeId),
      discountRequests: getStoreRecords(collections.discount_requests, storeId),
      shifts: getStoreRecords(collections.shifts, storeId),
      authorizationLogs: getStoreRecords(collections.authorization_logs, storeId),
    })),
  );
  const productsOnDevice = useShownList("inventory", storeId);
  // Most stores sell without turns: nothing is read for them.
  const shiftsOnDevice = useShownList("shifts", store?.cashierMode ? storeId : "");
  const areShiftsKnown = !store?.cashierMode || lists.shifts.length > 0 || !isOnItsWay(shiftsOnDevice);
  const requests = useRequests(
    useShallow((asked) => ({
      orderEditRequest: asked.orderEditRequest,
      catalogInboxOpenRequest: asked.catalogInboxOpenRequest,
      requestedDialog: asked.tillDialog,
      invoiceCart: asked.invoiceCart,
      restaurantSettlement: asked.restaurantSettlement,
      envios99ConnectRequestedAt: asked.envios99ConnectRequestedAt,
    })),
  );
  const inbox = useBuyersRecords();
  const catalogOrders = useMemo(
    () => listOpenOrders(inbox, { ownerUid: getAccountDataOwner(), storeId }),
    [inbox, storeId],
  );
  return useMemo(
    () => ({ ...lists, productsOnDevice, areShiftsKnown, ...requests, catalogOrders }),
    [lists, productsOnDevice, areShiftsKnown, requests, catalogOrders],
  );
}

/** Actions that are the same for every sale, whoever makes it. */
const sharedActions: Omit<PosActions, keyof ReturnType<typeof createSaleDateActions> | "onEditOrderAtDoor"> = {
  ...transactionActions,
  setConfirmDialog,
  onOpenOrders: () => openTab("orders"),
  onAutoGenerateShippingGuide: (request) => openTab("orders", { autoShippingGuideRequest: request }),
  onOpenFullProductCreate: (code) => openTab("inventory", { initialCreateBarcode: code }),
  onPromotionCampaignsChange: saveStorePromotionCampaigns,
  onOrderEditRequestResolved,
  onRefreshCatalogOrders: refreshCatalogOrders,
  onCatalogOrderDeleted: closeInboxOrder,
  onCatalogOrderUpdated: patchInboxOrder,
  onCatalogInboxOpenRequestConsumed,
  onRequestedDialogOpened: () => useRequests.setState({ tillDialog: null }),
  onInvoiceCartTaken,
  onRestaurantSettlementCompleted,
  onRestaurantSettlementDropped,
  onEnvios99ConnectOpened: () => useRequests.setState({ envios99ConnectRequestedAt: 0 }),
  tableService,
  onPersistCustomer: saveCustomerLocalFirst,
  onPersistFinance: persistFinanceLocalFirst,
  saveCustomOrderLocalFirst,
  onAuthorizationRequested: notifyAuthorizationEvent,
};

/** Lead from the sale to the store's settings. People who may not change those are told whom to ask. */
const settingsActions: Pick<PosActions, "onOpenCardSurchargeConfig" | "onEditShippingOrigin"> = {
  onOpenCardSurchargeConfig() {
    const { restaurantMode } = useOpenStore.getState().flags;
    const menu = restaurantMode ? "Administración > Caja y cobros" : "Configuración de tienda";
    openCartSettings("recargo", `Abre ${menu} y ajusta Recargo tarjeta.`);
  },
  onEditShippingOrigin: () => openCartSettings("bodega", "Abre Carrito > Direccion de Bodega y guarda los cambios."),
};

function openCartSettings(part: string, advice: string): void {
  if (!openTab("admin")) return;
  requestScreen(adminSettingsRequest, `carrito#${part}`);
  showNotification(advice);
}
