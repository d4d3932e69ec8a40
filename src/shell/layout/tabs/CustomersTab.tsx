/*
 * Shows a store's customers with their purchase history, and for restaurants also their visits and
 * preferences. Sales, orders and credit come from memory. A restaurant's older visits are read
 * when the page asks for them and are then joined to the orders. The same history and reader serve
 * the page and the preferences card. Requests in shared state say which customer to focus on and
 * where to go back to, and the actions at the end clear them.
 */
import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { TeamProfile } from "../../../core/rules/profiles";
import type { StoreHistory } from "../../../customers/customerHistory/customerHistory";
import type { ListedCustomer } from "../../../customers/customerList";
import type { CustomerRecord } from "../../../customers/customerRecord";
import { CustomersPage } from "../../../customers/screen/CustomersPage";
import { createCustomerReader } from "../../../customers/screen/customerReader";
import { isRestaurantOrder } from "../../../sales/records/restaurantOrder";
import { onCloudRecordsWritten } from "../../actions/cloudRecords";
import { saveCustomerLocalFirst, saveCustomersLocalFirst } from "../../actions/customers";
import { deleteRecordWithUndo } from "../../actions/deleteRecordWithUndo";
import { returnFromCustomerView } from "../../actions/openCustomer";
import { openCustomerOrder } from "../../actions/openCustomerOrder";
import { openTab } from "../../actions/selectTab";
import { readAllRecords, useShownList, useWholeList } from "../../loading/wholeLists";
import { notifyAuthorizationEvent } from "../../notifications/teamNotices";
import { setConfirmDialog, showNotification } from "../../services/notices";
import type { AccessFlags } from "../../settings/accessFlags";
import { mayOpenTab } from "../../settings/tabAccess";
import type { TabId } from "../../settings/tabIds";
import { type StoredRecord, useCollections } from "../../state/collections";
import { isLeftOut } from "../../state/oldOrders";
import { useOpenStore } from "../../state/openStore";
import { useRequests } from "../../state/requests";
import { useSession } from "../../state/session";
import { createStoreMemory } from "../../state/storeMemory";
import { getStoreOrders, getStoreRecords, getStoreSales } from "../../state/storeRecords";
import { isMatrixAdmin } from "../../state/storeViews";
import { DinerPreferences } from "./DinerPreferences";
import { NO_VISITS, useOldVisits } from "./useOldVisits";

/**
 * Created once at module level and asked by store id at each render. Inside the component, the
 * memory would start empty every time.
 */
const getCustomerReader = createStoreMemory(createCustomerReader);

export default function CustomersTab() {
  const { store, profile, flags } = useOpenStore();
  if (!store || !profile) return null;
  // Another person, or another store, finds nothing open.
  const key = `${store.id}:${profile.id}`;
  return <StoreCustomers key={key} store={store} profile={profile} flags={flags} />;
}

interface StoreCustomersProps {
  store: StoreRecord;
  profile: TeamProfile;
  flags: AccessFlags;
}

/**
 * Mounted anew for each pair of store and profile, so the local state of one person's visit never
 * reaches another's.
 */
