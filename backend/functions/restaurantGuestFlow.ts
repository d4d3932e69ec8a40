import { normalizeGuestFlowEntry } from "../../src/restaurant/guest/guestFlow";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { settingsKeeper } from "../profileRights";
import { requestReservation } from "../restaurant/guests/publicReservations";
import { listFreeTables, seatAtTable } from "../restaurant/guests/seating";
import { moveGuestsOn, saveGuests } from "../restaurant/guests/staffGuests";
import { listGuests } from "../restaurant/guests/storedGuests";
import { openRestaurant, requireCapability, type StaffAtWork } from "../restaurant/openRestaurant";

/** Who has reserved a table, and who waits for one. */
export const restaurantGuestFlowFunctions: FunctionGroup = {
  restaurantGuestFlowList(request, call) {
    const staff = openDoor(request, call);
    return { ...listGuests(staff), freeTables: listFreeTables(staff) };
  },
  restaurantGuestFlowSave: (request, call) => ({ entry: saveGuests(openDoor(request, call), request) }),
  restaurantGuestFlowUpdateStatus: (request, call) => ({ entry: moveGuestsOn(openDoor(request, call), request) }),
  restaurantGuestFlowSeat: (request, call) => ({
    entry: normalizeGuestFlowEntry(seatAtTable(openDoor(request, call), request)),
  }),
  restaurantPublicReservationCreate: requestReservation,
};

/** Whoever sees the room receives its guests, and so does whoever sets up how that is done. */
function openDoor(request: PlainRecord, call: FunctionCall): StaffAtWork {
  const staff = openRestaurant(request, call);
  if (!settingsKeeper(staff.profile)) requireCapability(staff, "tablesView");
  return staff;
}
