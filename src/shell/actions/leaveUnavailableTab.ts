import { useEffect } from "react";
import type { AccessFlags } from "../settings/accessFlags";
import type { TabId } from "../settings/tabIds";
import { setActiveTab, useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";
import { getStartSection } from "./startSection";

/** Pages come and go with the store, its settings and the profile. Those not named here are always there. */
export function isTabAvailable(tab: TabId, flags: AccessFlags): boolean {
  if (flags.sellerMode) return ["pos", "internalChat", "support"].includes(tab);
  const { restaurantMode, isMatrixAdmin, canViewOrders, inventoryEnabled } = flags;
  const isAvailable: Partial<Record<TabId, boolean>> = {
    restaurantHome: restaurantMode,
    orders: restaurantMode || canViewOrders,
    customOrders: canViewOrders && flags.customOrdersEnabled,
    inventory: inventoryEnabled,
    trends: isMatrixAdmin && inventoryEnabled,
    suppliers: flags.suppliersAvailable,
    imports: flags.importsAvailable,
    finances: flags.canViewResults,
    fiados: flags.fiadosEnabled && isMatrixAdmin,
    admin: flags.canOpenAdministration,
    developer: isMatrixAdmin,
  };
  return isAvailable[tab] ?? true;
}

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
