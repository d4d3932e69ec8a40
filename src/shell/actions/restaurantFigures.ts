import { createShiftActions } from "../../restaurant/account/shiftActions";
import { createSummaryActions } from "../../restaurant/reports/summaryActions";
import { useRestaurantFigures } from "../state/restaurant";
import { restaurantServices } from "./restaurantOperations";

/** What the till does with the restaurant's drawer. */
export const shiftActions = createShiftActions(useRestaurantFigures, restaurantServices);

export const { refreshAnalytics, refreshSites } = createSummaryActions(useRestaurantFigures, restaurantServices);

/** After money has moved: whoever never looked at the drawer isn't shown it. */
export function refreshKnownShift(): void {
  if (useRestaurantFigures.getState().shift !== undefined) void shiftActions.onRefresh({ notify: false });
}
