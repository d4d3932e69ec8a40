import { normalizeGuestFlowEntry } from "../../src/restaurant/guest/guestFlow";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { requestReservation } from "../restaurant/guests/publicReservations";
import { listFreeTables, seatAtTable } from "../restaurant/guests/seating";
import { moveGuestsOn, saveGuests } from "../restaurant/guests/staffGuests";
import { listGuests } from "../restaurant/guests/storedGuests";
import { openRestaurant, requireCapability, type StaffAtWork } from "../restaurant/openRestaurant";
import { settingsKeeper } from "../rights/profileRights";

/** Manages who has reserved a table, and who waits for one. */
export const restaurantGuestFlowFunctions: FunctionGroup = {
  restaurantGuestFlowList(request, call) {
    const staff = openDoor(request, call);
    return { ...listGuests(staff), freeTables: listFreeTables(staff) };
  },
  restaurantGuestFlowSave: (request, call) => ({ entry: saveGuests(openDoor(request, call), request) }),
  restaurantGuestFlowUpdateStatus: (request, call) => moveGuestsOn(openDoor(request, call), request),
  restaurantGuestFlowSeat: (request, call) => ({
    entry: normalizeGuestFlowEntry(seatAtTable(openDoor(request, call), request)),
  }),
  restaurantPublicReservationCreate: requestReservation,
};

/** Opens the guest list for people who can see the tables, and for those who set up how guests are received. */
function openDoor(request: PlainRecord, call: FunctionCall): StaffAtWork {
  const staff = openRestaurant(request, call);
  if (!settingsKeeper(staff.profile)) requireCapability(staff, "tablesView");
  return staff;
}
