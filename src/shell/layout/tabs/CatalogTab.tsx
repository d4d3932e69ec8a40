import { getStoreCatalogUrl, getStoreFormUrl } from "../../../catalog/panel/buyerLinks";
import { CatalogPanel } from "../../../catalog/panel/CatalogPanel";
import { createLinkSharing } from "../../../catalog/panel/shareBuyerLinks";
import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import { isTabAvailable } from "../../actions/leaveUnavailableTab";
import { handleAppTabSelect } from "../../actions/selectTab";
import { copyTextToClipboard } from "../../services/copyText";
import { showNotification } from "../../services/notices";
import { adminSettingsRequest, requestScreen } from "../../settings/screenRequests";
import { useCatalogState } from "../../state/catalog";
import { useOpenStore } from "../../state/openStore";
import { useSession } from "../../state/session";

export default function CatalogTab() {
  const { store, flags } = useOpenStore();
  const { isPublishing, progress } = useCatalogState();
  const isOnline = useSession((session) => session.isOnline);
  if (!store) return null;
  const ownerUid = getAccountDataOwner();
  const hasAdministration = isTabAvailable("admin", flags);
  return (
    <CatalogPanel
      key={store.id}
      {...createLinkSharing(ownerUid, showNotification)}
      store={store}
      restaurantMode={flags.restaurantMode}
      canManageCatalog={flags.canManageCatalog}
      catalogUrl={getStoreCatalogUrl(store, ownerUid)}
      formUrl={getStoreFormUrl(store, ownerUid)}
      publication={{ isPublishing, progress, isOnline, isOutdated: false }}
      onOpenAdministration={hasAdministration ? openAdministration : undefined}
      onOpenSettings={hasAdministration ? openCatalogSettings : undefined}
      copyText={copyTextToClipboard}
    />
  );
}

const openAdministration = () => handleAppTabSelect("admin");

function openCatalogSettings(): void {
  requestScreen(adminSettingsRequest, "catalogo");
  openAdministration();
}
