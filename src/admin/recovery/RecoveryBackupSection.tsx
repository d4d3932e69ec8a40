/*
 * Lays out the record history beside two panels, one that exports backups and one that merges a
 * backup into the store's data. The backup work and its state belong to the caller: the panels
 * show the state they are given and call back when a button is pressed. A restore takes two steps,
 * first a preview of the file and then the merge. A finished merge comes back as a new restore id,
 * which makes the history start afresh.
 */
import type { BackupStatus } from "../../local-first/backup/backupFile";
import { type BackupPreview, getShownWarning } from "../../local-first/backup/backupPreview";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { useFileChooser } from "../../ui/controls/useFileChooser";
import { AdminWindow } from "../AdminWindow";
import type { AdminWindowProps } from "../adminSections";
import { type BackupModule, getAdminBackupModules } from "./backupModules";
import { RecoveryHistory } from "./RecoveryHistory";
import { RecoveryPanel } from "./RecoveryPanel";
import { describeBackupCounts, describeLastBackup } from "./recoveryTexts";
import type { RecoveryHistoryServices } from "./useRecoveryHistory";

interface BackupServices {
  localBackupStatus: BackupStatus | null;
  /** True while a backup is being written. */
  localBackupBusy: boolean;
  restorePreviewState: {
    loading: boolean;
    /**
     * Null until a file has been read. The button that merges exists only while there is a
     * preview.
     */
    preview: BackupPreview | null;
    /**
     * While a merge runs, no other file can be loaded, so the preview on screen stays the one
     * being merged.
     */
    restoring: boolean;
    /**
     * The id is part of the history's key. For store s1 the key is "s1:" before any merge and
     * "s1:r1" after a merge with the id r1, and React mounts a new history when it changes.
     */
    lastRestore: { id: string } | null;
  };
  /** True when the Android shell asks for the file in its own window. */
  nativeBackupPicker: boolean;
  onExportBackup: () => Promise<void>;
  onExportScopedBackup: (module: BackupModule) => Promise<void>;
  /**
   * Gets the file when it was chosen in the page, and nothing when the Android shell asks for it.
   */
  onPreviewBackup: (file?: File) => Promise<void>;
  /**
   * Takes no argument, so the caller has to hold the backup that was previewed.
   */
  onRestoreBackup: () => Promise<void>;
}

interface RecoveryBackupSectionProps extends AdminWindowProps, BackupServices, RecoveryHistoryServices {
  storeId: string;
}

/** Protects a store's data on this device with backups and restored records. Nothing here writes to the cloud. */
export function RecoveryBackupSection({
  storeId,
  onRecordsReturned,
  showNotification,
  financesClosedAt,
  onClose,
  ...props
}: RecoveryBackupSectionProps) {
  // A late answer about another store has no effect on a new list, and a merge can bring more of it.
  const historyKey = [storeId, props.restorePreviewState.lastRestore?.id].join(":");
  return (
    <AdminWindow id="recovery-backup" title="Recuperacion y backup" onClose={onClose}>
      <div className="grid items-start gap-4 lg:grid-cols-[1.15fr_1fr]">
        <RecoveryHistory
          key={historyKey}
          storeId={storeId}
          onRecordsReturned={onRecordsReturned}
          showNotification={showNotification}
          financesClosedAt={financesClosedAt}
        />
        <div className="flex min-w-0 flex-col gap-4">
          <ExportPanel {...props} />
          <RestorePanel {...props} />
        </div>
      </div>
    </AdminWindow>
  );
}

type PanelProps = BackupServices & Pick<AdminWindowProps, "restaurantMode">;

/**
 * All buttons share one busy flag, so while any backup is being written each of them shows that it
 * is loading.
 */
function ExportPanel({ restaurantMode, localBackupStatus, localBackupBusy, ...actions }: PanelProps) {
  // The module with the id "global" stands for the full copy and has a callback of its own. The
  // others are passed on, so the caller knows which part to export.
  const save = (module: BackupModule) =>
    module.id === "global" ? actions.onExportBackup() : actions.onExportScopedBackup(module);
  return (
    <RecoveryPanel
      title="Crear copias de seguridad"
      text="Exporta una copia completa o por módulo. No borra datos y no escribe en la nube."
    >
      <div className="grid gap-2 sm:grid-cols-2">
        {getAdminBackupModules(restaurantMode).map((module) => (
          <QuorviSecondaryButton
            key={module.id}
            icon={module.icon}
            loading={localBackupBusy}
            onClick={() => save(module)}
            className={module.id === "global" ? "sm:col-span-2" : ""}
          >
            {module.label}
          </QuorviSecondaryButton>
        ))}
      </div>
      <p className="text-muted text-small tabular-nums">{describeLastBackup(localBackupStatus)}</p>
    </RecoveryPanel>
  );
}

/**
 * The button that loads a file stays after a preview is shown, so the owner can pick another file
 * before merging.
 */
function RestorePanel({ restaurantMode, restorePreviewState, nativeBackupPicker, ...actions }: PanelProps) {
  const { loading, preview, restoring } = restorePreviewState;
  // Without a preview this is null, and no warning is drawn.
  const warning = preview && getShownWarning(preview);
  const chooser = useFileChooser({
    label: "Cargar backup",
    accept: "application/json,.json",
    // The promise isn't awaited. Progress and the result come back through restorePreviewState.
    onChoose: (file) => void actions.onPreviewBackup(file),
  });
  // Both ways end in onPreviewBackup. The Android shell is called at once without a file, while in
  // the page the chooser opens first and onChoose passes the file on. The chooser's input has to
  // be rendered in the panel for that.
  const choose = () => (nativeBackupPicker ? actions.onPreviewBackup() : chooser.chooseFile());
  return (
    <RecoveryPanel
      title="Recuperar desde backup anterior"
      text="Primero carga una vista previa. Quorvi mezcla el backup: agrega lo que no existe y conserva coincidencias."
    >
      {chooser.input}
      {preview && (
        <div className="wrap-break-word flex flex-col gap-1 rounded-control bg-surface-2 px-3 py-2">
          <p className="font-semibold">{preview.storeName || "Backup Quorvi"}</p>
          <p className="text-small tabular-nums">{describeBackupCounts(preview.counts, restaurantMode)}</p>
          {warning && <p className="text-small text-warn">{warning}</p>}
        </div>
      )}
      <div className="flex flex-wrap gap-2 *:whitespace-nowrap">
        <QuorviSecondaryButton loading={loading} disabled={restoring} onClick={choose} className="flex-1">
          {loading ? "Leyendo" : "Cargar backup"}
        </QuorviSecondaryButton>
        {preview && (
          <QuorviPrimaryButton loading={restoring} onClick={actions.onRestoreBackup} className="flex-1">
            {restoring ? "Mezclando" : "Mezclar backup"}
          </QuorviPrimaryButton>
        )}
      </div>
    </RecoveryPanel>
  );
}
