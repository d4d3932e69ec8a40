/*
 * Delivers the PDF of one order and opens saved guide files. A dry-run guide only gets a notice;
 * otherwise a copy from an earlier download is opened if possible, and failing that the PDF is
 * loaded, saved, recorded in the download history and marked as printed. The opening function is
 * shared by the button on the success notice and by callers that hold a saved file.
 */
import type { FileSaveResult } from "../../../core/native/nativeFileDownloads";
import { openBlobInNewTab, openDownloadedFileFromDevice } from "../../../core/native/openDownloadedFile";
import { toFields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText, toText } from "../../../core/rules/text";
import { runWithBusyIndicator } from "../../../core/runtime/busyIndicator";
import { getEnvios99GuideNumber } from "../../../sales/parcel/envios99Guide";
import { loadEnvios99GuidePdf } from "../../../shipping/guidePdf/loadGuidePdf";
import type { ShippingDesk } from "../shippingDesk";
import { openDownloadedGuide, recordGuideDownload } from "./guideDownloadHistory";
import { buildGuidePdfFileName } from "./guideFileNames";
import { markGuidePrinted } from "./markGuides";
import { saveGuideFile } from "./saveGuideFile";

export const GUIDE_NOT_DOWNLOADED = "No se pudo descargar la guia 99Envios.";
const OPEN_ACTION_MS = 15_000;

/** Gets one order's guide to be printed by itself. One that was downloaded before is opened. */
export async function downloadGuidePdf(desk: ShippingDesk, order: StoreRow): Promise<void> {
  const { settings, actions } = desk.shell.getState();
  const { activeStoreId } = settings;
  // A dry-run shipment has no real guide behind it, so nothing is loaded, saved or marked as
  // printed.
  if (toFields(getEnvios99Shipment(order)).dryRun) {
    const guideNumber = getEnvios99GuideNumber(order);
    actions.showNotification(`Pre-guia mock ${guideNumber} lista para referencia. No es guia real.`, "success");
  } else if (await openDownloadedGuide(activeStoreId, order)) {
    actions.showNotification(`Guia ${toText(order.orderNumber)} abierta desde Descargas.`, "success");
    // Opening an earlier download counts as printing too, so the mark is set on this path as well
    // as after a fresh save.
    await markGuidePrinted(desk, order);
  } else {
    try {
      // The busy indicator spans both the loading and the saving, and a failure of either reaches
      // the catch below.
      await runWithBusyIndicator("Solicitando PDF 99Envios...", async () =>
        saveGuidePdf(desk, await loadEnvios99GuidePdf(settings, order), order),
      );
    } catch (error) {
      console.warn("No se pudo descargar la guía:", error);
      // The error's own message is preferred; the general text is used when it has none.
      actions.showNotification(firstText(toFields(error).message) || GUIDE_NOT_DOWNLOADED, "error");
    }
  }
}

async function saveGuidePdf(desk: ShippingDesk, blob: Blob, order: StoreRow): Promise<void> {
  const { settings, actions } = desk.shell.getState();
  const notice = {
    notificationTitle: "Guia 99Envios guardada",
    notificationBody: "Quorvi guardo la guia en Descargas.",
  };
  // Saving comes first because everything after it relies on the file: if it throws, no download
  // is recorded, no success is shown and the guide isn't marked as printed.
  const saved = await saveGuideFile({ filename: buildGuidePdfFileName(order), blob, ...notice }, GUIDE_NOT_DOWNLOADED);
  recordGuideDownload(settings.activeStoreId, order, saved);
  const text = `Guia ${toText(order.orderNumber)} descargada en PDF.`;
  // The blob goes along with the saved file, so that the button can still show the PDF from memory
  // if the device doesn't open it.
  actions.showNotification(text, "success", offerSavedGuidePdf(desk, saved, blob));
  await markGuidePrinted(desk, order);
}

/** A button for the notice that tells of the file. */
export const offerSavedGuidePdf = (...file: Parameters<typeof openSavedGuidePdf>) => ({
  label: "Abrir PDF",
  durationMs: OPEN_ACTION_MS,
  onClick: () => openSavedGuidePdf(...file),
});

/** Opens the file in the device's viewer, or from memory in a new tab. Returns whether it opened. */
export async function openSavedGuidePdf(
  { shell }: ShippingDesk,
  { uri, path, filename = "guia-99envios.pdf", mimeType }: Partial<FileSaveResult>,
  blob: Blob | null,
): Promise<boolean> {
  try {
    // The device is asked only if the save gave a uri or a path. Without either, or if the device
    // answers that it didn't open the file, the blob is tried next.
    const isOpened = (uri || path) && (await openDownloadedFileFromDevice({ uri, path, filename, mimeType })).opened;
    if (isOpened || (blob && openBlobInNewTab(blob))) return true;
  } catch (error) {
    // An exception skips the blob and leads straight to the warning below, so callers get false
    // rather than a rejected promise.
    console.warn("No se pudo abrir el PDF guardado:", error);
  }
  const { showNotification } = shell.getState().actions;
  showNotification("El archivo esta guardado en Descargas, pero no se pudo abrir automaticamente.", "warning");
  return false;
}
