/*
 * Turns the sync center's items into a report and delivers it in the chosen format: a summary goes
 * to the clipboard, the other formats into a file. The report is built before the try block, so an
 * error there reaches the caller, while one in copying or saving ends as a notice. Only a delivery
 * that succeeded is tracked.
 */
import { trackPendingExport } from "../../core/diagnostics/firestoreDebug/panelTrackers";
import { isNativeFileSaveCancelled } from "../../core/native/fileErrors";
import { saveTextFileWithNativePicker } from "../../core/native/nativeFileDownloads";
import type { ReportFormat } from "../../local-first/sync-center/ReportSection";
import {
  buildLocalPendingSyncCsv,
  buildLocalPendingSyncReport,
  buildLocalSyncSupportDiagnostic,
} from "../../local-first/sync-center/syncReport";
import { buildLocalSyncSummaryText } from "../../local-first/sync-center/syncReportSummary";
import { copyTextToClipboard } from "../services/copyText";
import { showNotification } from "../services/notices";
import { useSyncCenter } from "../state/syncCenter";
import { getSyncCenterExportContext } from "./syncCenterActions";

/** Exports a report of everything that waits, also of what the screen's filters hide. It changes nothing. */
export async function exportSyncReport(format: ReportFormat): Promise<void> {
  const diagnostic = format === "diagnostic-json";
  // items stands after the spread, so the store's list replaces one that the context may bring
  // along.
  const request = { ...getSyncCenterExportContext(), items: useSyncCenter.getState().items };
  const report = diagnostic ? buildLocalSyncSupportDiagnostic(request) : buildLocalPendingSyncReport(request);
  try {
    if (format === "summary") await copyTextToClipboard(buildLocalSyncSummaryText(report), "Resumen copiado");
    else if (format === "csv") await save("pendientes-locales", "csv", buildLocalPendingSyncCsv(report));
    else {
      const name = diagnostic ? "diagnostico-soporte" : "pendientes-locales";
      await save(name, "json", JSON.stringify(report, null, 2));
    }
  } catch (error) {
    // A cancelled save isn't a failure: the person gets a neutral notice, and nothing goes to the
    // console.
    if (isNativeFileSaveCancelled(error)) return showNotification("Guardado cancelado.", "info");
    console.warn("The report could not be saved:", error);
    return showNotification("No se pudo guardar el reporte.", "error");
  }
  trackPendingExport({ format, itemCount: report.items.length, diagnostic });
  if (diagnostic) showNotification("Diagnostico local descargado para soporte.");
  else if (format !== "summary") showNotification("Reporte local generado sin modificar pendientes.");
}

const MIME_TYPES = { json: "application/json;charset=utf-8", csv: "text/csv;charset=utf-8" };

async function save(name: string, extension: keyof typeof MIME_TYPES, content: string): Promise<void> {
  // Colons and dots become hyphens, since some file systems refuse colons in names: 10:15:30.250Z
  // ends as 10-15-30-250Z.
  const time = new Date().toISOString().replace(/[:.]/g, "-");
  const { saved } = await saveTextFileWithNativePicker({
    filename: `quorvi-${name}-${time}.${extension}`,
    content,
    mimeType: MIME_TYPES[extension],
    notificationTitle: "Reporte guardado",
  });
  // A save that ends without a file and without an error has to throw, or the caller would go on
  // to report success.
  if (!saved) throw new Error("report-not-saved");
}
