import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import {
  activateCateringEvent,
  listCateringEvents,
  moveCateringEvent,
  saveCateringEvent,
} from "../restaurant/cateringEvents";
import { openRestaurant, requireCapability, type StaffAtWork } from "../restaurant/openRestaurant";
import { settingsKeeper } from "../rights/profileRights";

/** Manages what a restaurant cooks for events. */
export const restaurantCateringFunctions: FunctionGroup = {
  restaurantCateringList: (request, call) => ({
    events: listCateringEvents(openEvents(request, call)).map((event) => ({ ...event })),
  }),
  restaurantCateringSave: (request, call) => ({ event: saveCateringEvent(openEvents(request, call), request) }),
  restaurantCateringUpdateStatus: (request, call) => ({
    event: moveCateringEvent(openEvents(request, call), request),
  }),
  restaurantCateringActivate(request, call) {
    const event = activateCateringEvent(openEvents(request, call), request);
    return { event, orderNumber: event.orderNumber };
  },
};

/**
 * Opens the events for people who set the restaurant up, since events are among its settings, and for those who keep
 * its accounts.
 */
function openEvents(request: PlainRecord, call: FunctionCall): StaffAtWork {
  const staff = openRestaurant(request, call);
  if (!settingsKeeper(staff.profile)) requireCapability(staff, "accounts");
  return staff;
}
