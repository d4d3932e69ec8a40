/*
 * Routes each callable function name to the restaurant code that answers it. Most guest calls are
 * wrapped in `atTable`, while `openVisit` is registered bare. Staff and settings calls first open
 * the restaurant from the request and pass the result on; those for the settings do so through
 * `openSettings`, which also demands the settings right.
 */
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import {
  atTable,
  finalizeChoice,
  joinRound,
  leaveRound,
  openVisit,
  refreshRound,
  requestService,
  sendRound,
  withdrawChoice,
} from "../restaurant/guestTable";
import { openRestaurant, type StaffAtWork } from "../restaurant/openRestaurant";
import { listStaffTables } from "../restaurant/staffTables";
import {
  listAdministeredTables,
  replaceTableAccess,
  saveTable,
  saveTableLayout,
} from "../restaurant/tableAdministration";
import { relocateTable, transferTable } from "../restaurant/tableMoves";
import { sendTableOrder } from "../restaurant/tableOrders";
import { settingsKeeper } from "../rights/profileRights";

/** Manages a restaurant's tables: for the guests who order there, for the staff who serve them, and in the settings. */
export const restaurantTableFunctions: FunctionGroup = {
  restaurantTableExchangeAccess: openVisit,
  restaurantTableJoinSession: atTable(joinRound),
  restaurantTableFinalizeSelection: atTable(finalizeChoice),
  restaurantTableRefreshSession: atTable(refreshRound),
  restaurantTableWithdrawSelection: atTable(withdrawChoice),
  restaurantTableLeaveSession: atTable(leaveRound),
  restaurantTableCreateOrder: atTable(sendRound),
  restaurantTableCreateServiceRequest: atTable(requestService),
  restaurantStaffListTables: (request, call) => listStaffTables(openRestaurant(request, call)),
  restaurantStaffCreateOrder: (request, call) => sendTableOrder(openRestaurant(request, call), call, request),
  restaurantStaffTransferTable: (request, call) => transferTable(openRestaurant(request, call), request),
  restaurantStaffRelocateTable: (request, call) => relocateTable(openRestaurant(request, call), request),
  restaurantAdminListTables: (request, call) => ({
    tables: listAdministeredTables(openSettings(request, call), call).map((table) => ({ ...table })),
  }),
  restaurantAdminSaveTable(request, call) {
    // The restaurant is opened before the action id is read, so a repeated request has to pass the
    // rights check too. With an id, the save goes through `call.once` under a key such as `s1/a7`,
    // which keeps equal ids of two stores apart. Without one, each call saves anew.
    const restaurant = openSettings(request, call);
    const save = () => ({ ...saveTable(restaurant, call, request) });
    const actionId = readText(request, "actionId");
    if (!actionId) return save();
    const { ownerUid, storeId } = restaurant.place;
    return call.once(ownerUid, `${storeId}/${actionId}`, save);
  },
  restaurantAdminSaveTableLayout: (request, call) => saveTableLayout(openSettings(request, call), request),
  restaurantAdminRotateTableAccess: (request, call) =>
    replaceTableAccess(openSettings(request, call), call, readText(request, "tableId")),
};

/**
 * The table above names this constant before it has a value. That works because the handlers run
 * after the module has loaded; calling it while the table is built would throw.
 */
const openSettings = (request: PlainRecord, call: FunctionCall): StaffAtWork =>
  openRestaurant(request, call, [settingsKeeper]);
