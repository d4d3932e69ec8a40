/*
 * Moves invoice files to and from cloud storage, and reads those that exist only on the device. An
 * upload describes and checks the file, builds its path and returns both as the asset that a
 * purchase keeps. Reading and deleting later need only that asset's path or local key. A file that
 * is already gone counts as an ordinary answer in both, while other failures reject.
 */
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { loadFileService } from "../../core/backend/storeMedia";
import { toSafePathSegment } from "../supplierRecord";
import { readDeviceInvoice } from "./deviceInvoices";
import type { SupplierInvoiceAsset } from "./invoiceAsset";
import { describeInvoiceFile, type PurchaseInvoiceFile } from "./invoiceFile";

interface UploadedInvoiceFile extends PurchaseInvoiceFile {
  /** The user whose account the store belongs to. An invited device sends the file on their behalf. */
  ownerUid: string;
  supplierId: string;
}

/**
 * Five minutes, for uploads and downloads. Deleting passes no limit of its own.
 */
const TRANSFER_LIMIT_MS = 300_000;

export async function uploadSupplierInvoiceFile(given: UploadedInvoiceFile): Promise<SupplierInvoiceAsset> {
  const { file, ownerUid } = given;
  // Throws for a wrong type or size before anything is sent.
  const description = describeInvoiceFile(given);
  const place = {
    storeId: toSafePathSegment(given.storeId, "store"),
    supplierId: toSafePathSegment(given.supplierId, "supplier"),
    purchaseId: toSafePathSegment(given.purchaseId, "purchase"),
  };
  const fileName = description.fileName.replace(/[^\w.-]/g, "-").slice(0, 140);
  // The year must stay right after the store's folder, because isExpiredInvoicePath reads it from
  // that position.
  const folders = ["supplierInvoices", place.storeId, description.year, place.supplierId, place.purchaseId];
  const path = [...folders, fileName].join("/");
  const [{ firebaseStorage }, { ref, uploadBytes }] = await loadFileService();
  const customMetadata = { ...place, ownerUid, uploadedBy: "quorvi-suppliers" };
  const metadata = { contentType: description.contentType, customMetadata };
  await awaitCloudWrite(() => uploadBytes(ref(firebaseStorage, path), file, metadata), TRANSFER_LIMIT_MS);
  return { path, ...description };
}

type FilePlace = Pick<SupplierInvoiceAsset, "path" | "localKey">;

/** Returns null when the file no longer exists. Rejects when the cloud can't be asked. */
export async function readSupplierInvoiceFile({ path, localKey }: FilePlace): Promise<Blob | null> {
  // A local key wins over a path, so such a file is read without asking the cloud.
  if (localKey) return readDeviceInvoice(localKey);
  if (!path) return null;
  const [{ firebaseStorage }, { getBytes, ref }] = await loadFileService();
  try {
    return new Blob([await awaitCloudWrite(() => getBytes(ref(firebaseStorage, path)), TRANSFER_LIMIT_MS)]);
  } catch (cause) {
    if (isFileGone(cause)) return null;
    throw new Error("supplier-invoice-download-failed", { cause });
  }
}

/** Returns false when there is no file in the cloud. */
export async function deleteSupplierInvoiceFile({ path }: Pick<FilePlace, "path">): Promise<boolean> {
  if (!path) return false;
  const [{ firebaseStorage }, { deleteObject, ref }] = await loadFileService();
  await awaitCloudWrite(() => deleteObject(ref(firebaseStorage, path))).catch((error: unknown) => {
    // A file that was already gone counts as deleted, so deleting twice gives true both times.
    if (!isFileGone(error)) throw error;
  });
  return true;
}

const isFileGone = (error: unknown) => (error as { code?: unknown } | null)?.code === "storage/object-not-found";
