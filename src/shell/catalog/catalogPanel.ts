/*
 * Gathers the shell's actions, notices and state readers into one object of type `CatalogShell`,
 * so the panel's code can reach them through that interface.
 */
import type { CatalogShell } from "../../catalog/panel/catalogShell";
import { saveStoreSettings } from "../actions/saveStoreSettings";
import { setConfirmDialog, showNotification } from "../services/notices";
import { canReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";
import { publishStoreCatalog, republishCatalogPause, republishStoreCatalog } from "./catalogPublication";

export const catalogShell: CatalogShell = {
  // Both states are read at the call, so the answer follows a switch of store.
  getStore: () => getActiveStore(useSession.getState(), useCollections.getState()),
  canReachCloud: () => canReachCloud(),
  saveStoreSettings,
  publishStoreCatalog,
  republishStoreCatalog,
  republishCatalogPause,
  showNotification,
  setConfirmDialog,
};
