/*
 * Builds the owner's store actions over the app's shared state, which is read anew at each call
 * and not captured here.
 */
import { createStoreActions } from "../../admin/stores/storeActions";
import { republishSavedStore } from "../catalog/republishSavedStore";
import { setConfirmDialog, showNotification } from "../services/notices";
import { mergeRowsIntoState, useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { switchActiveStore } from "./switchStore";

/** What an owner does with the account's stores. */
export const storeActions = createStoreActions({
  getStores: () => useCollections.getState().stores,
  getActiveStoreId: () => getActiveStoreId(useSession.getState()),
  onStoreSaved: (store) => mergeRowsIntoState("stores", [store]),
  // Takes the usual way into a store, which may refuse, or first load that store's profiles.
  onActiveStoreChange: (id) => switchActiveStore({ id }),
  republishCatalog: republishSavedStore,
  showNotification,
  setConfirmDialog,
});
