/*
 * Draws the folded section about the store's local copies, from the state of the backups down to
 * the buttons that act on them. The parts receive the same props and work out their texts from
 * these while rendering. Clicks go out through the callbacks, so a ticked step, a running export
 * or a new preview shows once the owner passes changed props. A preview in those props brings up
 * both its summary and, if restoring is offered, the button that merges it.
 */
import { CircleAlert, CircleCheck, Info } from "lucide-react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { STATUS_TONES, type StatusTone } from "../../ui/controls/statusTones";
import { useFileChooser } from "../../ui/controls/useFileChooser";
import { FoldedSection } from "../../ui/FoldedSection";
import { Tiles } from "../../ui/Tiles";
import type { BackupStatus } from "../backup/backupFile";
import { getShownWarning } from "../backup/backupPreview";
import { formatStorageSize } from "../storagePersistence";
import { formatSyncCenterDate } from "./formatSyncCenterDate";
import { isOfflineChecklistComplete, type OfflineChecklist, type OfflineChecklistStep } from "./offlineChecklist";
import type {
  LocalDataCounts,
  OfflinePreparationState,
  OfflineReadinessItem,
  OfflineReadinessReport,
  OfflineReadinessStatus,
} from "./offlineReadiness";
import {
  describeReadinessItem,
  listChecklistSteps,
  listOnlineFeatures,
  relabelReadinessItemForRestaurant,
  type SyncCenterTexts,
} from "./syncCenterTexts";

/**
 * Typed as a full Record, so a status added to the type doesn't compile until it has a label here.
 */
const READINESS_LABELS: Record<OfflineReadinessStatus, string> = {
  ok: "OK",
  warning: "Advertencia",
  missing: "Falta preparar",
  unsupported: "No soportado",
  info: "Info",
};

/**
 * Used for the single items, for the report as a whole and for the severity of the backup alert,
 * which is one of the same statuses.
 */
const READINESS_TONES: Record<OfflineReadinessStatus, StatusTone> = {
  ok: "success",
  warning: "warning",
  missing: "danger",
  unsupported: "neutral",
  info: "info",
};

/** What people can do about the store's copies. An action that isn't there has no button. */
interface BackupPanelActions {
  onPrepareOffline?: () => unknown;
  onExportBackup?: () => unknown;
  /** Without a file the Android shell asks for one. */
  onPreviewBackup?: (file?: File) => unknown;
  onRestoreBackup?: () => unknown;
}

interface RestorePreview {
  storeName: string;
  /**
   * Looked up by name, such as counts.sales. A name that is absent reads as 0 in the preview.
   */
  counts: Record<string, number>;
  warnings: readonly string[];
}

export interface BackupPanelState extends BackupPanelActions {
  /**
   * With null the tiles read "Sin backup" and "0 - 0 MB".
   */
  backupStatus: BackupStatus | null;
  backupBusy?: boolean;
  offlinePreparationState: OfflinePreparationState;
  /**
   * Loading and restoring are kept apart because each drives its own button. While the preview is
   * null, neither the summary nor the merge button is there.
   */
  restorePreviewState?: { loading: boolean; preview: RestorePreview | null; restoring: boolean };
  /** The Android shell picks the file itself. */
  nativeBackupPicker?: boolean;
}

interface BackupPanelProps extends BackupPanelState {
  report: OfflineReadinessReport;
  checklist: OfflineChecklist;
  /**
   * The panel doesn't tick anything itself: the owner has to pass a changed checklist, or the box
   * stays as it was.
   */
  onToggleStep: (stepId: OfflineChecklistStep) => void;
  /**
   * Needed only for a restaurant, whose readiness items are worded again with these counts.
   */
  localDataCounts: LocalDataCounts;
  texts: SyncCenterTexts;
  isRestaurant: boolean;
}

/**
 * Of five alerts the first three show, so their order in the report decides which ones are read.
 */
const SHOWN_ALERTS = 3;

