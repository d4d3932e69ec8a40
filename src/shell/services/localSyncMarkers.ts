import { nameUnpublishedChange } from "../../local-first/sync/moduleMarkers";
import { createTouchLocalSyncMarkers } from "../../local-first/sync/touchLocalSyncMarkers";
import { awaitOwnTelling, keepMarkers } from "../loading/remoteChanges";
import { countInventoryChange } from "../state/catalog";
import { mayPublishCatalog } from "../state/catalogRight";
import { isCloudSessionReady } from "../state/cloudSession";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

const getOpenStoreId = () => getActiveStoreId(useSession.getState());
const tellOthers = createTouchLocalSyncMarkers({ getActiveStoreId: getOpenStoreId, isCloudSessionReady, keepMarkers });

/** Tells the store's other devices which parts of it to read again. Its buyers hear of products through its catalog. */
export const touchLocalSyncMarkers: typeof tellOthers = async (modules, options) => {
  const storeId = options?.storeId?.trim() || getOpenStoreId();
  // Buyers see what this device changes once another one publishes it.
  const unpublished = { ...options, reason: nameUnpublishedChange(options?.reason ?? "") };
  const telling = tellOthers(modules, mayPublishCatalog() ? options : unpublished);
  awaitOwnTelling(telling);
  const told = await telling;
  if (told?.inventory) countInventoryChange(storeId);
  return told;
};
