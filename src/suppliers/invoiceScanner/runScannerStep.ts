import { describeScannerFailure } from "./scannerFailures";
import type { InvoiceScanner, ScannerState } from "./scannerState";

/** Runs what waits for the cloud: one step at a time. One that fails says why, and leaves the rest as it was. */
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
