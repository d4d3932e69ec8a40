import { useEffect } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { setDocumentTitle } from "../../core/runtime/documentTitle";
import { isChatIsolated } from "../../core/settings/edition";
import { useBackLayerContext } from "../../ui/backLayer/BackLayerProvider";
import { findEditable } from "../../ui/controls/findEditable";
import { isDialogOpen } from "../../ui/modal/openDialogs";
import { useCollections } from "../state/collections";
import { setIsMobileMenuOpen, useNavigation } from "../state/navigation";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { isNoticeWaiting, setNotification, useNotices } from "./notices";

/** Names the window after what it is used for. Which application it installs as, the page itself has said already. */
export function useWindowTitle(): void {
  const { translate } = useQuorviLanguage();
  const storeId = useSession(getActiveStoreId);
  const isRestaurant = useCollections(({ stores }) => isRestaurantModeEnabled(stores.find(({ id }) => id === storeId)));
  const title = chooseWindowTitle(isChatIsolated(), isRestaurant, translate);
  useEffect(() => setDocumentTitle(title), [title]);
}

function chooseWindowTitle(
  isChat: boolean,
  isRestaurant: boolean,
  translate: (spanishText: string, englishText: string) => string,
): string {
  if (isChat) return "Quorvi Chat";
  if (isRestaurant) {
    return translate(
      "Quorvi Restaurantes | Mesas, cocina, caja y domicilios",
      "Quorvi Restaurants | Tables, kitchen, cash register, and delivery",
    );
  }
  return translate(
    "Quorvi Business Manager | POS, inventario y administración de negocios",
    "Quorvi Business Manager | POS, inventory, and business management",
  );
}

/**
 * Each press of Escape closes one thing, the innermost. Dialogs hear the key themselves, the newest first; here is what
 * isn't a dialog:
 *
 *   a question ──> the banner ──> other dialogs ──> the side menu ──> what covers the page ──> a page with an arrow back
 */
export function useEscapeKey(): void {
  const isSignedIn = useSession(({ authUser }) => authUser !== null);
  const layers = useBackLayerContext();
  useEffect(() => {
    if (!isSignedIn) return;
    const stepBack = (event: KeyboardEvent) => {
      if (event.key !== "Escape" || event.defaultPrevented || isDialogOpen() || isClearingSearch(event.target)) return;
      const isStepping = closeSideMenu() || layers?.closeTopLayer({ source: "escape" }) || pressPageArrow();
      if (isStepping) event.preventDefault();
    };
    // Ahead of the dialogs.
    window.addEventListener("keydown", closeBanner, { capture: true });
    window.addEventListener("keydown", stepBack);
    return () => {
      window.removeEventListener("keydown", closeBanner, { capture: true });
      window.removeEventListener("keydown", stepBack);
    };
  }, [isSignedIn, layers]);
}

function closeBanner(event: KeyboardEvent): void {
  const { notification, confirmDialog } = useNotices.getState();
  if (event.key !== "Escape" || !notification || confirmDialog || isNoticeWaiting(notification.type)) return;
  if (isClearingAmount(event.target)) return;
  event.preventDefault();
  setNotification(null);
}

/** Whether Escape clears an amount that was just typed at the counter. The banner stays then, and goes by itself. */
const isClearingAmount = (target: EventTarget | null) =>
  document.querySelector("[data-quorvi-escape-clears='true']") !== null && !isDialogOpen() && !findEditable(target);

/** The browser does that by itself. */
const isClearingSearch = (target: EventTarget | null) =>
  target instanceof HTMLInputElement && target.type === "search" && target.value !== "";

function closeSideMenu(): boolean {
  const { isMobileMenuOpen } = useNavigation.getState();
  setIsMobileMenuOpen(false);
  return isMobileMenuOpen;
}

function pressPageArrow(): boolean {
  const arrow = document.querySelector<HTMLElement>("[data-quorvi-page-back]");
  arrow?.click();
  return arrow !== null;
}
