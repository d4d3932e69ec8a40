/*
 * Gathers what the sync center window needs from the separate states for sync, session, backups,
 * collections and updates, and hands it down with the actions. The items are summarized once, and
 * that summary feeds both the offline readiness report and the reminders. The window below holds
 * the layout; the choices made here are which store counts as sending, how local data is counted
 * and which rows already have a retry button.
 */
import { useEffect, useMemo } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { isRecoverableInventoryOutboxOperation } from "../../local-first/recoverableInventoryEdit";
import LocalSyncCenter from "../../local-first/sync-center/LocalSyncCenter";
import { buildOfflineReadinessReport, getPwaInstallState } from "../../local-first/sync-center/offlineReadiness";
import { summarizeSyncCenterItems } from "../../local-first/sync-center/syncCenterItems";
import { exportCompleteStoreBackup, mergeRestoreLocalBackup, pickLocalBackupForPreview } from "../actions/backups";
import { prepareDeviceForOffline, refreshBackupAndOfflineStatus } from "../actions/offlineStatus";
import { countHeldRows } from "../loading/deviceCopies";
import { recoverFromCloud } from "../loading/manualRefresh";
import { copyTextToClipboard } from "../services/copyText";
import { useBackups } from "../state/backups";
import { useCollections } from "../state/collections";
import { useCloudRecovery } from "../state/dataRefresh";
import { useOpenStore } from "../state/openStore";
import { useSession } from "../state/session";
import { getStoreRecords } from "../state/storeRecords";
import { getActiveStoreId } from "../state/storeViews";
import { useSyncCenter } from "../state/syncCenter";
import { useSyncStatus } from "../state/syncStatus";
import { useAppUpdate } from "../updates/appUpdateState";
import { ChangeRemedies } from "./ChangeRemedies";
import { exportSyncReport } from "./exportSyncReport";
import { StockNotes } from "./StockNotes";
import { mayManageSync, openReversalsPanel } from "./syncCenter";
import {
  getSyncCenterExportContext,
  markSyncCenterItemForManualReview,
  retryAllSyncCenterItems,
  retrySyncCenterItem,
} from "./syncCenterActions";
import { loadSyncCenterItems } from "./syncCenterLists";
import { useFreshList } from "./useFreshList";
import { useSyncReminders } from "./useSyncReminders";

export default function SyncCenterScreen({ onClose }: { onClose: () => void }) {
  useFreshList(true, loadSyncCenterItems);
  const { items, view, isLoading, isRetryingAll, retryingId } = useSyncCenter();
  const isOnline = useSession((session) => session.isOnline);
  const storeId = useSession(getActiveStoreId);
  // An empty sendingStoreId means that nothing is being sent. Without the first test an empty
  // storeId would equal it, and the window would show a sync that isn't running.
  const isSending = useSyncStatus(({ sendingStoreId }) => sendingStoreId !== "" && sendingStoreId === storeId);
  const { flags } = useOpenStore();
  const localDataCounts = useLocalDataCounts(storeId);
  const { localBackupStatus: backupStatus, offline: offlinePreparationState, localBackupBusy, panel } = useBackups();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each store has copies of its own
  useEffect(() => void refreshBackupAndOfflineStatus(), [storeId]);
  // Recomputed only when the list itself is replaced. Its active count becomes the pendingCount of
  // the readiness report just below, so both tell the same number.
  const summary = useMemo(() => summarizeSyncCenterItems(items), [items]);
  const readiness = buildOfflineReadinessReport({
    offlinePreparationState,
    backupStatus,
    pendingCount: summary.active,
    localDataCounts,
    isOnline,
    pwaInstallState: getPwaInstallState(),
  });
  // Until a backup status has been read, its empty value goes in place of the alert, so no backup
  // reminder rests on a status nobody has loaded. The report above is built either way.
  useSyncReminders(backupStatus && readiness.backupAlert, summary);
  // Two of the props below call hooks, useCloudRecovery and useAppUpdate, so an early return
  // placed above this line would change the order of hooks between renders and break React's rule.
  // The window counts as syncing both while all items are retried and while this store's outbox is
  // being sent. Operations that pass the recoverable inventory check are given hasRetryButton,
  // which takes "Volver a enviar" out of the remedies, so the row doesn't offer the same thing
  // twice.
  return (
    <LocalSyncCenter
      onClose={onClose}
      storeId={storeId}
      items={items}
      view={view}
      isOnline={isOnline}
      canManage={mayManageSync()}
      restaurantMode={flags.restaurantMode}
      onChangeView={(changed) => useSyncCenter.setState({ view: changed })}
      loading={isLoading}
      syncing={isRetryingAll || isSending}
      retryingId={retryingId}
      localDataCounts={localDataCounts}
      readiness={readiness}
      onRefresh={() => loadSyncCenterItems()}
      onRefreshData={() => recoverFromCloud({ reason: "manual-cloud-recovery", notify: true })}
      onRetryItem={retrySyncCenterItem}
      onRetryAll={retryAllSyncCenterItems}
      onMarkManualReview={markSyncCenterItemForManualReview}
      onOpenReversals={openReversalsPanel}
      onCopyText={copyTextToClipboard}
      getExportContext={getSyncCenterExportContext}
      onExport={exportSyncReport}
      backups={{
        backupStatus,
        offlinePreparationState,
        backupBusy: localBackupBusy,
        restorePreviewState: panel,
        onExportBackup: exportCompleteStoreBackup,
        onPreviewBackup: pickLocalBackupForPreview,
        onPrepareOffline: prepareDeviceForOffline,
        onRestoreBackup: mergeRestoreLocalBackup,
        nativeBackupPicker: isQuorviNativeAndroid(),
      }}
      cloudSyncRecoveryState={useCloudRecovery()}
      nativeLiveUpdateStatus={useAppUpdate(({ liveUpdate }) => liveUpdate)}
      renderRemedies={(operation) => (
        <ChangeRemedies
          operation={operation}
          isOnline={isOnline}
          hasRetryButton={isRecoverableInventoryOutboxOperation(operation)}
        />
      )}
    >
      <StockNotes storeId={storeId} />
    </LocalSyncCenter>
  );
}

/**
 * Four of the counts come from the collections in memory, and using that hook makes the screen
 * render again when they change. Orders are counted through countHeldRows instead, a plain call
 * that is made anew on each render.
 */
function useLocalDataCounts(storeId: string) {
  const { inventory, customers, sales, profiles } = useCollections();
  // The collections aren't limited to one store, so each list is narrowed to this store's records
  // before its length is taken.
  const count = (records: readonly { storeId?: string }[]) => getStoreRecords(records, storeId).length;
  return {
    inventory: count(inventory),
    customers: count(customers),
    orders: countHeldRows({ name: "orders", storeId }),
    sales: count(sales),
    profiles: count(profiles),
  };
}
