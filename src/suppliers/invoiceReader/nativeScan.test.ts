/*
 * Runs the native scan through a whole analyzer, with a fake Android shell that gives fixed
 * answers for the scanner and records the calls made to it. One group of cases lets the scan
 * finish and checks the draft, the warning and the cleanup. The last test keeps the scanner open
 * and disposes of the analyzer meanwhile. Both rely on openScanner, which sets up the shell before
 * it loads the reader.
 */
import { expect, test, vi } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";

/**
 * The page has text but no blocks, so its four lines are read as plain rows.
 */
const SCAN = {
  scanId: "scan-1",
  pages: [{ text: "Distribuidora El Roble S.A.S.\nNIT 900.482.117-3\nFactura No. FEV2481\nFecha: 2026-03-14" }],
  pdf: { uri: "content://scans/1.pdf", sizeBytes: 4 },
};
const NO_COPY = "No fue posible copiar el PDF nativo; conserva una copia externa antes de confirmar.";

async function openScanner(scanInvoiceDocument: unknown) {
  const shell = openAndroidShell({
    QuorviInvoiceScanner: {
      getCapabilities: { supported: true, native: true, captureReady: true, ocrReady: true },
      cancelInvoiceScan: { requested: true },
      cleanupInvoiceScan: { cleaned: true },
      scanInvoiceDocument,
    },
  });
  // Loaded here and not at the top, so that the fake shell is in place before the reader is asked
  // for.
  const { createInvoiceAnalyzer } = await import("./invoiceReader");
  const callsOf = (method: string) =>
    shell.calls.filter((call) => call.method === method).map(({ options }) => options);
  return { shell, callsOf, analyzer: createInvoiceAnalyzer() };
}

test.each([
  { copy: "with the scanner's own PDF", answer: () => new Response("%PDF"), file: "factura-escaneada-scan-1.pdf" },
  { copy: "also when its PDF is gone", answer: () => new Response("", { status: 404 }), file: undefined },
])("a scanned invoice becomes a draft, $copy, and its photos don't stay", async ({ answer, file }) => {
  vi.stubGlobal(
    "fetch",
    vi.fn(async () => answer()),
  );
  const { analyzer, callsOf } = await openScanner(SCAN);
  const draft = await analyzer.scanNative({ direction: "outbound" });
  vi.unstubAllGlobals();
  expect(draft).toMatchObject({ documentNumber: "FEV2481", direction: "outbound", source: { kind: "native-mlkit" } });
  expect(draft.originalFile?.name).toBe(file);
  // The file and the warning exclude each other: a 404 leaves no file, and only then must the
  // draft carry the warning.
  expect(draft.warnings.includes(NO_COPY)).toBe(!file);
  expect(callsOf("cleanupInvoiceScan")).toEqual([{ scanId: "scan-1" }]);
});

test("who cancels a scan, or leaves its screen, closes the scanner and hears of no failure", async () => {
  // Replaced by the promise's resolve, so the test decides when the scanner answers. Until then
  // the scan stays pending.
  let close = (_: object) => {};
  const { shell, analyzer, callsOf } = await openScanner(() => new Promise((resolve) => (close = resolve)));
  const onProgress = vi.fn();
  const scan = analyzer.scanNative({ onProgress });
  await vi.waitFor(() => expect(callsOf("scanInvoiceDocument")).toHaveLength(1));
  // Before the scan ends, its id is known only from a progress event. Without this one, disposing
  // would have no id to cancel.
  shell.emit("QuorviInvoiceScanner", "invoiceScanProgress", { scanId: "scan-1", stage: "launching" });
  expect(onProgress).toHaveBeenCalledWith(expect.objectContaining({ label: "Abriendo cámara", scanId: "scan-1" }));
  analyzer.dispose();
  await vi.waitFor(() => expect(callsOf("cancelInvoiceScan")).toEqual([{ scanId: "scan-1" }]));
  // The scanner answers normally here, without failing. The reader itself must turn that answer
  // into an AbortError.
  close({ scanId: "scan-1", cancelled: true });
  await expect(scan).rejects.toMatchObject({ name: "AbortError" });
});
