/*
 * Keeps the state of reading one invoice file and runs the reader service on it. A file has to be
 * chosen before it can be read; the finished draft goes to the caller's callback and isn't kept
 * here. Failures end in the error status with the file still chosen, unless the file itself was
 * refused, while cancelling leads back to "ready".
 */
import { useEffect, useRef, useState } from "react";
import { throwIfAborted } from "../../invoiceReader/cancellation";
import { assertNewInvoice } from "../../invoiceReader/fingerprint";
import type { InvoiceAnalyzer, ReadingProgress } from "../../invoiceReader/invoiceAnalyzer";
import type { InvoiceDraft } from "../../invoiceReader/invoiceDraft";
import { validateInvoiceFile } from "../../invoiceReader/invoiceIntake";
import type { InvoiceDirection } from "../../invoiceReader/limits";

export type InvoiceReaderService = Pick<InvoiceAnalyzer, "analyze" | "dispose"> &
  Partial<Pick<InvoiceAnalyzer, "prepareOfflineOcrAssets" | "getNativeCapabilities">>;

interface InvoiceReading {
  /** "ready" means that a file is chosen, "complete" that its draft was handed over. */
  status: "idle" | "ready" | "analyzing" | "complete" | "error";
  file: File | null;
  progress: Pick<ReadingProgress, "label" | "current" | "total">;
  error: string;
}

const NOTHING_CHOSEN: InvoiceReading = {
  status: "idle",
  file: null,
  progress: { label: "", current: 0, total: 0 },
  error: "",
};

export interface InvoiceReadingOptions {
  /** The fingerprints and references of the invoices that the store already has. */
  existingFingerprints: readonly string[];
  onDraftReady?: (draft: InvoiceDraft) => unknown;
  /** Called after every failure, but not when the person cancels a reading. */
  onError?: (failure: unknown) => unknown;
}

/** Reads one file at a time, from its choice to the finished draft. */
export function useInvoiceReading(service: InvoiceReaderService, options: InvoiceReadingOptions) {
  const { existingFingerprints, onDraftReady, onError } = options;
  const [reading, setReading] = useState(NOTHING_CHOSEN);
  // Merges into the latest state, because a reading changes it long after the render that started
  // it.
  const change = (fields: Partial<InvoiceReading>) => setReading((before) => ({ ...before, ...fields }));
  // A ref and not state, so that a second call in the same render already sees the running
  // reading.
  const running = useRef<AbortController>(null);
  // Also runs when another service is passed: the reading stops and the old service is disposed,
  // so the caller can't go on using it.
  useEffect(
    () => () => {
      running.current?.abort();
      service.dispose();
    },
    [service],
  );

  // The status and error come after the given fields, so they win over those of NOTHING_CHOSEN.
  const fail = (failure: unknown, fields?: Partial<InvoiceReading>) => {
    const message = failure instanceof Error ? failure.message : "";
    change({ ...fields, status: "error", error: message || "No fue posible leer la factura." });
    onError?.(failure);
  };

  const choose = (file: File) => {
    try {
      validateInvoiceFile(file);
      setReading({ ...NOTHING_CHOSEN, status: "ready", file });
    } catch (failure) {
      // A refused file also clears the one chosen before it.
      fail(failure, NOTHING_CHOSEN);
    }
  };

  const read = async (direction: InvoiceDirection, firstLabel: string) => {
    const { file } = reading;
    if (!file || running.current) return;
    const controller = new AbortController();
    const { signal } = controller;
    running.current = controller;
    change({ status: "analyzing", error: "", progress: { label: firstLabel, current: 0, total: 0 } });
    // Reports that arrive after cancelling are dropped. A partial one such as { current: 2 } keeps
    // the label and total.
    const onProgress = (report: Partial<ReadingProgress>) =>
      !signal.aborted && setReading((before) => ({ ...before, progress: { ...before.progress, ...report } }));
    try {
      const draft = await service.analyze(file, { direction, signal, onProgress });
      // The service may still deliver a draft after the person cancelled; this keeps it from being
      // handed over.
      throwIfAborted(signal);
      // Needs the draft, since the fingerprint is compared after reading. A throw here is shown
      // like any other failure.
      assertNewInvoice(draft, existingFingerprints);
      change({ status: "complete" });
      onDraftReady?.(draft);
    } catch (failure) {
      // The signal is asked first, because an aborted reading can fail with an error of another
      // name.
      const isCancelled = signal.aborted || (failure instanceof Error && failure.name === "AbortError");
      if (isCancelled) change({ status: "ready" });
      else fail(failure);
    } finally {
      // Without this, the check at the start of read would refuse every later reading.
      running.current = null;
    }
  };

  return {
    ...reading,
    choose,
    read,
    cancel: () => running.current?.abort(),
    remove: () => setReading(NOTHING_CHOSEN),
  };
}
