import { getOnlineStoreUrl, getStoreCatalogUrl } from "../../catalog/buyerLinks";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { isPremiumStoreLive } from "../../store-design/storeLinks";
import { openInNewWindow } from "../../ui/openInNewWindow";
import { showNotification } from "../services/notices";
import type { AccessFlags } from "../settings/accessFlags";
import type { TabId } from "../settings/tabIds";
import { useCollections } from "../state/collections";
import { getCurrentAccess } from "../state/currentAccess";
import { setActiveTab, useNavigation } from "../state/navigation";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";

/** A person chooses a page, from wherever it is offered. */
export function handleAppTabSelect(tab: TabId): void {
  const [session, collections] = [useSession.getState(), useCollections.getState()];
  const flags = getCurrentAccess(session, collections);
  if (flags.sellerMode && tab === "catalog") {
    openPublicCatalog();
    return;
  }
  const refusal = findRefusal(tab, flags);
  if (refusal) {
    showNotification(refusal, "error");
    if (flags.sellerMode) setActiveTab("pos");
    return;
  }
  useNavigation.setState(({ activeTab, administrationReturns }) => ({
    hasUserNavigated: true,
    administrationReturns: administrationReturns + (tab === "admin" && activeTab === "admin" ? 1 : 0),
  }));
  setActiveTab(tab);
}

function findRefusal(tab: TabId, flags: AccessFlags): string | undefined {
  if (flags.sellerMode && tab !== "pos") {
    return flags.restaurantMode
      ? "El perfil Mesero solo puede usar Tomar pedido y Menú digital."
      : "El perfil Vendedor solo puede usar Carrito y Catalogo.";
  }
  if (tab === "imports" && !flags.importsAvailable) {
    return "Activa Importaciones desde Administracion > Modulos para usar este modulo.";
  }
  if (tab === "customOrders" && !flags.customOrdersEnabled) {
    return "Activa Pedidos por encargo desde Administracion > Modulos para usar este modulo.";
  }
  if (tab === "suppliers" && !flags.suppliersAvailable) {
    return "Activa Proveedores desde las opciones de tu tipo de negocio.";
  }
  return undefined;
}

/** Shows the store as its buyers see it, beside the application where the browser allows that. */
export function openPublicCatalog(): void {
  const [session, collections] = [useSession.getState(), useCollections.getState()];
  const store = getActiveStore(session, collections);
  const hasOnlineStore = store !== null && isPremiumStoreLive(store);
  if (!store || !(store.catalogEnabled || hasOnlineStore)) {
    const refusal = getCurrentAccess(session, collections).restaurantMode
      ? "El menú digital de este restaurante no está habilitado."
      : "El catalogo publico de esta tienda no esta habilitado.";
    showNotification(refusal, "error");
    return;
  }
  openInNewWindow(
    hasOnlineStore ? getOnlineStoreUrl(store, getAccountDataOwner()) : getStoreCatalogUrl(store, getAccountDataOwner()),
  );
}
