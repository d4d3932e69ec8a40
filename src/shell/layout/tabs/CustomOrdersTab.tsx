/*
 * Shows a store's custom orders and keeps the person's place among them. The inner component
 * collects orders, customers, statuses and drawers for the page, while a separate effect looks for
 * finished work to account for. When somebody leaves for an order or a customer, the view goes
 * into the shared requests state. The next visit reads it once and clears it, so the writing on
 * leaving and the reading on return depend on each other.
 */
import { useEffect, useState } from "react";
import { useShallow } from "zustand/react/shallow";
import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { TeamProfile } from "../../../core/rules/profiles";
import type { StoreRow } from "../../../core/rules/storeRow";
import { CustomOrdersPage } from "../../../orders/customOrders/screen/CustomOrdersPage";
import type { CustomOrderPaymentShell } from "../../../orders/customOrders/screen/confirmFinalPayment";
import type { CustomOrderViewState } from "../../../orders/customOrders/screen/useCustomOrdersView";
import { readTransferAccount } from "../../actions/creditPayments";
import { createCustomOrderAccounting, customOrderChanges } from "../../actions/customOrderChanges";
import { addMadeToOrderPayment } from "../../actions/customOrders";
import { openCustomerInCrm } from "../../actions/openCustomer";
import { openTab } from "../../actions/selectTab";
import { useOpenDrawers } from "../../loading/reachableDrawers";
import { refreshCustomOrders } from "../../loading/refreshCustomOrders";
import { useShownList } from "../../loading/wholeLists";
import { showNotification } from "../../services/notices";
import { useToday } from "../../services/today";
import type { AccessFlags } from "../../settings/accessFlags";
import { canReachCloud, useCanReachCloud } from "../../state/cloudSession";
import { useCollections } from "../../state/collections";
import { readCashier } from "../../state/currentCashier";
import { useCustomOrderStatuses } from "../../state/customOrderStatuses";
import { useOpenStore } from "../../state/openStore";
import { useRequests } from "../../state/requests";
import { getStoreOrders, getStoreRecords } from "../../state/storeRecords";
import { transactionActions } from "./transactionActions";

export default function CustomOrdersTab() {
  const { store, profile, flags } = useOpenStore();
  if (!store || !profile) return null;
  // Another person, or another store, finds nothing open.
  return <StoreCustomOrders key={`${store.id}:${profile.id}`} store={store} profile={profile} flags={flags} />;
}

/**
 * Store and profile are both present here, because the tab checks them before it renders the inner
 * component.
 */
interface StoreCustomOrdersProps {
  store: StoreRecord;
  profile: TeamProfile;
  flags: AccessFlags;
}

function StoreCustomOrders({ store, profile, flags }: StoreCustomOrdersProps) {
  // The selector returns a new object each time, so its two lists are compared one by one. The
  // orders also drive the accounting below: a new list there means another run.
  const { orders, activeCustomers } = useCollections(
    useShallow((collections) => ({
      orders: getStoreOrders(collections.orders, store.id),
      activeCustomers: getStoreRecords(collections.customers, store.id),
    })),
  );
  const today = useToday();
  useAccounting(orders, today);
  // The hooks among these props run at every render, so no early return may come before them. They
  // are also why the page follows changes in statuses, drawers and the list on the device.
  return (
    <CustomOrdersPage
      {...actions}
      activeStoreId={store.id}
      profileId={profile.id}
      orders={orders}
      customOrderStatuses={useCustomOrderStatuses()}
      activeCustomers={activeCustomers}
      drawers={useOpenDrawers()}
      // Restaurants bring their orders themselves.
      guideStore={
        flags.restaurantMode ? undefined : { activeStoreId: store.id, shippingOwnerUid: getAccountDataOwner() }
      }
      today={today}
      ordersOnDevice={useShownList("orders", store.id)}
      restoreViewState={useLeftView()}
    />
  );
}

/** Finished work that nothing has counted as a sale yet is looked for whenever there can be some. */
function useAccounting(orders: readonly StoreRow[], today: string): void {
  // The function itself is passed and not its result: React calls it on the first render and keeps
  // what it returns. All later runs of this visit share one runner, and another store or person
  // gets a new one through the key.
  const [runAutoAccounting] = useState(createCustomOrderAccounting);
  const isCloudThere = useCanReachCloud();
  // biome-ignore lint/correctness/useExhaustiveDependencies: other orders and another day are reasons to run
  useEffect(() => {
    // Nothing runs while the cloud is out of reach. When it comes back, isCloudThere goes from
    // false to true and the effect runs, even if the orders are the same. The runner takes no
    // arguments, and its promise isn't awaited.
    if (isCloudThere) void runAutoAccounting();
  }, [runAutoAccounting, isCloudThere, orders, today]);
}

/** The state in which the page was left, for somebody who comes back from an order. Any other visit begins anew. */
function useLeftView(): CustomOrderViewState | null {
  // Read during the first render, before the effect below clears it, and kept in local state.
  // getState doesn't subscribe, so the clearing doesn't take the view away from this visit.
  const [view] = useState(() => useRequests.getState().customOrdersView);
  // Must stay in an effect: clearing during the render would change shared state while React is
  // drawing. After it, a visit that wasn't preceded by a new save finds null.
  useEffect(() => useRequests.setState({ customOrdersView: null }), []);
  return view;
}

/**
 * Travels with the order or the customer that is opened, and names this tab as the place to return
 * to.
 */
const RETURN_CONTEXT = { tab: "customOrders" } as const;

const actions = {
  changes: customOrderChanges,
  showNotification,
  getPaymentShell: getCustomOrderPaymentShell,
  onAddMadeToOrderPayment: addMadeToOrderPayment,
  onRefreshData: refreshCustomOrders,
  // The nonce is the current time in milliseconds, so opening the same order again later gives a
  // request that differs from the last one. The order is copied, and the record in the collections
  // keeps its own fields.
  onOpenOrder(order: StoreRow, customOrdersView: CustomOrderViewState) {
    const restoreOrderDetail = { ...order, restoreNonce: Date.now(), returnContext: RETURN_CONTEXT };
    openTab("orders", { customOrdersView, restoreOrderDetail });
  },
  // openCustomerInCrm isn't given the view, so it is saved first. For an order, openTab receives
  // it together with the order.
  onOpenCustomer(order: StoreRow, customOrdersView: CustomOrderViewState) {
    useRequests.setState({ customOrdersView });
    openCustomerInCrm({ ...order, returnContext: RETURN_CONTEXT });
  },
};

/**
 * Built at each call, so the cashier and the transfer account are those of that moment and not of
 * when the page was drawn. canReachCloud is passed as a function, to be asked later still. Cashier
 * fields would win over transaction actions of the same name, as they are spread after them.
 */
function getCustomOrderPaymentShell(): CustomOrderPaymentShell {
  return { ...transactionActions, ...readCashier(), transferAccount: readTransferAccount(), canReachCloud };
}
