import { createAutoAccounting } from "../../orders/customOrders/changes/autoAccounting";
import {
  type CustomOrderChangesShell,
  createCustomOrderChanges,
} from "../../orders/customOrders/changes/customOrderChanges";
import { getStoreCustomOrderStatuses } from "../../sales/customOrders/customOrderStatuses";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import { notifyCustomOrderEvent } from "../notifications/teamNotices";
import { showNotification } from "../services/notices";
import { canReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getStoreOrders, getStoreRecords } from "../state/storeRecords";
import { getActiveStore, getActiveStoreId, getEffectiveProfile } from "../state/storeViews";
import { createCustomOrderSale, saveCustomOrderLocalFirst } from "./customOrders";

const accountForCustomOrder: CustomOrderChangesShell["accountForCustomOrder"] = async (order, status) =>
  Boolean((await createCustomOrderSale(order, status)).sale);

/** Changes of made-to-order work, shared by all pages. */
export const customOrderChanges = createCustomOrderChanges({
  showNotification,
  saveCustomOrderLocalFirst,
  accountForCustomOrder,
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

/** Counts finished work while somebody has the page of made-to-order work open. */
export const createCustomOrderAccounting = () =>
  createAutoAccounting({
    showNotification,
    accountForCustomOrder,
    isMoving: customOrderChanges.isMoving,
    readSituation() {
      const [session, { orders, sales }] = [useSession.getState(), useCollections.getState()];
      const storeId = getActiveStoreId(session);
      return {
        orders: getStoreOrders(orders, storeId),
        // A voided one counts too: its money went back.
        sales: getStoreRecords(sales, storeId),
        today: toIsoDateText(new Date()),
        canReachCloud: canReachCloud(session),
      };
    },
  });
