import type { FileSaveResult } from "../../core/native/nativeFileDownloads";
import { finishInSlices } from "../../core/runtime/slices";
import type { FinanceSheet } from "./financeWorkbook";

/** Rejects unless the file is really there: the year's records may be deleted next. */
export async function saveFinanceWorkbook(
  sheets: readonly FinanceSheet[],
  fileName = "Quorvi_Finanzas.xlsx",
): Promise<FileSaveResult> {
  const [{ buildFinanceWorkbook }, { saveBlobFileToDownloads }, { isQuorviNativeAndroid }] = await Promise.all([
    import("./financeWorkbook"),
    import("../../core/native/nativeFileDownloads"),
    import("../../core/native/nativeBridge"),
  ]);
  const blob = await finishInSlices(buildFinanceWorkbook(sheets));
  const filename = `${fileName.replace(/\.xlsx?$/i, "")}.xlsx`;
  const result = await saveBlobFileToDownloads({ filename, blob, mimeType: blob.type, notify: false });
  // In the Android shell the browser's own download leads nowhere.
  if (!result.saved || (isQuorviNativeAndroid() && !result.native)) throw new Error("finance-workbook-not-saved");
  return result;
}