function StoreCustomers({ store, profile, flags }: StoreCustomersProps) {
  const { restaurantMode } = flags;
  const customers = useCollections((collections) => getStoreRecords(collections.customers, store.id));
  // oldVisits can be undefined. The history then goes without them, and historyOnDevice below says
  // "reading" whatever the state of the sales, so the page doesn't take a short history for the
  // whole one.
  const { oldVisits, readOldVisits } = useOldVisits(store.id, restaurantMode);
  const history = useStoreHistory(store.id, restaurantMode, oldVisits);
  const salesOnDevice = useWholeList("sales", store.id);
  const reader = getCustomerReader(store.id);
  // Decides two things: whether an order can be opened from here, and whether going back leads to
  // the orders or, without access to them, to the till.
  const canOpenOrders = mayOpenTab("orders", flags);
  // Gives the card the same history and reader as the page. It is passed on for restaurants alone.
  const renderPreferences = (customer: ListedCustomer) => (
    <DinerPreferences customer={customer} history={history} reader={reader} />
  );
  return (
    <CustomersPage
      {...actions}
      activeStoreId={store.id}
      storeName={store.name || "Quorvi"}
      activeCustomers={customers}
      readAllCustomers={() => readAllRecords("customers", store.id)}
      history={history}
      historyOnDevice={oldVisits ? salesOnDevice : "reading"}
      onHistoryNeeded={readOldVisits}
      reader={reader}
      customersOnDevice={useShownList("customers", store.id)}
      selectedProfile={profile}
      isMaster={useSession(isMatrixAdmin)}
      restaurantMode={restaurantMode}
      customerFocus={useRequests(({ customerFocus }) => customerFocus)}
      renderPreferences={restaurantMode ? renderPreferences : undefined}
      onOpenOrder={canOpenOrders ? openCustomerOrder : undefined}
      onBack={restaurantMode ? undefined : () => leaveCustomers(canOpenOrders ? "orders" : "pos")}
    />
  );
}

/**
 * One shared array, because the shallow comparison below goes by identity. A new [] in the
 * selector would look like a change each time.
 */
const NO_CREDIT: StoreHistory["layaways"] = [];

/** The store's sales, orders and credit. A restaurant has no store credit. */
function useStoreHistory(
  storeId: string,
  restaurantMode: boolean,
  oldVisits: readonly StoredRecord[] = NO_VISITS,
): StoreHistory {
  // The three lists are compared one by one, so the joined history is built again when one of them
  // changes and not at every change of the collections.
  const { orders, ...others } = useCollections(
    useShallow((collections) => ({
      orders: getStoreOrders(collections.orders, storeId),
      sales: getStoreSales(collections.sales, storeId),
      layaways: restaurantMode ? NO_CREDIT : getStoreRecords(collections.layaways, storeId),
    })),
  );
  const { sales, layaways } = others;
  // Orders in memory come first, followed by the old visits still left out of memory. With o9 and
  // a changed o2 in memory, and o1 and o2 among the old visits, isLeftOut drops the old o2. The
  // result is o9, o2, o1, each once and o2 in its new form.
  return useMemo(() => {
    // A shop loses just its deleted orders. A restaurant also loses those marked restaurantMode
    // false and those isRestaurantOrder doesn't recognize; an order without the mark still goes
    // through that second test.
    const isShown = (order: (typeof orders)[number]) =>
      order.status !== "deleted" && (!restaurantMode || (order.restaurantMode !== false && isRestaurantOrder(order)));
    // One that has changed since it was read is in memory again.
    return { orders: [...orders, ...oldVisits.filter(isLeftOut)].filter(isShown), sales, layaways };
  }, [orders, sales, layaways, restaurantMode, oldVisits]);
}

/** Returns to the page from which this customer was opened, such as the orders. Without one, opens the given page. */
function leaveCustomers(tab: TabId): void {
  if (!returnFromCustomerView()) openTab(tab);
}

const actions = {
  showNotification,
  setConfirmDialog,
  onPersistCustomer: saveCustomerLocalFirst,
  onPersistCustomers: saveCustomersLocalFirst,
  // The complete customer goes along with the id, not just the id.
  queueDelete: (customer: CustomerRecord) => deleteRecordWithUndo("customers", customer.id, customer),
  onCloudRecordsWritten,
  onAuthorizationRequested: notifyAuthorizationEvent,
  // Clears the focus and leaves customerReturnContext alone, so the way back to the page that
  // opened this customer remains.
  onFocusAnswered: () => useRequests.setState({ customerFocus: null }),
  // Somebody chosen by hand has no page to return to, so the context of the customer opened before
  // is cleared as well.
  onCustomerChosen: () => useRequests.setState({ customerFocus: null, customerReturnContext: null }),
  onBackToSource: returnFromCustomerView,
};
