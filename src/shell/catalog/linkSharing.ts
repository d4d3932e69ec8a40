import { createLinkSharing } from "../../catalog/panel/shareBuyerLinks";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getStoreRecords } from "../state/storeRecords";
import { getActiveStore, getActiveStoreId } from "../state/storeViews";

/** Of the open store's catalog, form and products. */
export const linkSharing = createLinkSharing({
  getStore: () => getActiveStore(useSession.getState(), useCollections.getState()),
  getProducts: () => getStoreRecords(useCollections.getState().inventory, getActiveStoreId(useSession.getState())),
  showNotification,
});
