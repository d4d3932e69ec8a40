import { useEffect } from "react";
import { isTabAvailable } from "../settings/tabAccess";
import { setActiveTab, useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";
import { getStartSection } from "./startSection";

/** Returns to where a day begins from a page that is no longer available. */
export function useLeaveUnavailableTab(): void {
  const place = useOpenStore();
  const activeTab = useNavigation((navigation) => navigation.activeTab);
  const isAvailable = isTabAvailable(activeTab, place.flags);
  const startSection = getStartSection(place);
  useEffect(() => {
    if (!isAvailable) setActiveTab(startSection);
  }, [isAvailable, startSection]);
}
