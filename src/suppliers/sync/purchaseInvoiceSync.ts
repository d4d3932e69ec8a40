import { getDocFromServer, updateDoc } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { isValidDocumentId } from "../../core/rules/cloudValues";
import { withTimeout } from "../../core/runtime/timeLimits";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { confirmRecords } from "../../local-first/sync/recordOutcome";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { deleteDeviceInvoice, readDeviceInvoice } from "../invoiceFiles/deviceInvoices";
import type { SupplierInvoiceAsset } from "../invoiceFiles/invoiceAsset";
import { uploadSupplierInvoiceFile } from "../invoiceFiles/storedInvoices";
import type { SupplierPurchaseRecord } from "../purchases";

/** What the operation needs in order to send the invoice of a purchase. */
interface PurchaseInvoicePayload {
  supplierId: string;
  createdAt?: string;
  /** Describes the file on this device. */
  invoiceAsset: SupplierInvoiceAsset;
}

/** Uploads the invoice of a purchase that is already in the cloud. The device keeps the file until that is done. */
export const syncPurchaseInvoice: OutboxHandler = async (operation, session) => {
  const { entityId: purchaseId, payload } = operation;
  const { localKey } = (payload as Partial<PurchaseInvoicePayload>).invoiceAsset ?? {};
  if (!localKey || !isValidDocumentId(purchaseId)) return refuse("supplier-invoice-payload-invalid", { purchaseId });
  await requireEarlierChanges(operation);
  const purchaseDoc = ownerDoc(session.ownerUid, "supplier_purchases", purchaseId);
  const stored = await awaitCloudWrite(() => getDocFromServer(purchaseDoc));
  const purchase = stored.data() as SupplierPurchaseRecord | undefined;
  const file = purchase && (await readDeviceInvoice(localKey));
  if (file) {
    const invoiceAsset = await continueUpload(file, operation, session);
    const cloudFields = { invoiceAsset, updatedAt: getCloudTime() };
    await awaitCloudWrite(() => updateDoc(purchaseDoc, cloudFields));
    const record = { ...purchase, id: purchaseId };
    await confirmRecords(session, operation, [{ collection: "supplier_purchases", record, cloudFields }]);
    session.noteCloudChange(["suppliers"], "outbox-supplier-invoice");
  }
  // The file is also deleted when the purchase was given up and doesn't exist in the cloud.
  await deleteDeviceInvoice(localKey);
  uploads.delete(operation.clientMutationId);
  return { summary: { purchaseId, isUploaded: Boolean(file) } };
};

/** The reason in the outbox while an upload takes so long that the other changes go first. */
export const UPLOAD_GOES_ON = "supplier-invoice-uploading";

const FIRST_WAIT_MS = 20_000;
const NEXT_WAIT_MS = 2_000;

/** The running uploads, by the id of their operation. */
const uploads = new Map<string, Promise<SupplierInvoiceAsset>>();

async function continueUpload(
  blob: Blob,
  { clientMutationId, storeId, entityId: purchaseId, payload }: OutboxOperation,
  { ownerUid }: SyncSession,
): Promise<SupplierInvoiceAsset> {
  const { supplierId, createdAt, invoiceAsset } = payload as unknown as PurchaseInvoicePayload;
  const begun = uploads.get(clientMutationId);
  const file = new File([blob], invoiceAsset.originalName, { type: invoiceAsset.contentType });
  const upload = begun ?? uploadSupplierInvoiceFile({ file, storeId, purchaseId, createdAt, supplierId, ownerUid });
  uploads.set(clientMutationId, upload);
  upload.catch(() => uploads.delete(clientMutationId));
  return withTimeout(upload, begun ? NEXT_WAIT_MS : FIRST_WAIT_MS, UPLOAD_GOES_ON);
}