export function BackupPanel(props: BackupPanelProps) {
  const { report, offlinePreparationState, isRestaurant } = props;
  const { severity, alerts } = report.backupAlert;
  // The storage health may not be there yet, and then the paragraph with the recommendation is
  // left out.
  const recommendation = offlinePreparationState.storageHealth?.recommendation;
  return (
    <FoldedSection title="Respaldo local" status={`${report.score}% listo`}>
      <p className="text-muted">
        Quorvi se prepara automaticamente al instalarse como PWA. La exportacion manual conecta la nube con la copia
        local, incluye pendientes y crea un paquete JSON integral para migrar la tienda a GRELIX sin borrar datos.
      </p>
      <Tiles tiles={describeCopies(props)} />
      {recommendation && <p>{recommendation}</p>}
      {alerts.length > 0 && (
        <div className={`rounded-control px-3 py-2 ${STATUS_TONES[READINESS_TONES[severity]]}`}>
          <p className="font-semibold">Alerta de respaldo</p>
          {alerts.slice(0, SHOWN_ALERTS).map((alert) => (
            <p key={alert}>{alert}</p>
          ))}
        </div>
      )}
      <Readiness {...props} />
      <Trial {...props} />
      <section className="flex flex-col gap-2">
        <h4 className="font-semibold">Requiere internet</h4>
        <p className="text-muted">Estas funciones se bloquean o avisan cuando no hay conexion.</p>
        <div className="flex flex-wrap gap-1.5">
          {listOnlineFeatures(isRestaurant).map((feature) => (
            <QuorviStatusBadge key={feature} label={feature} />
          ))}
        </div>
      </section>
      <Preview {...props} />
      <PanelButtons {...props} />
    </FoldedSection>
  );
}

/**
 * Gives pairs of label and value in the order in which the tiles show them. `as const` keeps them
 * as pairs, where a plain array would lose which place is the label.
 */
function describeCopies({ backupStatus, offlinePreparationState: { lastResult, storageHealth } }: BackupPanelProps) {
  // Three answers are possible: null reads "Sin verificar", true "Concedida" and false "No
  // garantizada". A check that hasn't been made counts as null, so it isn't mistaken for a
  // refusal.
  const persisted = storageHealth?.persisted ?? null;
  // The date of an automatic backup is used only when there is no manual one. `||` passes over an
  // empty text as well as null.
  const lastBackupAt = backupStatus?.lastManualBackupAt || backupStatus?.lastAutoBackupAt;
  // This is the size of the last backup, shown after the number of copies: three copies and
  // 5,242,880 bytes read "3 - 5.0 MB".
  const size = formatStorageSize(backupStatus?.lastBackupSize ?? 0);
  return [
    ["App offline", lastResult?.appShellReady ? "Lista" : "Por preparar"],
    ["Persistencia", persisted === null ? "Sin verificar" : persisted ? "Concedida" : "No garantizada"],
    ["Ultimo backup", lastBackupAt ? formatSyncCenterDate(lastBackupAt) : "Sin backup"],
    ["Copias locales", `${backupStatus?.backupCount ?? 0} - ${size}`],
  ] as const;
}

function Readiness({ report, localDataCounts, isRestaurant }: BackupPanelProps) {
  const relabel = (item: OfflineReadinessItem) =>
    isRestaurant ? relabelReadinessItemForRestaurant(item, localDataCounts) : item;
  // The general description comes first and the restaurant's wording is laid over it. The other
  // way round, the relabelling would get items that haven't been described yet.
  const items = report.items.map(describeReadinessItem).map(relabel);
  return (
    <section className="flex flex-col gap-2">
      <div className="flex items-center justify-between gap-3">
        <h4 className="font-semibold">Estado local de Quorvi</h4>
        <QuorviStatusBadge label={`${report.score}% listo`} tone={READINESS_TONES[report.status]} />
      </div>
      <p className="text-muted">Lo que este dispositivo tiene listo para trabajar sin internet.</p>
      <ul className="grid gap-2 sm:grid-cols-2">
        {items.map(({ id, label, status, detail }) => {
          // Only "ok" and "missing" have an icon of their own. The other three statuses share one,
          // and the badge at the end of the row tells them apart.
          const Icon = status === "ok" ? CircleCheck : status === "missing" ? CircleAlert : Info;
          return (
            <li key={id} className="flex gap-2 rounded-control border border-line px-3 py-2">
              <Icon size={18} aria-hidden className="mt-0.5 shrink-0 text-muted" />
              <div className="min-w-0 flex-1">
                <p className="font-medium">{label}</p>
                {detail && <p className="wrap-anywhere text-muted text-small">{detail}</p>}
              </div>
              <QuorviStatusBadge
                label={READINESS_LABELS[status]}
                tone={READINESS_TONES[status]}
                className="self-start"
              />
            </li>
          );
        })}
      </ul>
    </section>
  );
}

