import { type RefObject, useEffect } from "react";
import { useQuorviLanguage } from "../../../core/preferences/QuorviLanguageProvider";
import { useBackLayer } from "../../../ui/backLayer/useBackLayer";
import { setIsMobileMenuOpen, useNavigation } from "../../state/navigation";
import { attachDrawerSwipe } from "./drawerSwipe";

/** Closes the side menu by "back" and by a swipe, where it lies over the page. */
export function useMenuDrawer(panel: RefObject<HTMLElement | null>, backdrop: RefObject<HTMLElement | null>): void {
  const { translate } = useQuorviLanguage();
  const isOpen = useNavigation(({ isMobileMenuOpen }) => isMobileMenuOpen);
  const close = () => setIsMobileMenuOpen(false);
  useBackLayer({ id: "app:mobile-menu", label: translate("Menú lateral", "Side menu"), priority: 620, isOpen, close });
  useEffect(() => {
    if (!isOpen || !panel.current) return;
    return attachDrawerSwipe(panel.current, backdrop.current, () => setIsMobileMenuOpen(false));
  }, [isOpen, panel, backdrop]);
  // The menu must not lie over what opens next, when the store is closed or locked from here.
  useEffect(() => () => setIsMobileMenuOpen(false), []);
}
