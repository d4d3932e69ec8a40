import type { DebtImportReview, DebtPanel } from "../debtPanel";
import { importDebtTransferItem, parseDebtTransferFile } from "../sync/debtTransferFile";

const DEFAULT_FILE_NAME = "archivo Quorvi";
/** More than a device keeps for all of its debts. */
const MAX_FILE_BYTES = 5 * 1024 * 1024;

/** Refuses a file that is far too large, such as a film chosen by mistake, without reading it. */
export async function reviewDebtTransferFile(panel: DebtPanel, file: File): Promise<void> {
  const { showNotification } = panel.shell;
  if (file.size > MAX_FILE_BYTES) return showNotification(TOO_LARGE, "error");
  try {
    reviewDebtTransferFileText(panel, await file.text(), file.name);
  } catch {
    showNotification("No se pudo leer el archivo seleccionado.", "error");
  }
}

const TOO_LARGE = "El archivo es demasiado grande para este dispositivo.";

/** Shows what is in a file. Nothing is saved until the person confirms. */
export function reviewDebtTransferFileText(
  { shell, section, show }: Pick<DebtPanel, "shell" | "section" | "show">,
  text: string,
  filename = "",
): void {
  try {
    if (text.length > MAX_FILE_BYTES) throw new Error("debt_transfer_too_large");
    const file = parseDebtTransferFile(text);
    if (!file.items.length) {
      shell.showNotification("El archivo no tiene creditos o cobros para importar.", "error");
      return;
    }
    const isCharge = file.section === "charges" || section === "charges";
    const direction = isCharge ? "charge" : "debt";
    show({ importReview: { filename: filename.trim() || DEFAULT_FILE_NAME, items: file.items, direction } });
  } catch (error) {
    const isTooLarge = error instanceof Error && error.message === "debt_transfer_too_large";
    const message = isTooLarge ? TOO_LARGE : "Este archivo no es compatible con creditos/cobros de Quorvi.";
    shell.showNotification(message, "error");
  }
}

/**
 * Adds them as new debts in front of the existing ones. When the device has no room for them, the review stays open.
 */
export function saveImportedDebts({ shell, book, show }: DebtPanel, { items, direction }: DebtImportReview): void {
  const debts = items.map((item) => importDebtTransferItem(item, { storeId: shell.activeStoreId, direction }));
  if (!debts.length || !book.commit([...debts, ...book.getRecords()])) return;
  show({ importReview: null });
  const words = [direction === "charge" ? "cobro" : "credito", "guardado"];
  shell.showNotification(`${countWords(debts.length, ...words)}.`);
}

/** Counts with the right form of each word: "1 credito guardado", "2 creditos guardados". */
export const countWords = (count: number, ...words: string[]): string =>
  [count, ...words.map((word) => (count === 1 ? word : `${word}s`))].join(" ");
