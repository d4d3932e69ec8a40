/*
 * Gives the link sharing of the catalog panel what it needs from the shell: the open store, its
 * products, the clipboard and notices.
 */
import { createLinkSharing } from "../../catalog/panel/shareBuyerLinks";
import { copyTextToClipboard } from "../services/copyText";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getStoreProducts } from "../state/storeProducts";
import { getActiveStore, getActiveStoreId } from "../state/storeViews";

/** Shares links to the open store's catalog, form and products. */
export const linkSharing = createLinkSharing({
  // Read anew at each call, since another store can be opened after this module has loaded.
  getStore: () => getActiveStore(useSession.getState(), useCollections.getState()),
  getProducts: () => getStoreProducts(useCollections.getState(), getActiveStoreId(useSession.getState())),
  copyText: copyTextToClipboard,
  showNotification,
});
