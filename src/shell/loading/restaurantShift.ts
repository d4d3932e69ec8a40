import { useEffect } from "react";
import { shiftActions } from "../actions/restaurantFigures";
import { useCanReachCloud } from "../state/cloudSession";
import { useRestaurantFigures } from "../state/restaurant";

/** The restaurant's shift. It is read where nobody has looked at it yet: an open one would look as if there were none. */
export function useRestaurantShift({ isNeeded = true } = {}) {
  const shift = useRestaurantFigures((figures) => figures.shift);
  const canReachCloud = useCanReachCloud();
  const isMissing = isNeeded && canReachCloud && shift === undefined;
  useEffect(() => {
    if (isMissing) void shiftActions.onRefresh({ notify: false });
  }, [isMissing]);
  return shift;
}
