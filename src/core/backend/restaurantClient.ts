/*
 * Builds a client with one method for each listed cloud function, and notes the id of each request
 * before sending it. That note lets isOwnRequest recognise news that this page caused itself. The
 * list of names is the single source: the function type, the name table and the client's methods
 * all follow from it, so a new function needs only a new entry there.
 */
import { type CallableClientSettings, type CallableMethod, createMethods } from "./callableClient";
import { createDiscreetCaller } from "./discreetCaller";
import { noteOwnRequest } from "./ownRequests";

/** The cloud's functions for restaurants. The client has a method of the same name for each. */
const RESTAURANT_FUNCTIONS = [
  "restaurantTableFinalizeSelection",
  "restaurantTableExchangeAccess",
  "restaurantTableJoinSession",
  "restaurantTableLeaveSession",
  "restaurantTableWithdrawSelection",
  "restaurantTableCreateOrder",
  "restaurantTableRefreshSession",
  "restaurantTableCreateServiceRequest",
  "restaurantServiceRequestResolve",
  "restaurantStaffOpenTable",
  "restaurantStaffCorrectOrder",
  "restaurantStaffRelocateTable",
  "restaurantStaffTransferTable",
  "restaurantDeliveryQuote",
  "restaurantDeliveryGeocode",
  "restaurantDeliveryAssignCourier",
  "restaurantGastronomyRecordWaste",
  "restaurantGastronomySaveProduct",
  "restaurantGastronomySetSoldOut",
  "restaurantPublicMenuAvailability",
  "restaurantOrderSubscribeNotifications",
  "restaurantOrderRegisterPrint",
  "restaurantOrderUnsubscribeNotifications",
  "restaurantAdminListTables",
  "restaurantAdminSaveTable",
  "restaurantAdminRotateTableAccess",
  "restaurantAdminSaveTableLayout",
  "restaurantGuestFlowList",
  "restaurantGuestFlowSave",
  "restaurantGuestFlowSeat",
  "restaurantGuestFlowUpdateStatus",
  "restaurantCustomerProfileGet",
  "restaurantCustomerProfileSave",
  "restaurantLoyaltyCancelRedemption",
  "restaurantLoyaltyGetAccount",
  "restaurantLoyaltyLinkCheck",
  "restaurantLoyaltyRedeem",
  "restaurantPublicReservationCreate",
  "restaurantGeoRuntimeCapabilities",
  "restaurantRuntimeCapabilities",
  "restaurantOperationsList",
  "restaurantOrderFindClosed",
  "restaurantOrderSendFromInbox",
  "restaurantOrderUpdateStatus",
  "restaurantOrderUpdateLine",
  "restaurantOrderUpdateTicket",
  "restaurantStaffListTables",
  "restaurantStaffCreateOrder",
  "restaurantAccountConfigure",
  "restaurantAccountRecordPayment",
  "restaurantAccountReversePayment",
  "restaurantAccountWaiveRest",
  "restaurantAccountCancelWaiver",
  "restaurantAnalyticsSummary",
  "restaurantShiftGetCurrent",
  "restaurantShiftOpen",
  "restaurantShiftClose",
  "restaurantShiftRecordCashMovement",
  "restaurantAggregatorReadiness",
  "restaurantAccountingExport",
  "restaurantCateringList",
  "restaurantCateringSave",
  "restaurantCateringUpdateStatus",
  "restaurantCateringActivate",
  "restaurantMultiSiteSummary",
] as const;

/**
 * The union of the literal names in the list, which works because the list is declared "as const";
 * without that it would widen to string, and misspelt names would pass.
 */
export type RestaurantFunction = (typeof RESTAURANT_FUNCTIONS)[number];

/**
 * Maps each name to itself, since here the method and the cloud function are called the same. The
 * cast is needed because Object.fromEntries forgets which keys it was given.
 */
const callableNames = Object.fromEntries(RESTAURANT_FUNCTIONS.map((name) => [name, name])) as Record<
  RestaurantFunction,
  string
>;

type RestaurantClient = Record<RestaurantFunction, CallableMethod>;

export function createRestaurantClient(settings: CallableClientSettings): RestaurantClient {
  // Created once for each client, so all its methods go through the same caller.
  const call = createDiscreetCaller(settings);
  return createMethods(callableNames, (name, request) => {
    // This has to come before the call: news of the change may reach this page before the answer
    // does, and would then pass for somebody else's. The id is taken from actionId, idempotencyKey
    // or requestId. It stays noted if the call fails, and a request without an id is noted under
    // the empty string, which isOwnRequest never matches.
    noteOwnRequest(request);
    return call(name, request);
  });
}
