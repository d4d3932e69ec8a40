import { isNativeFileSaveCancelled } from "../../../core/native/fileErrors";
import { saveBlobFileToDownloads } from "../../../core/native/nativeFileDownloads";
import { openBlobInNewTab, openDownloadedFileFromDevice } from "../../../core/native/openDownloadedFile";
import { shareFile } from "../../../core/native/shareFile";
import type { DebtPanel, OpenDebtWindows, SavedStatement } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { getUpcomingInstallments } from "../records/debtSchedules";
import { toPdfSafeText } from "./pdfText";
import { buildDebtStatementPdf } from "./statementPdf";

/** Saves the statement of the open debt. A notice then offers to open and to share it. */
export async function saveDebtStatementPdf(panel: DebtPanel): Promise<void> {
  const { shell, records, windows } = panel;
  const debt = records.find(({ id }) => id === windows.detailId);
  if (!debt) return;
  await runStatementAction(panel, "download", async () => {
    try {
      panel.show({ savedStatement: await saveStatement(debt) });
      shell.showNotification("PDF guardado en Descargas.");
    } catch (error) {
      if (isNativeFileSaveCancelled(error)) shell.showNotification("Descarga cancelada.", "info");
      else {
        console.error("No se pudo guardar el extracto:", error);
        shell.showNotification("No se pudo guardar el PDF en Descargas.", "error");
      }
    }
  });
}

async function saveStatement(debt: FinanceDebtRecord): Promise<SavedStatement> {
  const file = buildDebtStatementPdf({
    debt,
    installments: getUpcomingInstallments(debt),
    payments: debt.payments,
    balanceAdjustments: debt.balanceAdjustments,
    generatedAt: new Date().toLocaleString("es-CO"),
  });
  const filename = getStatementFilename(debt);
  const isCharge = debt.direction === "charge";
  const { saved, uri, path } = await saveBlobFileToDownloads({
    filename,
    blob: file,
    mimeType: file.type,
    notificationTitle: isCharge ? "PDF de cobro guardado" : "PDF de credito guardado",
    notificationBody: `${filename} quedo guardado en Descargas.`,
  });
  if (!saved) throw new Error("debt-pdf-save-failed");
  return { file, filename, title: isCharge ? "Cobro Quorvi" : "Credito Quorvi", uri, path };
}

const LONGEST_NAME = 80;

/** Turns "Préstamo / Banco (2024)" into "Credito-Prestamo-Banco-2024.pdf". */
export function getStatementFilename({ direction, name }: Pick<FinanceDebtRecord, "direction" | "name">): string {
  const words = toPdfSafeText(name).match(/[a-z0-9]+/gi) ?? ["credito-quorvi"];
  return `${direction === "charge" ? "Cobro" : "Credito"}-${words.join("-").slice(0, LONGEST_NAME)}.pdf`;
}

export const openSavedDebtStatementPdf = (panel: DebtPanel, statement: SavedStatement): Promise<void> =>
  runStatementAction(panel, "open", async () => {
    const { file, filename, uri, path } = statement;
    const isOpen = await openDownloadedFileFromDevice({ uri, path, filename, mimeType: file.type })
      .then(({ opened }) => opened)
      .catch(() => false);
    if (isOpen || openBlobInNewTab(file)) return;
    panel.shell.showNotification("El PDF esta en Descargas, pero no se pudo abrir automaticamente.", "error");
  });

export const shareSavedDebtStatementPdf = (
  panel: DebtPanel,
  { file, filename, title }: SavedStatement,
): Promise<void> =>
  runStatementAction(panel, "share", async () => {
    const texts = { title, text: "Documento PDF generado en Quorvi.", dialogTitle: "Compartir PDF" };
    const outcome = await shareFile({ file, filename, ...texts }).catch(() => "unavailable");
    if (outcome !== "unavailable") return;
    panel.shell.showNotification("No se pudo abrir el menu para compartir el PDF.", "error");
  });

/** Runs one action at a time, and ignores presses meanwhile. */
async function runStatementAction(
  { windows, show }: DebtPanel,
  statementAction: Exclude<OpenDebtWindows["statementAction"], "">,
  run: () => Promise<void>,
): Promise<void> {
  if (windows.statementAction) return;
  show({ statementAction });
  try {
    await run();
  } finally {
    show({ statementAction: "" });
  }
}
