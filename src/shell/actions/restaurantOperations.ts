/*
 * Assembles the restaurant's actions on this device: one set of services is handed to the makers
 * of the refresh, table, order, dish and board actions. The services look up the session and the
 * collections at each call, so actions built once at load still follow a change of store or
 * profile. Changes made at a table don't read the orders again themselves; they mark the board as
 * outdated in useTablesNews.
 */
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { createEventActivation } from "../../restaurant/catering/activateEvent";
import { createCourierAssignment } from "../../restaurant/delivery/courierActions";
import { createTicketPrinting } from "../../restaurant/kitchen/printKitchenTicket";
import { createDishMarks } from "../../restaurant/menu/dishMarks";
import { createClosedOrderSearch } from "../../restaurant/operations/closedOrders";
import type { OperationActions } from "../../restaurant/operations/operationsState";
import { createOrderActions } from "../../restaurant/operations/orderActions";
import { createRefreshActions } from "../../restaurant/operations/refreshActions";
import { normalizeRestaurantSettings } from "../../restaurant/settings/restaurantSettings";
import { mayListTables } from "../../restaurant/staff/operationCapabilities";
import { createTableService } from "../../restaurant/tables/tableService";
import { listReceiptLogoCandidates } from "../../sales/receipts/picture/receiptLogoCandidates";
import { refreshCatalogOrders } from "../loading/buyersInbox";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { getRestaurantVisit, useRestaurantOperations } from "../state/restaurant";
import { useSession } from "../state/session";
import { getActiveStore, getActiveStoreId, getEffectiveProfile } from "../state/storeViews";
import { useTablesNews } from "../state/tablesNews";
import { onCloudRecordsReceived } from "./cloudRecords";

export const restaurantServices = {
  // Without a selected profile or a signed-in user, the profile's id and name and the user's id
  // are empty strings, not undefined.
  getPlace() {
    const session = useSession.getState();
    const { selectedProfile, authUser } = session;
    return {
      ownerUid: getAccountDataOwner(),
      storeId: getActiveStoreId(session),
      profileId: selectedProfile?.id ?? "",
      profileName: selectedProfile?.name ?? "",
      userId: authUser?.uid ?? "",
    };
  },
  getVisit: getRestaurantVisit,
  isOnline: () => useSession.getState().isOnline,
  showNotification,
  // The arrow is needed: refreshRestaurantOperations is declared further down and is itself built
  // from these services, so naming it directly here would throw at load.
  onChangeRefused: () => void refreshRestaurantOperations(),
  refreshCatalogOrders,
  mayListTables() {
    const profile = getEffectiveProfile(useSession.getState(), useCollections.getState());
    // Without a profile, the cloud decides.
    return profile === null || mayListTables(profile);
  },
  readStoreHeader() {
    const store = getActiveStore(useSession.getState(), useCollections.getState());
    // The name and address use || and not ??, so an empty text falls through as well. A store
    // whose address is "" shows the one from its restaurant settings. Without any logo candidate
    // the logo is "".
    return {
      settings: store ?? {},
      storeName: store?.name || "Quorvi",
      storeAddress: store?.address || normalizeRestaurantSettings(store).location.address,
      storeLogo: listReceiptLogoCandidates([store?.customLogo, store?.customLogoAsset])[0] ?? "",
    };
  },
};

export const { refreshRestaurantOperations, showCopyMeanwhile, resolveTableServiceRequest } = createRefreshActions(
  useRestaurantOperations,
  restaurantServices,
);

const tables = createTableService(restaurantServices);

export const { keepUnansweredTickets } = tables;

/**
 * Wraps what is done at a table. The other devices hear of it. On this one the board would go on showing the former
 * bill, so it reads the orders when it opens.
 */
const outdatingBoard =
  <Request extends unknown[], Answer>(change: (...request: Request) => Promise<Answer>) =>
  (...request: Request): Promise<Answer> =>
    change(...request).finally(() => useTablesNews.setState({ isBoardOutdated: true }));

/**
 * These five are wrapped below; the rest of the service passes through the spread, apart from
 * listTables. The wrapper sets its mark in finally, so a change that rejects outdates the board
 * too.
 */
const { sendTicket, relocateTable, correctOrder, markServed, settleCall } = tables.tableService;

export const tableService = {
  ...tables.tableService,
  sendTicket: outdatingBoard(sendTicket),
  relocateTable: outdatingBoard(relocateTable),
  correctOrder: outdatingBoard(correctOrder),
  markServed: outdatingBoard(markServed),
  settleCall: outdatingBoard(settleCall),
  /** Reads the tables. Earlier news of them are dropped, but not those that arrive meanwhile. */
  async listTables() {
    const { haveTablesNews } = useTablesNews.getState();
    // Taken down before the reading starts. If it were cleared afterwards, news that arrived
    // during the reading would be lost.
    useTablesNews.setState({ haveTablesNews: false });
    // The device's copy knows nothing of it.
    let isRead = false;
    try {
      const list = await tables.tableService.listTables();
      // A list marked as a copy doesn't use up the news, so the flag comes back below.
      isRead = !list.copy;
      return list;
    } finally {
      // Puts the flag back after a failure or a copy. If it was true and the request throws,
      // isRead is still false, so true is restored and the error goes on to the caller. If it was
      // false nothing is written, because false could wipe out news that came in meanwhile.
      if (haveTablesNews && !isRead) useTablesNews.setState({ haveTablesNews });
    }
  },
};

const orderActions = createOrderActions(useRestaurantOperations, restaurantServices);

export const { keepUnanswered } = orderActions;

/** Marks a dish as sold out, or as available again. */
export const markDish = createDishMarks({
  ...restaurantServices,
  // The changed dish takes the same way as inventory records received from the cloud, as a list of
  // one.
  showDish: (dish) => void onCloudRecordsReceived("inventory", [dish]),
});

/** Actions for the buttons of the operations board. */
export const operationActions: OperationActions = {
  // The arrow keeps whatever the button passes away from the refresh, which takes options such as
  // append.
  onRefresh: () => void refreshRestaurantOperations(),
  onLoadMore: () => void refreshRestaurantOperations({ append: true }),
  onStatusChange: orderActions.updateRestaurantOrderStatus,
  onLineUpdate: orderActions.updateKitchenLine,
  onTicketUpdate: orderActions.updateKitchenTicket,
  onRemoveMissingLine: orderActions.removeMissingLine,
  // This button can only mark a dish as sold out. Making it available again takes markDish with
  // false.
  onDishSoldOut: (productId) => markDish(productId, true),
  onPrintOrder: createTicketPrinting(useRestaurantOperations, restaurantServices),
  onDeliveryAssign: createCourierAssignment(useRestaurantOperations, restaurantServices),
  onFindClosedOrder: createClosedOrderSearch(useRestaurantOperations, restaurantServices),
  onResolveServiceRequest: resolveTableServiceRequest,
  onActivateEvent: createEventActivation(restaurantServices, refreshRestaurantOperations),
};
