/*
 * Gives each callable name a handler that first opens the restaurant for the caller and then hands
 * the resulting staff to the module that does the work. The entries built with act check
 * capabilities and pass through actOnce. The others call their module directly, the two lists and
 * searches because they look something up, the inbox because it opens the restaurant differently.
 */
import type { OperationCapability } from "../../src/restaurant/staff/operationCapabilities";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { changeRefused } from "../plainDocuments";
import { actOnce } from "../restaurant/actOnce";
import { findClosedOrder } from "../restaurant/closedOrders";
import { assignCourier } from "../restaurant/courierAssignment";
import { updateLine, updateTicket } from "../restaurant/kitchenWork";
import { openRestaurant, requireCapability, type StaffAtWork } from "../restaurant/openRestaurant";
import { listOperations } from "../restaurant/operationsList";
import { correctLine } from "../restaurant/orderCorrections";
import { moveOrder } from "../restaurant/orderStatus";
import { resolveRequest } from "../restaurant/serviceRequests";
import { registerPrint } from "../restaurant/ticketPrints";
import { sendFromInbox } from "../restaurant/waitingOrders";
import { buyerOrderKeeper } from "../rights/profileRights";

/** Shows a restaurant's orders to its staff, and lets them work with the orders. */
export const restaurantOrderFunctions: FunctionGroup = {
  restaurantOperationsList(request, call) {
    const staff = openRestaurant(request, call);
    // One capability of any kind is enough: with accounts false and cashier true the list opens,
    // and with none true it is refused.
    if (!Object.values(staff.capabilities).includes(true)) throw changeRefused();
    return listOperations(staff, request);
  },
  restaurantOrderFindClosed(request, call) {
    const staff = openRestaurant(request, call);
    requireCapability(staff, "accounts");
    return findClosedOrder(staff, request);
  },
  restaurantOrderUpdateStatus: act(moveOrder),
  restaurantOrderUpdateLine: act(updateLine, "update"),
  restaurantOrderUpdateTicket: act(updateTicket, "update"),
  restaurantOrderRegisterPrint: act(registerPrint),
  restaurantStaffCorrectOrder: act(correctLine, "correct", "accounts"),
  restaurantDeliveryAssignCourier: act(assignCourier, "delivery"),
  // Written out because act calls openRestaurant with two arguments, while this call also passes
  // buyerOrderKeeper.
  restaurantOrderSendFromInbox: (request, call) =>
    sendFromInbox(openRestaurant(request, call, [buyerOrderKeeper]), request),
  restaurantServiceRequestResolve(request, call) {
    const staff = openRestaurant(request, call);
    requireCapability(staff, "tablesView", "cashier");
    return resolveRequest(staff, request);
  },
};

/** Wraps something that is done with an order, so that it happens once for each action that a device names. */
function act(change: (staff: StaffAtWork, request: PlainRecord) => PlainRecord, ...anyOf: OperationCapability[]) {
  return (request: PlainRecord, call: FunctionCall): PlainRecord => {
    const staff = openRestaurant(request, call);
    // Entries that name no capability, such as the one for moveOrder, skip this check.
    if (anyOf.length > 0) requireCapability(staff, ...anyOf);
    // The change is handed over as a closure, so actOnce decides whether it runs. Rights are
    // checked before that, so a repeated call must pass them again.
    return actOnce(staff, call, request, () => change(staff, request));
  };
}
