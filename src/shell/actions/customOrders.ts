import {
  type CustomOrderSaleResult,
  createCustomOrderSale as createSale,
} from "../../orders/customOrders/createCustomOrderSale";
import { createCustomOrderActions } from "../../orders/customOrders/saveCustomOrder";
import { createWorkPayments } from "../../orders/customOrders/takeWorkPayment";
import type { CustomOrderStatus } from "../../sales/customOrders/customOrderStatuses";
import { notifyCustomOrderEvent } from "../notifications/teamNotices";
import { canReachCloud } from "../state/cloudSession";
import { type StoredRecord, useCollections } from "../state/collections";
import { readCashier } from "../state/currentCashier";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";
import { requestOutboxSync } from "../sync/outboxSync";
import { onCloudRecordsWritten } from "./cloudRecords";
import { readTransferAccount } from "./creditPayments";
import { beginLocalChange } from "./localChange";
import { onRecordNeededInCloud } from "./restoredRecords";

export const { saveCustomOrderLocalFirst } = createCustomOrderActions({
  beginLocalChange,
  sendNow: requestOutboxSync,
});

export const addMadeToOrderPayment = createWorkPayments({
  readSituation,
  onCloudRecordsWritten,
  onRecordNeededInCloud,
  onCustomOrderNotification: notifyCustomOrderEvent,
});

/** Counts finished and paid work as a sale, where it isn't yet. */
export function createCustomOrderSale(
  order: StoredRecord,
  status?: Partial<CustomOrderStatus>,
): Promise<CustomOrderSaleResult> {
  return createSale(order, status, {
    readSituation,
    saveCustomOrderLocalFirst,
    onCloudRecordsWritten,
    onRecordNeededInCloud,
  });
}

function readSituation() {
  const session = useSession.getState();
  const collections = useCollections.getState();
  return {
    ...readCashier(),
    transferAccount: readTransferAccount(),
    sales: collections.sales,
    canReachCloud: canReachCloud(session),
    financesClosedAt: getActiveStore(session, collections)?.financesClosedAt,
  };
}
