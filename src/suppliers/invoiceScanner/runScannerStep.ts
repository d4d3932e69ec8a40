import { describeScannerFailure } from "./scannerFailures";
import type { InvoiceScanner, ScannerState } from "./scannerState";

/**
 * Runs a step that needs the cloud, one at a time. When it fails, the reason is shown and everything else stays as it
 * was.
 */
export async function runScannerStep(
  { store }: InvoiceScanner,
  busy: Exclude<ScannerState["busy"], "">,
  fallback: string,
  step: () => Promise<void>,
): Promise<void> {
  if (store.getState().busy) return;
  store.setState({ busy, error: "" });
  try {
    await step();
  } catch (failure) {
    store.setState({ error: describeScannerFailure(failure, fallback) });
  } finally {
    store.setState({ busy: "" });
  }
}
