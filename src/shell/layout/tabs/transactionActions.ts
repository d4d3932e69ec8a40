/*
 * Collects the callbacks through which selling pages reach the shell: local and cloud records,
 * notices, team notifications and the outbox. Functions whose arguments already fit are passed on
 * as they are; the wrapped ones add the active store or reshape the arguments.
 */
import type { PosActions } from "../../../pos/sale/posShell";
import { onCloudRecordDeleted, onCloudRecordsWritten } from "../../actions/cloudRecords";
import { setEnvios99Connection } from "../../actions/envios99Connection";
import * as localRecords from "../../actions/localRecords";
import { onProductNeededInCloud, onRecordNeededInCloud } from "../../actions/restoredRecords";
import { readInTurn } from "../../loading/refreshCollections";
import {
  notifyCustomOrderEvent,
  notifyOrderEvent,
  notifyShippingEvent,
  notifyStockThresholds,
} from "../../notifications/teamNotices";
import { touchLocalSyncMarkers } from "../../services/localSyncMarkers";
import { showNotification } from "../../services/notices";
import { useSession } from "../../state/session";
import { getActiveStoreId } from "../../state/storeViews";
import { requestOutboxSync } from "../../sync/outboxSync";

/** Actions for every page that sells, or changes what was sold. */
export const transactionActions = {
  ...localRecords,
  showNotification,
  onLocalTransactionCommitted: requestOutboxSync,
  // Asks for the active store at the moment of the call, since this object is built once and
  // outlives a change of store.
  onRefreshRecords: (collection) => readInTurn(collection, getActiveStoreId(useSession.getState())),
  onCloudRecordsWritten,
  onCloudRecordDeleted,
  onProductNeededInCloud,
  onRecordNeededInCloud,
  // Called for a connection that was made, so isConnected is set here and the page only supplies
  // the store and the masked address.
  onEnvios99AccountConnected: (storeId, emailMasked) =>
    setEnvios99Connection(storeId, { isConnected: true, emailMasked }),
  // The second argument becomes an options object that holds the reason alone.
  onRemoteOperationalModulesChanged: (modules, reason) => touchLocalSyncMarkers(modules, { reason }),
  onInventoryThresholdNotification: notifyStockThresholds,
  onOrderNotification: notifyOrderEvent,
  onCustomOrderNotification: notifyCustomOrderEvent,
  onShippingNotification: notifyShippingEvent,
} satisfies Partial<PosActions>;
