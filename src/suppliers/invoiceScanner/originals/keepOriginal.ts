import type { InvoiceDraft } from "../../invoiceReader/invoiceDraft";
import type { InvoiceScanner, KeptInvoiceOriginal } from "../scannerState";
import { getScanScope, type RegisterSourceRequest } from "../scanRequests";
import {
  buildInvoiceScannerSourcePath,
  deleteInvoiceScannerSourceObject,
  type InvoiceScan,
  uploadInvoiceScannerSource,
} from "./privateOriginals";

/** Sends the file to the cloud, once for each scan. The better reading and the confirmation both need it there. */
export async function keepPrivateOriginal(
  { store, getShell }: InvoiceScanner,
  { originalFile, fingerprint }: InvoiceDraft,
  scan: InvoiceScan,
): Promise<KeptInvoiceOriginal> {
  const { scanId } = scan;
  const kept = store.getState().original;
  if (kept?.scanId === scanId && kept.fingerprint === fingerprint) return kept;
  if (!originalFile) {
    throw new Error("No fue posible conservar el original privado. Repite la captura antes de continuar.");
  }
  const shell = getShell();
  const place = { ...scan, ownerUid: shell.accountOwnerUid, storeId: shell.activeStoreId };
  const path = buildInvoiceScannerSourcePath(place);
  try {
    const { profileInviteSessionId } = shell;
    await uploadInvoiceScannerSource({ ...place, file: originalFile, fingerprint, profileInviteSessionId });
    const request = { ...getScanScope(shell), storagePath: path, documentFingerprint: fingerprint, scanId };
    const { sourceId } = await shell.backendClient.registerSource(request satisfies RegisterSourceRequest);
    if (!sourceId) throw new Error("No fue posible verificar el original privado.");
    const original = { sourceId, path, scanId, fingerprint };
    store.setState({ original });
    return original;
  } catch (failure) {
    // The file is deleted even if only the answer was lost. A file that the cloud doesn't list would otherwise stay
    // there for good.
    await deleteInvoiceScannerSourceObject(path).catch(() => {});
    throw failure;
  }
}

/**
 * Deletes the file of a scan that was abandoned. Never fails: a file that can't be deleted now is in the cloud's list
 * and expires.
 */
export async function cleanUpPrivateOriginal({ store, getShell }: InvoiceScanner): Promise<void> {
  const { original } = store.getState();
  if (!original) return;
  store.setState({ original: null });
  const { sourceId, path } = original;
  const shell = getShell();
  await shell.backendClient
    .deleteSource({ ...getScanScope(shell), sourceId })
    .catch(() => deleteInvoiceScannerSourceObject(path))
    .catch(() => {});
}
