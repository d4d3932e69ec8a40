import { createOrderEditOpener } from "../../orders/edit/openInCart";
import { createOfflineDelivery } from "../../orders/flow/offlineDelivery";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore, getActiveStoreId, isMatrixAdmin } from "../state/storeViews";
import { beginLocalChange } from "./localChange";
import { onRecordNeededInCloud } from "./restoredRecords";
import { openTab } from "./selectTab";

export const queueOfflineDelivery = createOfflineDelivery({ beginLocalChange, getRecords: useCollections.getState });

export const onEditOrderInCart = createOrderEditOpener({
  readSituation() {
    const session = useSession.getState();
    const { sales, orders, layaways, stores } = useCollections.getState();
    const financesClosedAt = getActiveStore(session, { stores })?.financesClosedAt;
    const records = { sales, orders, layaways, financesClosedAt };
    return { storeId: getActiveStoreId(session), isAdministrator: isMatrixAdmin(session), ...records };
  },
  openInCart: (orderEditRequest) => void openTab("pos", { orderEditRequest }),
  onRecordNeededInCloud,
  showNotification,
});
