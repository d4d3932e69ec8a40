import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { trackRestorePreview } from "../../core/diagnostics/firestoreDebug/offlineTrackers";
import {
  getNativeFileOpenErrorMessage,
  isNativeFileOpenCancelled,
  isNativeFileSaveCancelled,
} from "../../core/native/fileErrors";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { openTextFileWithNativePicker } from "../../core/native/nativeFileDownloads";
import { APP_VERSION, BUILD_ID } from "../../core/settings/buildInfo";
import { isOfDeletedYear } from "../../finance/yearClose/deletedYear";
import { readStockAuditEntries } from "../../goods/stock/stockAudit";
import {
  type BackupRequest,
  buildLocalBackup,
  saveLocalBackupFile,
  saveLocalBackupRecord,
} from "../../local-first/backup/backupFile";
import { MAX_BACKUP_BYTES, previewLocalBackupText, readLocalBackupFile } from "../../local-first/backup/backupPreview";
import { type BackupRestoreResult, restoreLocalBackupMerge } from "../../local-first/backup/backupRestore";
import { collectCompleteStoreBackupSources, listWithheldSources } from "../../local-first/backup/completeBackupSources";
import { getFinanceDebtsKey } from "../../local-first/backup/financeDebts";
import { listFailedRequiredSources } from "../../local-first/backup/migrationPackage";
import { loadCartDraft } from "../../pos/storage/cartDraft";
import { showReturnedRecords } from "../loading/deviceLists";
import { refreshLocalSummaries } from "../loading/localSummaries";
import { readWholeList } from "../loading/wholeLists";
import { showNotification } from "../services/notices";
import { showBackupPanel, useBackups } from "../state/backups";
import { useCollections } from "../state/collections";
import { getDeviceScope } from "../state/deviceScope";
import { noteImportChange } from "../state/importChanges";
import { useOpenStore } from "../state/openStore";
import { getAccountEpoch } from "../state/resetAccount";
import { useRestaurantFigures, useRestaurantOperations } from "../state/restaurant";
import { useSession } from "../state/session";
import { getActiveStoreId, getEffectiveProfile } from "../state/storeViews";
import { loadSyncCenterItems } from "../sync/syncCenterLists";
import { buildBackupContext, countBackup } from "./backupContext";
import { renewLostAdvances } from "./lostAdvances";
import { refreshBackupAndOfflineStatus } from "./offlineStatus";
import { describeOtherStoreBackup } from "./otherStoreBackup";

/** What people do to keep a store's data safe, and to have it back. */
const tellProblem = (text: string) => showNotification(text, "error");

const getAccess = () => useOpenStore.getState().flags;
const getStoreId = () => getActiveStoreId(useSession.getState());

/** The store as the cloud has it, with what this device still has to tell. All of it, or no file. */
export async function exportCompleteStoreBackup(): Promise<void> {
  await exportBackup({
    build: async () => {
      const migrationData = await readCompleteSources();
      const withheld = listWithheldSources(migrationData.coverage);
      if (listFailedRequiredSources(migrationData.coverage).length > withheld.length) throw new Error(INCOMPLETE);
      const notes = [
        "Backup integral de tienda preparado para migracion a GRELIX.",
        ...withheld.map((source) => `Sin ${source}: este dispositivo no puede leerlo.`),
      ];
      return { migrationData, includeImages: true, notes };
    },
    success: "Copia integral de la tienda exportada y lista para migrar a GRELIX.",
    failure: "No se pudo exportar la copia de seguridad integral.",
  });
}

const INCOMPLETE = "backup-complete-source-read-failed";

interface PartialBackup {
  label?: string;
  stores?: readonly string[];
}

/** Exports some of the device's lists, also without a network. */
export async function exportPartialStoreBackup({
  label = "Backup parcial",
  stores = [],
}: PartialBackup): Promise<void> {
  const named = stores.filter((name) => name.trim());
  if (!named.length) return exportCompleteStoreBackup();
  await exportBackup({
    build: async () => ({ stores: named, notes: [`Backup parcial: ${label}.`] }),
    success: `${label} exportado sin borrar datos locales.`,
    failure: "No se pudo exportar este backup.",
  });
}

interface BackupExport {
  build(): Promise<BackupRequest>;
  success: string;
  failure: string;
}

