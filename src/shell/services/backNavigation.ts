import { useEffect } from "react";
import { isChatIsolated } from "../../core/settings/edition";
import type { BackNavigationShell, BackPressDetail } from "../../ui/backLayer/backNavigationController";
import { useBackNavigation } from "../../ui/backLayer/useBackNavigation";
import { findTrustedProfile, openProfile } from "../actions/openProfile";
import { mayOpenTab } from "../settings/tabAccess";
import { useInvite } from "../state/invite";
import { setActiveTab, setIsMobileMenuOpen, useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";
import { useSession } from "../state/session";
import { setConfirmDialog, useNotices } from "./notices";

/**
 * "Back" from the moment somebody is signed in, also on the screens before the open store: a press too many must not
 * throw away what was typed there. A device that still waits to be let in has nothing to lose.
 */
export function useShellBackNavigation(): void {
  const activeTab = useNavigation((navigation) => navigation.activeTab);
  const isSignedIn = useSession(({ authUser }) => authUser !== null);
  const isLetIn = useInvite(({ inviteId, session }) => inviteId === "" || session !== null);
  useBackNavigation(shell, { activeTab, enabled: isSignedIn && isLetIn });
  useBackToProfile();
}

const shell: BackNavigationShell = {
  getActiveTab: () => useNavigation.getState().activeTab,
  setActiveTab,
  mayOpenTab: (tab) => mayOpenTab(tab, useOpenStore.getState().flags),
  getConfirmDialog: () => useNotices.getState().confirmDialog,
  setConfirmDialog,
  isMobileMenuOpen: () => useNavigation.getState().isMobileMenuOpen,
  setIsMobileMenuOpen,
  isChatIsolated: isChatIsolated(),
};

/** While a profile is chosen, "back" returns to the one that was open. In a locked store it does nothing. */
function useBackToProfile(): void {
  const isChoosing = useSession(({ profileLockActive }) => profileLockActive);
  useEffect(() => {
    if (!isChoosing) return;
    const takePress = ({ detail }: CustomEvent<BackPressDetail>) => {
      const taken = { handledBy: "profile-selector", layer: "profileSelector", decision: "closeLayer" };
      Object.assign(detail, { handled: true, ...taken });
      const trusted = findTrustedProfile();
      if (trusted) openProfile(trusted);
    };
    window.addEventListener("velmork:back", takePress as EventListener);
    return () => window.removeEventListener("velmork:back", takePress as EventListener);
  }, [isChoosing]);
}
