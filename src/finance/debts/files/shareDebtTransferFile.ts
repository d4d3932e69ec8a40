import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { saveBlobFileToDownloads } from "../../../core/native/nativeFileDownloads";
import { shareFile } from "../../../core/native/shareFile";
import type { DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { buildDebtTransferFile, buildDebtTransferFilename, DEBT_TRANSFER_MIME_TYPE } from "../sync/debtTransferFile";

/** Sends the chosen debts to another Quorvi. When no application accepts the file, it is saved among the downloads. */
export async function shareDebtTransferFile(
  { shell, section, show }: DebtPanel,
  chosen: readonly FinanceDebtRecord[],
): Promise<void> {
  if (!chosen.length) {
    shell.showNotification("Selecciona al menos un registro.", "error");
    return;
  }
  const content = JSON.stringify(buildDebtTransferFile(chosen, section), null, 2);
  const file = new Blob([content], { type: DEBT_TRANSFER_MIME_TYPE });
  const filename = buildDebtTransferFilename(section);
  const finish = (message: string) => {
    show({ transferSelection: false });
    shell.showNotification(message);
  };
  try {
    const outcome = await shareFile({
      file,
      filename,
      title: section === "charges" ? "Cobros Quorvi" : "Creditos Quorvi",
      text: "Archivo de creditos/cobros creado en Quorvi.",
      dialogTitle: "Compartir archivo de creditos",
    });
    if (outcome === "shared") finish("Archivo listo para compartir.");
    // Android doesn't tell whether somebody closed its list of applications or found none that fits.
    else if (outcome === "cancelled" && !isQuorviNativeAndroid()) return;
    else if ((await saveBlobFileToDownloads({ filename, blob: file, mimeType: file.type })).saved) {
      finish("Archivo generado. Compártelo desde Descargas.");
    } else shell.showNotification("No se pudo generar el archivo.", "error");
  } catch (error) {
    console.error("No se pudo compartir el archivo de deudas:", error);
    shell.showNotification("No se pudo compartir el archivo.", "error");
  }
}
