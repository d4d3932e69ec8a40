/*
 * Feeds the catalog panel from the shell: the store's products, the state of its publication, its
 * public links and the actions the person may use. Values come from the state hooks and go down as
 * props, while module-level functions take changes back to the store or lead to another tab.
 * Poster settings are saved through one saver shared by every visit to the tab.
 */
import { useShallow } from "zustand/react/shallow";
import { getStoreCatalogUrl, getStoreFormUrl, withOwnLinks } from "../../../catalog/buyerLinks";
import { CatalogPanel } from "../../../catalog/panel/CatalogPanel";
import { createPosterSettingsSaver } from "../../../catalog/qrPoster/savePosterSettings";
import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import { updateStoreInState } from "../../actions/record";
import { openTab } from "../../actions/selectTab";
import { getUnmeasuredOpener } from "../../actions/unmeasuredProducts";
import { catalogShell } from "../../catalog/catalogPanel";
import { linkSharing } from "../../catalog/linkSharing";
import { useShownList } from "../../loading/wholeLists";
import { copyTextToClipboard } from "../../services/copyText";
import { adminSettingsRequest, requestScreen } from "../../settings/screenRequests";
import { useCatalogState } from "../../state/catalog";
import { useCollections } from "../../state/collections";
import { useOpenStore } from "../../state/openStore";
import { useSession } from "../../state/session";
import { getStoreProducts } from "../../state/storeProducts";
import { getActiveStoreId } from "../../state/storeViews";

export default function CatalogTab() {
  const { store, profile, flags } = useOpenStore();
  // The selector builds a new object at each call. The shallow comparison keeps the earlier one
  // while the three values are equal, so other changes to the catalog state don't draw the tab
  // again.
  const publication = useCatalogState(
    useShallow(({ isPublishing, progress, isOutdated }) => ({ isPublishing, progress, isOutdated })),
  );
  const inventory = useCollections((collections) => getStoreProducts(collections, store?.id ?? ""));
  const isOnline = useSession((session) => session.isOnline);
  const productsOnDevice = useShownList("inventory", store?.id ?? "");
  if (!store) return null;
  // A plain call and not a hook: the owner is read afresh at each render, and both links below are
  // built from the same value.
  const ownerUid = getAccountDataOwner();
  // The key makes React build a new panel for another store, so nothing typed or opened for the
  // first one carries over. Administration and settings have no handler for somebody who may not
  // edit store settings.
  return (
    <CatalogPanel
      key={store.id}
      {...linkSharing}
      store={store}
      ownerUid={ownerUid}
      profileId={profile?.id ?? ""}
      restaurantMode={flags.restaurantMode}
      canManageCatalog={flags.canManageCatalog}
      catalogUrl={getStoreCatalogUrl(withOwnLinks(store), ownerUid)}
      formUrl={getStoreFormUrl(withOwnLinks(store), ownerUid)}
      publication={{ ...publication, isOnline }}
      inventory={inventory}
      productsOnDevice={productsOnDevice}
      shell={catalogShell}
      onOpenAdministration={flags.canEditStoreSettings ? openAdministration : undefined}
      onOpenUnmeasured={getUnmeasuredOpener(flags)}
      onOpenSettings={flags.canEditStoreSettings ? openCatalogSettings : undefined}
      persistQrSettings={persistCatalogQrSettings}
      copyText={copyTextToClipboard}
    />
  );
}

/**
 * The saver is created once, when the module loads, so it gets a function for the active store.
 * That reads the session at the time of the call and not the store that was open at the start.
 */
const persistCatalogQrSettings = createPosterSettingsSaver({
  getActiveStoreId: () => getActiveStoreId(useSession.getState()),
  onStoreChanged: (storeId, patch) => updateStoreInState(storeId, (store) => ({ ...store, ...patch })),
});

const openAdministration = () => openTab("admin");

/**
 * The section is requested after the administration tab has opened. If openTab refuses, no request
 * is left waiting for a later visit.
 */
function openCatalogSettings(section = "catalogo"): void {
  if (openTab("admin")) requestScreen(adminSettingsRequest, section);
}
