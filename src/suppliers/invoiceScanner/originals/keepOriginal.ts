import type { InvoiceScanClient } from "../../../core/backend/invoiceScanClient";
import type { InvoiceDraft } from "../../invoiceReader/invoiceDraft";
import type { InvoiceScanner, KeptInvoiceOriginal } from "../scannerState";
import { getScanScope, type RegisterSourceRequest } from "../scanRequests";
import { deleteInvoiceScannerSourceObject, type InvoiceScan, uploadInvoiceScannerSource } from "./privateOriginals";

/** Sends the file to the cloud, once for each scan: a better reading and the confirmation both need it there. */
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
  const { path } = await uploadInvoiceScannerSource({
    ...scan,
    ...{ file: originalFile, fingerprint, profileInviteSessionId: shell.profileInviteSessionId },
    ...{ ownerUid: shell.accountOwnerUid, storeId: shell.activeStoreId },
  });
  const request = { ...getScanScope(shell), storagePath: path, documentFingerprint: fingerprint, scanId };
  const original = { sourceId: await registerOriginal(shell.backendClient, request), path, scanId, fingerprint };
  store.setState({ original });
  return original;
}

/** A file that the cloud doesn't list would lie there for good: it goes again. */
async function registerOriginal(client: InvoiceScanClient, request: RegisterSourceRequest): Promise<string> {
  try {
    const { sourceId } = await client.registerSource(request);
    if (!sourceId) throw new Error("No fue posible verificar el original privado.");
    return sourceId;
  } catch (failure) {
    await deleteInvoiceScannerSourceObject(request.storagePath).catch(() => {});
    throw failure;
  }
}

/** For a scan that comes to nothing. Never fails: what can't be deleted now is listed, and expires. */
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
