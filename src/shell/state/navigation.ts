import { create } from "zustand";
import { readHistoryState } from "../../ui/backLayer/historyState";
import type { TabId } from "../settings/tabIds";

/** Which page is open. */
interface Navigation {
  activeTab: TabId;
  /** The side menu, which narrow screens show only when asked. */
  isMobileMenuOpen: boolean;
  /** True while somebody reads a conversation. A narrow screen has room for nothing else then. */
  isConversationOpen: boolean;
  /** The person has chosen a page, here or before the start: the one from last time need not come back any more. */
  hasUserNavigated: boolean;
  /** Rises when administration is chosen while it is open, which asks it to return to its list of options. */
  administrationReturns: number;
  /** Rises when a page asks for the editor of the bottom bar. */
  bottomBarEdits: number;
}

export const useNavigation = create<Navigation>(() => ({
  activeTab: "pos",
  isMobileMenuOpen: false,
  isConversationOpen: false,
  hasUserNavigated: isPageAskedFor(),
  administrationReturns: 0,
  bottomBarEdits: 0,
}));

/**
 * Whether somebody asked for this page, by a notification or the chat's own icon. An address that the application
 * itself wrote only says what was open.
 */
export function isPageAskedFor(): boolean {
  const query = new URLSearchParams(location.search);
  return query.has("source") || (query.has("open") && !("quorviInternalStack" in readHistoryState(history.state)));
}

/** Opens a page without asking whether the profile may see it: for what the application itself decides. */
export const setActiveTab = (activeTab: TabId) => useNavigation.setState({ activeTab, isMobileMenuOpen: false });

export const setIsMobileMenuOpen = (isMobileMenuOpen: boolean) => useNavigation.setState({ isMobileMenuOpen });

export const setConversationOpen = (isConversationOpen: boolean) => useNavigation.setState({ isConversationOpen });

export const requestBottomBarEditor = () =>
  useNavigation.setState(({ bottomBarEdits }) => ({ bottomBarEdits: bottomBarEdits + 1 }));
