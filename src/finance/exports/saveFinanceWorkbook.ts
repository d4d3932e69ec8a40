/*
 * Loads the workbook builder and the download code only when a file is wanted, runs the builder to
 * its end and hands the Blob to the device.
 */
import type { FileSaveResult } from "../../core/native/nativeFileDownloads";
import { finishInSlices } from "../../core/runtime/slices";
import type { FinanceSheet } from "./financeWorkbook";

/** Rejects unless the file was really saved: the year's records may be deleted next. */
export async function saveFinanceWorkbook(
  sheets: readonly FinanceSheet[],
  fileName = "Quorvi_Finanzas.xlsx",
): Promise<FileSaveResult> {
  const [{ buildFinanceWorkbook }, { saveBlobFileToDownloads }] = await Promise.all([
    import("./financeWorkbook"),
    import("../../core/native/nativeFileDownloads"),
  ]);
  const blob = await finishInSlices(buildFinanceWorkbook(sheets));
  // Drops .xls or .xlsx in whatever letter case before adding the extension: "cierre.XLS" and
  // "cierre" both become "cierre.xlsx".
  const filename = `${fileName.replace(/\.xlsx?$/i, "")}.xlsx`;
  const result = await saveBlobFileToDownloads({ filename, blob, mimeType: blob.type, notify: false });
  if (!result.saved) throw new Error("finance-workbook-not-saved");
  return result;
}
