import { create } from "zustand";
import type { TabId } from "../settings/tabIds";

/** Which page is open. */
interface Navigation {
  activeTab: TabId;
  /** The side menu, which narrow screens show only when asked. */
  isMobileMenuOpen: boolean;
}

export const useNavigation = create<Navigation>(() => ({ activeTab: "pos", isMobileMenuOpen: false }));

/** Opens a page without asking whether the profile may see it: for what the application itself decides. */
export const setActiveTab = (activeTab: TabId) => useNavigation.setState({ activeTab, isMobileMenuOpen: false });
