import { create } from "zustand";
import { printReceipt } from "../../sales/receipts/paper/printReceipt";
import type { ReceiptPrintRequest } from "../../sales/receipts/receipt";
import type { ShowNotification } from "../../ui/feedback/notification";

interface PrintMessages {
  /** The message once the print window is open. Without it nothing is said: that window tells enough. */
  opened?: string;
  failed: string;
}

const SALE_MESSAGES: PrintMessages = { failed: "La orden se guardo, pero no se pudo abrir la impresion." };

/** One printer opens one document at a time. */
export const usePosPrinter = create(() => ({ isPrinting: false }));

let lastPrint = Promise.resolve();

/** Prints a receipt when its turn comes: the next sale is often made while the printer still opens for the last one. */
export function printPosReceipt(
  request: ReceiptPrintRequest,
  showNotification: ShowNotification,
  messages: PrintMessages = SALE_MESSAGES,
): Promise<void> {
  if (request.sections.length) lastPrint = lastPrint.then(() => print(request, showNotification, messages));
  return lastPrint;
}

async function print(
  request: ReceiptPrintRequest,
  showNotification: ShowNotification,
  { opened, failed }: PrintMessages,
): Promise<void> {
  usePosPrinter.setState({ isPrinting: true });
  try {
    await printReceipt(request);
    if (opened) showNotification(opened);
  } catch (error) {
    const isPrinterMissing = error instanceof Error && error.message === "native-printer-plugin-unavailable";
    showNotification(isPrinterMissing ? "Actualiza la APK para habilitar la impresion nativa." : failed, "error");
  } finally {
    usePosPrinter.setState({ isPrinting: false });
  }
}
