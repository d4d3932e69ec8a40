import { getOnlineStoreUrl, getStoreCatalogUrl, withOwnLinks } from "../../catalog/buyerLinks";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { isPremiumStoreLive } from "../../store-design/storeLinks";
import { openInNewWindow } from "../../ui/openInNewWindow";
import { showNotification } from "../services/notices";
import { findTabRefusal } from "../settings/tabAccess";
import type { TabId } from "../settings/tabIds";
import { useCollections } from "../state/collections";
import { setActiveTab, useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";
import { type Requests, useRequests } from "../state/requests";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";

/**
 * The one way to a page, from whatever leads there: it opens, with what is asked of it, or the person reads who can open it.
 * False for the latter.
 */
export function openTab(tab: TabId, requests: Partial<Requests> = {}): boolean {
  const refusal = findTabRefusal(tab, useOpenStore.getState().flags);
  if (refusal) {
    showNotification(refusal, "error");
    return false;
  }
  useRequests.setState(requests);
  useNavigation.setState({ hasUserNavigated: true });
  setActiveTab(tab);
  return true;
}

/** A person chooses a page from a menu. */
export function handleAppTabSelect(tab: TabId): void {
  const { sellerMode } = useOpenStore.getState().flags;
  if (sellerMode && tab === "catalog") {
    openPublicCatalog();
    return;
  }
  const wasInAdministration = useNavigation.getState().activeTab === "admin";
  const isOpen = openTab(tab);
  if (!isOpen && sellerMode) setActiveTab("pos");
  else if (isOpen && tab === "admin" && wasInAdministration) returnToAdministration();
}

/** Returns to the administration's list of options. */
const returnToAdministration = () =>
  useNavigation.setState(({ administrationReturns }) => ({ administrationReturns: administrationReturns + 1 }));

/** Shows the store as its buyers see it, beside the application where the browser allows that. */
export function openPublicCatalog(): void {
  const [session, collections] = [useSession.getState(), useCollections.getState()];
  const store = getActiveStore(session, collections);
  if (store?.catalogEnabled !== true) {
    const refusal = useOpenStore.getState().flags.restaurantMode
      ? "El menú digital de este restaurante no está habilitado."
      : "El catalogo publico de esta tienda no esta habilitado.";
    showNotification(refusal, "error");
    return;
  }
  const getUrl = isPremiumStoreLive(store) ? getOnlineStoreUrl : getStoreCatalogUrl;
  openInNewWindow(getUrl(withOwnLinks(store), getAccountDataOwner()));
}
