import { useEffect } from "react";
import { isChatIsolated } from "../../core/settings/edition";
import { isTabAvailable } from "../settings/tabAccess";
import { setActiveTab, useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";
import { getStartSection } from "./startSection";

/**
 * Returns to where a day begins from a page that is no longer available. Where Quorvi Chat is an application of its own, support's
 * chat is left.
 */
export function useLeaveUnavailableTab(): void {
  const place = useOpenStore();
  const activeTab = useNavigation((navigation) => navigation.activeTab);
  const isAvailable = isTabAvailable(activeTab, place.flags);
  const startSection = isChatIsolated() ? "support" : getStartSection(place);
  useEffect(() => {
    if (!isAvailable) setActiveTab(startSection);
  }, [isAvailable, startSection]);
}
