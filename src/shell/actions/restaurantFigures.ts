import { createShiftActions } from "../../restaurant/account/shiftActions";
import { createSummaryActions } from "../../restaurant/reports/summaryActions";
import { isOperationAllowed } from "../../restaurant/staff/operationCapabilities";
import { useRestaurantFigures, useRestaurantOperations } from "../state/restaurant";
import { refreshRestaurantOperations, restaurantServices } from "./restaurantOperations";

/** Actions for the restaurant's drawer. */
export const shiftActions = createShiftActions(useRestaurantFigures, restaurantServices);

export const { refreshAnalytics, refreshSites } = createSummaryActions(useRestaurantFigures, restaurantServices);

/** Reads the figures that the first page shows of the service. */
export async function refreshService(): Promise<void> {
  await refreshRestaurantOperations();
  const { areCapabilitiesKnown, operations } = useRestaurantOperations.getState();
  if (areCapabilitiesKnown && isOperationAllowed(operations.capabilities, "shifts")) {
    await shiftActions.onRefresh({ notify: false });
  }
}

/** Reads the shift again after money has moved, if somebody has looked at it before. */
export function refreshKnownShift(): void {
  if (useRestaurantFigures.getState().shift !== undefined) void shiftActions.onRefresh({ notify: false });
}
