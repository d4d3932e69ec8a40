import { useEffect } from "react";
import type { AdminWindowProps } from "../../../../admin/adminSections";
import { RecoveryBackupSection } from "../../../../admin/recovery/RecoveryBackupSection";
import { isQuorviNativeAndroid } from "../../../../core/native/nativeBridge";
import {
  exportCompleteStoreBackup,
  exportPartialStoreBackup,
  mergeRestoreLocalBackup,
  pickLocalBackupForPreview,
} from "../../../actions/backups";
import { refreshBackupAndOfflineStatus } from "../../../actions/offlineStatus";
import { showReturnedRecords } from "../../../loading/deviceLists";
import { showNotification } from "../../../services/notices";
import { useBackups } from "../../../state/backups";
import { useCollections } from "../../../state/collections";
import { useSession } from "../../../state/session";
import { getActiveStoreId } from "../../../state/storeViews";

export default function RecoveryWindow(props: AdminWindowProps) {
  const storeId = useSession(getActiveStoreId);
  const { localBackupStatus, localBackupBusy, panel } = useBackups();
  const financesClosedAt = useCollections(
    ({ stores }) => stores.find((store) => store.id === storeId)?.financesClosedAt,
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: each store has backups of its own
  useEffect(() => void refreshBackupAndOfflineStatus(), [storeId]);
  return (
    <RecoveryBackupSection
      {...props}
      storeId={storeId}
      localBackupStatus={localBackupStatus}
      localBackupBusy={localBackupBusy}
      restorePreviewState={panel}
      nativeBackupPicker={isQuorviNativeAndroid()}
      onExportBackup={exportCompleteStoreBackup}
      onExportScopedBackup={exportPartialStoreBackup}
      onPreviewBackup={pickLocalBackupForPreview}
      onRestoreBackup={mergeRestoreLocalBackup}
      onRecordsReturned={showReturnedRecords}
      financesClosedAt={financesClosedAt}
      showNotification={showNotification}
    />
  );
}