async function exportBackup({ build, success, failure }: BackupExport): Promise<void> {
  if (!getAccess().canManageStoreSettings) return tellProblem("Tu perfil no tiene permiso para exportar respaldos.");
  const context = buildBackupContext();
  if (!context.storeId) return tellProblem("Selecciona una tienda antes de exportar respaldo.");
  if (useBackups.getState().localBackupBusy) return;
  useBackups.setState({ localBackupBusy: true });
  try {
    const backup = await buildLocalBackup({ ...context, ...(await build()) });
    // A full device is where the file is needed most. The shell says that it is full.
    await saveLocalBackupRecord(backup).catch((error) => console.warn("The device keeps no copy of the file:", error));
    const { saved } = await saveLocalBackupFile(backup);
    if (!saved) throw new Error("backup-file-not-saved");
    countBackup(backup);
    // The file is there, whatever comes of this.
    await refreshBackupAndOfflineStatus().catch(() => null);
    if (backup.sizeBytes > MAX_BACKUP_BYTES) showNotification(TOO_LARGE_TO_READ, "warning");
    else if (backup.migration.manifest.failedRequiredSources.length) showNotification(WITHOUT_WITHHELD, "warning");
    else showNotification(success);
  } catch (error) {
    if (isNativeFileSaveCancelled(error)) return showNotification("Guardado cancelado.", "info");
    console.warn("The backup could not be exported:", error);
    tellProblem(getMessage(error) === INCOMPLETE ? INCOMPLETE_TEXT : failure);
  } finally {
    useBackups.setState({ localBackupBusy: false });
  }
}

const INCOMPLETE_TEXT =
  "No se exporto una copia incompleta. Conectate y vuelve a intentar para incluir todos los datos de la tienda.";

/** Better known now than on the day on which it is needed. */
const TOO_LARGE_TO_READ =
  "La copia quedó guardada, pero es demasiado grande para recuperarla en Quorvi. Exporta también cada módulo.";

const WITHOUT_WITHHELD =
  "Copia guardada sin los datos que solo lee la cuenta dueña. La copia integral se exporta en su dispositivo.";

const getMessage = (error: unknown) => (error instanceof Error ? error.message : "");

const sum = (counts: Record<string, number>) => Object.values(counts).reduce((total, count) => total + count, 0);

async function readCompleteSources() {
  const session = useSession.getState();
  const collections = useCollections.getState();
  const storeId = getActiveStoreId(session);
  const dataOwner = getAccountDataOwner();
  const ownerUid = dataOwner || (session.authUser?.uid ?? "");
  const profileId = getEffectiveProfile(session, collections)?.id ?? "";
  const cloud = await collectCompleteStoreBackupSources({
    storeId,
    ownerUid,
    profileId,
    supportThread: collections.support_chats.find((thread) => thread.storeId === storeId),
    stockAudit: readStockAuditEntries(ownerUid, storeId),
  });
  return {
    ...cloud,
    runtime: {
      posDrafts: loadCartDraft([getDeviceScope().identity || "anon", storeId, profileId].join(":")),
      restaurant: getAccess().restaurantMode ? readRestaurantState() : null,
    },
    sourceMetadata: {
      ownerUid,
      accountScope: dataOwner ? "account" : "legacy-or-owner",
      appVersion: APP_VERSION,
      appBuildId: BUILD_ID,
      capturedOnline: session.isOnline,
      restaurantEnabled: getAccess().restaurantMode,
    },
  };
}

/** The evening as this device shows it. Files have had these names since the first version. */
function readRestaurantState() {
  const { orders, operations: operationsMetadata } = useRestaurantOperations.getState();
  const { shift = null, analytics: analyticsSummary = null } = useRestaurantFigures.getState();
  return { orders, operationsMetadata, shift, analyticsSummary };
}

/** Shows what a file holds. Without a file the Android shell asks for one. */
export async function pickLocalBackupForPreview(file?: File): Promise<void> {
  const storeId = getStoreId();
  showBackupPanel({ loading: true, preview: null, lastRestore: null });
  try {
    const preview = await readPreview(file);
    if (getStoreId() !== storeId) return;
    showBackupPanel({ loading: false, preview });
    if (!preview) return;
    trackRestorePreview({ storeId, warnings: preview.warnings, sizeBytes: preview.sizeBytes });
    showNotification("Vista previa del respaldo lista. No se escribieron datos.");
  } catch (error) {
    showBackupPanel({ loading: false, preview: null });
    if (isNativeFileOpenCancelled(error)) showNotification("Lectura cancelada.", "info");
    else tellProblem(describeReadingError(error));
  }
}

async function readPreview(file?: File) {
  if (file) return readLocalBackupFile(file);
  if (!isQuorviNativeAndroid()) return null;
  const opened = await openTextFileWithNativePicker({ mimeType: "application/json" });
  if (!opened?.text) throw Object.assign(new Error(), { code: "backup-native-open-unavailable" });
  return previewLocalBackupText(opened.text, opened.filename || "quorvi-backup.json");
}

