import { createCustomOrderChanges } from "../../orders/customOrders/changes/customOrderChanges";
import { getStoreCustomOrderStatuses } from "../../orders/customOrders/customOrderStatuses";
import { notifyCustomOrderEvent } from "../notifications/teamNotices";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore, getActiveStoreId, getEffectiveProfile } from "../state/storeViews";
import { saveCustomOrderLocalFirst } from "./customOrders";

/** What somebody does to made-to-order work, on whatever page. */
export const customOrderChanges = createCustomOrderChanges({
  showNotification,
  saveCustomOrderLocalFirst,
  onCustomOrderNotification: notifyCustomOrderEvent,
  readSituation() {
    const [session, collections] = [useSession.getState(), useCollections.getState()];
    const activeStoreId = getActiveStoreId(session);
    return {
      activeStoreId,
      selectedProfile: getEffectiveProfile(session, collections),
      isOnline: session.isOnline,
      customOrderStatuses: getStoreCustomOrderStatuses(getActiveStore(session, collections) ?? { id: activeStoreId }),
    };
  },
});
