import { useEffect } from "react";
import { setActiveTab } from "../state/navigation";
import { useOpenStore } from "../state/openStore";

/** Goes to the page that a day begins with. */
export function leaveAdministration(): void {
  const { restaurantMode, sellerMode } = useOpenStore.getState().flags;
  setActiveTab(restaurantMode && !sellerMode ? "restaurantHome" : "pos");
}

/** Lets other parts of the page close the administration by an event. */
export function useExitAdministrationEvent(): void {
  useEffect(() => {
    window.addEventListener("quorvi:exit-administration", leaveAdministration);
    return () => window.removeEventListener("quorvi:exit-administration", leaveAdministration);
  }, []);
}
