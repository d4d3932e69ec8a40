/*
 * Turns one photo into a draft by checking its quality, recognising its text and handing that over
 * as a single page.
 */
import { throwIfAborted } from "./cancellation";
import { buildDocumentDraft } from "./documentDraft";
import type { ReadingOptions } from "./invoiceAnalyzer";
import type { InvoiceDraft } from "./invoiceDraft";
import { checkInvoicePhoto } from "./photoQuality";
import type { InvoiceOcrRecognizer } from "./textRecognition";

export async function analyzeInvoicePhoto(
  file: File,
  { direction, signal, onProgress }: ReadingOptions,
  recognizer: InvoiceOcrRecognizer,
): Promise<InvoiceDraft> {
  throwIfAborted(signal);
  onProgress?.({ phase: "quality", current: 0, total: 1, label: "Verificando nitidez e iluminación" });
  // A photo whose quality can't be checked may still be readable.
  const quality = await checkInvoicePhoto(file).catch(() => null);
  // The signal is looked at again after each wait, so a cancelled reading doesn't start the slow
  // recognition.
  throwIfAborted(signal);
  // Only a definite verdict stops the reading; a null from a failed check lets it go on.
  if (quality && !quality.readable) throw new Error(quality.message);

  onProgress?.({ phase: "ocr", current: 0, total: 1, label: "Reconociendo la factura" });
  const page = await recognizer.recognize(file, 1);
  throwIfAborted(signal);
  return buildDocumentDraft([page], file, { sourceKind: "image", textMode: "ocr", direction });
}
