import { createTouchLocalSyncMarkers } from "../../local-first/sync/touchLocalSyncMarkers";
import { keepMarkers } from "../loading/remoteChanges";
import { isCloudSessionReady } from "../state/cloudSession";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/** Tells the store's other devices which parts of it to read again. */
export const touchLocalSyncMarkers = createTouchLocalSyncMarkers({
  getActiveStoreId: () => getActiveStoreId(useSession.getState()),
  isCloudSessionReady,
  keepMarkers,
});
