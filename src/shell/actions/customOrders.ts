import {
  type CustomOrderSaleResult,
  createCustomOrderSale as createSale,
} from "../../orders/customOrders/createCustomOrderSale";
import { createCustomOrderActions } from "../../orders/customOrders/saveCustomOrder";
import { createPartialPayments } from "../../orders/customOrders/takePartialPayment";
import { findOpenTurn } from "../../pos/register/cashTurns";
import type { CustomOrderStatus } from "../../sales/customOrders/customOrderStatuses";
import { canReachCloud } from "../state/cloudSession";
import { type StoredRecord, useCollections } from "../state/collections";
import { getCurrentAccess } from "../state/currentAccess";
import { useSession } from "../state/session";
import { getActiveStore, getActiveStoreId, getEffectiveProfile } from "../state/storeViews";
import { requestOutboxSync } from "../sync/outboxSync";
import { onCloudRecordsWritten } from "./cloudRecords";
import { beginLocalChange } from "./localChange";

export const { saveCustomOrderLocalFirst } = createCustomOrderActions({
  beginLocalChange,
  sendNow: requestOutboxSync,
});

export const addMadeToOrderPayment = createPartialPayments({ readSituation, onCloudRecordsWritten });

/** Counts finished and paid work as a sale, where it isn't yet. */
export function createCustomOrderSale(
  order: StoredRecord,
  status?: Partial<CustomOrderStatus>,
): Promise<CustomOrderSaleResult> {
  return createSale(order, status, { readSituation, saveCustomOrderLocalFirst, onCloudRecordsWritten });
}

/** Who takes money for made-to-order work, and into which drawer. */
export function readCustomOrderCashier() {
  const session = useSession.getState();
  const collections = useCollections.getState();
  const activeStoreId = getActiveStoreId(session);
  const selectedProfile = getEffectiveProfile(session, collections);
  const cashierMode = Boolean(getActiveStore(session, collections)?.cashierMode);
  const { sellerMode } = getCurrentAccess(session, collections);
  const turn = findOpenTurn({
    data: collections,
    settings: { activeStoreId, selectedProfile, cashierMode, sellerMode },
  });
  return { activeStoreId, selectedProfile, shiftId: turn?.id };
}

function readSituation() {
  const session = useSession.getState();
  const collections = useCollections.getState();
  return {
    ...readCustomOrderCashier(),
    sales: collections.sales,
    canReachCloud: canReachCloud(session),
    financesClosedAt: getActiveStore(session, collections)?.financesClosedAt,
  };
}