const READING_ERRORS: Partial<Record<string, string>> = {
  "backup-file-empty": "El archivo seleccionado esta vacio.",
  "backup-file-too-large": "El archivo supera el limite permitido.",
  "backup-damaged": "El archivo está dañado y no se restauró nada. Usa otra copia de seguridad.",
};

function describeReadingError(error: unknown): string {
  const known = READING_ERRORS[getMessage(error)];
  if (known) return known;
  const hasCode = error instanceof Error && "code" in error && typeof error.code === "string";
  return hasCode ? getNativeFileOpenErrorMessage(error) : "El archivo no parece ser un backup valido de Quorvi.";
}

const describeUnsaved = (count: number) =>
  `Backup mezclado, menos ${count} deuda(s) que no caben en este dispositivo. Libera espacio y vuelve a mezclarlo.`;

/**
 * Says what to do about restored sales: they were lost or deleted in the cloud, and whoever brings them back decides.
 */
function describeRestoredSales(count: number, areOnlyHere: boolean): string {
  if (count === 0) return "";
  const [noun, pluralNoun] = getAccess().restaurantMode ? ["cobro", "cobros"] : ["venta", "ventas"];
  const place = areOnlyHere ? ["solo está", "solo están"] : ["no estaba", "no estaban"];
  return count === 1
    ? `1 ${noun} del backup ${place[0]} en este dispositivo y solo sube a la nube si se cambia.`
    : `${count} ${pluralNoun} del backup ${place[1]} en este dispositivo y solo suben a la nube si se cambian.`;
}

/** Imports and debts are read from the device by the pages that show them, over which this may have been pressed. */
function tellOtherLists({ restored, storeId }: BackupRestoreResult): void {
  if (restored.imports) noteImportChange();
  // As after a change in another window.
  if (restored.finance_debts) {
    dispatchEvent(Object.assign(new Event("storage"), { key: getFinanceDebtsKey(storeId) }));
  }
}

/** Adds to the open store what this device lacks of it. The cloud hears nothing of it. */
export async function mergeRestoreLocalBackup(): Promise<void> {
  if (!getAccess().canManageStoreSettings) return tellProblem("Tu perfil no tiene permiso para restaurar respaldos.");
  const { preview, restoring } = useBackups.getState().panel;
  const storeId = getStoreId();
  if (!preview || !storeId) return tellProblem("Carga primero un backup valido y selecciona una tienda.");
  if (restoring) return;
  const epoch = getAccountEpoch();
  showBackupPanel({ restoring: true });
  try {
    const isOther = preview.storeId !== "" && preview.storeId !== storeId;
    const refusal = isOther ? await describeOtherStoreBackup(preview) : "";
    if (refusal) {
      showBackupPanel({ restoring: false });
      return tellProblem(refusal);
    }
    // Only a device with all sales of the cloud can say which ones the cloud lacks.
    const knowsAllSales = Boolean(preview.counts.sales) && (await readWholeList("sales", storeId));
    const backup = await renewLostAdvances(preview.backup, storeId);
    // Somebody may have opened another store while the cloud was read.
    const closedAt = useCollections.getState().stores.find(({ id }) => id === storeId)?.financesClosedAt;
    const lastRestore = await restoreLocalBackupMerge(backup, {
      targetStoreId: storeId,
      isOutdated: (source, row) => isOfDeletedYear(source, row, closedAt),
      onRestored: (source, rows) => epoch === getAccountEpoch() && showReturnedRecords(source, rows),
    });
    tellOtherLists(lastRestore);
    const salesNote = describeRestoredSales(lastRestore.restored.sales ?? 0, knowsAllSales);
    const warnings = salesNote ? [salesNote, ...preview.warnings] : preview.warnings;
    if (getStoreId() === storeId) {
      showBackupPanel({ restoring: false, lastRestore, preview: { ...preview, warnings } });
    }
    void refreshLocalSummaries({ storeId, source: "backup-restore" });
    const operation = "restore-merge-add-only";
    trackRestorePreview({ storeId, operation, warnings: preview.warnings, restoredCount: sum(lastRestore.restored) });
    await Promise.allSettled([refreshBackupAndOfflineStatus(), loadSyncCenterItems({ isQuiet: true })]);
    const { unsavedDebts } = lastRestore;
    if (unsavedDebts) showNotification(describeUnsaved(unsavedDebts), "warning");
    else if (salesNote) showNotification(`Backup mezclado. ${salesNote}`, "warning");
    else showNotification("Backup mezclado con datos actuales. Coincidencias conservadas sin cambios.");
  } catch (error) {
    console.warn("The backup could not be merged:", error);
    showBackupPanel({ restoring: false });
    tellProblem("No se pudo mezclar el backup con los datos actuales.");
  }
}