function Trial({ checklist, onToggleStep, isRestaurant }: BackupPanelProps) {
  // Worked out from the steps at each render instead of being stored, so unticking one step turns
  // the badge back to "Pendiente".
  const isComplete = isOfflineChecklistComplete(checklist);
  return (
    <section className="flex flex-col gap-2">
      <div className="flex items-center justify-between gap-3">
        <h4 className="font-semibold">Probar Quorvi sin conexion</h4>
        <QuorviStatusBadge label={isComplete ? "Completado" : "Pendiente"} tone={isComplete ? "success" : "warning"} />
      </div>
      <p className="text-muted">
        Marca estos pasos durante una prueba real en modo avion. No crea datos ni sincroniza nada.
      </p>
      {listChecklistSteps(isRestaurant).map(({ id, label }) => (
        <QuorviCheckbox key={id} label={label} checked={checklist[id]} onChange={() => onToggleStep(id)} />
      ))}
    </section>
  );
}

function Preview({ restorePreviewState, texts }: BackupPanelProps) {
  const preview = restorePreviewState?.preview;
  // Covers both a caller that passes no preview state and a state whose preview is still null.
  if (!preview) return null;
  const { counts, storeName } = preview;
  const warning = getShownWarning(preview);
  // The labels in texts.restored find their number by place, so this order has to match theirs:
  // the second label gets counts.customers. Changing one list alone would put numbers under the
  // wrong names.
  const numbers = [counts.inventory, counts.customers, counts.orders, counts.sales];
  return (
    <section className="rounded-control bg-surface-2 px-3 py-2">
      <p className="font-semibold">Vista previa: {storeName || texts.restoredStore}</p>
      <p className="tabular-nums">
        {texts.restored.map((label, place) => `${label} ${numbers[place] ?? 0}`).join(" - ")}
      </p>
      {warning && <p className="text-warn">{warning}</p>}
    </section>
  );
}

function PanelButtons(props: BackupPanelProps) {
  const { onPrepareOffline, onExportBackup, onPreviewBackup, onRestoreBackup, backupBusy = false } = props;
  // Callers may leave the preview state out. The defaults then mean that nothing is loading or
  // restoring, and that there is nothing to merge.
  const { loading = false, restoring = false, preview = null } = props.restorePreviewState ?? {};
  const isPreparing = props.offlinePreparationState.loading ?? false;
  // Called even when there is no preview action, since a hook has to run at every render and can't
  // stand behind a condition.
  const { chooseFile, input } = useFileChooser({
    label: "Archivo de respaldo",
    accept: "application/json,.json",
    // Optional for the same reason: the chooser exists even where the action doesn't.
    onChoose: (file) => onPreviewBackup?.(file),
  });
  // The preview starts in one of two ways. With the native picker the action is called without a
  // file, through an arrow function, because the click event would otherwise arrive as its file
  // argument. Elsewhere the button opens the chooser, whose input is rendered beside it, and the
  // chosen file goes to the same action.
  return (
    <div className="flex flex-wrap gap-2">
      {onPrepareOffline && (
        <QuorviSecondaryButton loading={isPreparing} onClick={onPrepareOffline}>
          {isPreparing ? "Preparando" : "Verificar ahora"}
        </QuorviSecondaryButton>
      )}
      {onExportBackup && (
        <QuorviSecondaryButton loading={backupBusy} onClick={onExportBackup}>
          {backupBusy ? "Exportando" : "Exportar backup"}
        </QuorviSecondaryButton>
      )}
      {onPreviewBackup && (
        <>
          <QuorviSecondaryButton
            loading={loading}
            onClick={props.nativeBackupPicker ? () => onPreviewBackup() : chooseFile}
          >
            {loading ? "Leyendo" : "Vista previa"}
          </QuorviSecondaryButton>
          {input}
        </>
      )}
      {onRestoreBackup && preview && (
        <QuorviPrimaryButton loading={restoring} onClick={onRestoreBackup}>
          {restoring ? "Mezclando" : "Mezclar backup"}
        </QuorviPrimaryButton>
      )}
    </div>
  );
}
