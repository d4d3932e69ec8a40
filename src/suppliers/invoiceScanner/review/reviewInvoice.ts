/*
 * Holds the steps of a review: starting it with a read invoice, giving it up, and asking the cloud
 * for a better reading. They share the scanner's store, where `cloud` tells whether a second
 * reading may still be offered. beginInvoiceReview has to come first, since improveWithCloudOcr
 * does nothing without the draft and the scan that it stores.
 */
import { assertInvoiceLineLimit } from "../../invoiceReader/draftLine";
import { type InvoiceDraft, returnCreditedGoods } from "../../invoiceReader/invoiceDraft";
import { invoiceReaderLimits } from "../../invoiceReader/limits";
import { buildCloudOcrDraft, type CloudOcrReply, preferCloudDraft, shouldOfferCloudOcr } from "../cloudReading";
import { cleanUpPrivateOriginal, keepPrivateOriginal } from "../originals/keepOriginal";
import { runScannerStep } from "../runScannerStep";
import { describeScannerFailure } from "../scannerFailures";
import { createInvoiceScan, type InvoiceScanner, NO_SCAN } from "../scannerState";
import { type CloudReadingRequest, getScanScope } from "../scanRequests";

/** Starts the review of an invoice that was read. */
export function beginInvoiceReview({ store }: InvoiceScanner, read: InvoiceDraft): void {
  // An invoice with too many lines is refused whole: only `error` is set, and the rest of the
  // store stays as it was.
  try {
    assertInvoiceLineLimit(read.lines);
  } catch (failure) {
    const fallback = `La factura supera ${invoiceReaderLimits.maxLines} lineas y no puede truncarse.`;
    store.setState({ error: describeScannerFailure(failure, fallback) });
    return;
  }
  // NO_SCAN is spread first, so that the new draft and scan win over its values.
  store.setState({ ...NO_SCAN, draft: returnCreditedGoods(read), scan: createInvoiceScan() });
}

/** Notes that somebody has corrected the draft, so that no second reading replaces it. */
export function noteReviewEdit({ store }: InvoiceScanner): void {
  // Only "idle" changes, so an edit after a reading leaves "completed" or "failed" in place.
  if (store.getState().cloud === "idle") store.setState({ cloud: "local-edited" });
}

export function cancelInvoiceReview(scanner: InvoiceScanner): void {
  // This isn't awaited, because the next invoice has an original of its own.
  cleanUpPrivateOriginal(scanner);
  // The reset comes second, so that the clean-up starts while the store still holds this scan.
  resetInvoiceScan(scanner);
}

export function resetInvoiceScan({ store }: InvoiceScanner): void {
  store.setState(NO_SCAN);
}

interface CloudReadingAnswer extends CloudOcrReply {
  /** True when the cloud has read this picture before. It doesn't keep the result of that. */
  duplicate?: boolean;
  resultUnavailable?: boolean;
}

export async function improveWithCloudOcr(scanner: InvoiceScanner): Promise<void> {
  const { store, getShell } = scanner;
  const { draft, scan } = store.getState();
  // Checked before the step starts, so a call that can't go ahead touches neither `busy` nor the
  // messages.
  if (!draft || !scan || !getShell().isOnline || !shouldOfferCloudOcr(draft)) return;
  await runScannerStep(scanner, "cloud-ocr", "No se pudo mejorar esta imagen.", async () => {
    store.setState({ cloudMessage: "" });
    try {
      const { sourceId } = await keepPrivateOriginal(scanner, draft, scan);
      // Read again after the wait, so that the request carries the scope of this moment.
      const shell = getShell();
      const request: CloudReadingRequest = {
        ...getScanScope(shell),
        sourceId,
        scanId: scan.scanId,
        localConfidence: draft.confidence,
      };
      const answer = await shell.backendClient.cloudOcrFallback<CloudReadingAnswer>(request);
      // The reading is awaited before the store is written, so a failure in building the draft
      // also ends as "failed", with the local draft intact.
      store.setState({ ...(await takeCloudReading(draft, answer)), cloud: "completed" });
    } catch (failure) {
      await cleanUpPrivateOriginal(scanner);
      store.setState({ cloud: "failed" });
      // Thrown on, because runScannerStep shows the reason and clears `busy`.
      throw failure;
    }
  });
}

/**
 * Returns the fields to merge into the store. Where `draft` isn't among them, the local draft
 * stays.
 */
async function takeCloudReading(draft: InvoiceDraft, answer: CloudReadingAnswer) {
  if (answer.duplicate || answer.resultUnavailable) {
    const cloudMessage =
      "Esta imagen ya fue procesada en cloud. Por privacidad el texto no se conserva; continua con la lectura local.";
    return { cloudMessage };
  }
  const cloudDraft = await buildCloudOcrDraft(answer, draft);
  return preferCloudDraft(draft, cloudDraft)
    ? {
        draft: cloudDraft,
        cloudMessage: "Lectura mejorada con Cloud Vision. Revisa cada campo antes de confirmar.",
      }
    : {
        cloudMessage:
          "Cloud Vision no obtuvo una lectura mas completa. Conservamos intacto el resultado local para revision.",
      };
}
