import { useEffect } from "react";
import { useCollections } from "../state/collections";
import { getCurrentAccess } from "../state/currentAccess";
import { setActiveTab } from "../state/navigation";
import { useSession } from "../state/session";

/** Goes to the page that a day begins with. */
export function leaveAdministration(): void {
  const { restaurantMode, sellerMode } = getCurrentAccess(useSession.getState(), useCollections.getState());
  setActiveTab(restaurantMode && !sellerMode ? "restaurantHome" : "pos");
}

/** For whoever asks it of the page from outside the administration. */
export function useExitAdministrationEvent(): void {
  useEffect(() => {
    window.addEventListener("quorvi:exit-administration", leaveAdministration);
    return () => window.removeEventListener("quorvi:exit-administration", leaveAdministration);
  }, []);
}
