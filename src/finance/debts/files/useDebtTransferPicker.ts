import { getNativeFileOpenErrorMessage, isNativeFileOpenCancelled } from "../../../core/native/fileErrors";
import { openTextFileWithNativePicker } from "../../../core/native/nativeFileDownloads";
import { useFileChooser } from "../../../ui/controls/useFileChooser";
import type { DebtPanel } from "../debtPanel";
import { DEBT_TRANSFER_ACCEPT, DEBT_TRANSFER_MIME_TYPE } from "../sync/debtTransferFile";
import { reviewDebtTransferFile, reviewDebtTransferFileText } from "./importDebts";

/** Asks for a file with debts of another Quorvi. Place the returned `input` somewhere on the page. */
export function useDebtTransferPicker(panel: DebtPanel) {
  const { chooseFile, input } = useFileChooser({
    label: "Añadir desde archivo",
    accept: DEBT_TRANSFER_ACCEPT,
    onChoose: (file) => reviewDebtTransferFile(panel, file),
  });

  async function pickDebtTransferFile(): Promise<void> {
    try {
      const opened = await openTextFileWithNativePicker({ mimeType: DEBT_TRANSFER_MIME_TYPE });
      if (opened?.opened && opened.text) reviewDebtTransferFileText(panel, opened.text, opened.filename);
      else chooseFile();
    } catch (error) {
      if (isNativeFileOpenCancelled(error)) return;
      panel.shell.showNotification(getNativeFileOpenErrorMessage(error), "error");
    }
  }
  return { input, pickDebtTransferFile };
}
