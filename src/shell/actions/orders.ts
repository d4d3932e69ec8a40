import { createOrderEditOpener } from "../../orders/edit/openInCart";
import { createOfflineDelivery } from "../../orders/flow/offlineDelivery";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStoreId, isMatrixAdmin } from "../state/storeViews";
import { beginLocalChange } from "./localChange";
import { onRecordNeededInCloud } from "./restoredRecords";
import { openTab } from "./selectTab";

export const queueOfflineDelivery = createOfflineDelivery({ beginLocalChange, getRecords: useCollections.getState });

export const onEditOrderInCart = createOrderEditOpener({
  readSituation() {
    const session = useSession.getState();
    const { sales, orders, layaways } = useCollections.getState();
    return { storeId: getActiveStoreId(session), isAdministrator: isMatrixAdmin(session), sales, orders, layaways };
  },
  openInCart: (orderEditRequest) => void openTab("pos", { orderEditRequest }),
  onRecordNeededInCloud,
  showNotification,
});
