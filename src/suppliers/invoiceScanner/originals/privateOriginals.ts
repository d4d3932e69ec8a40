import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { loadFileService } from "../../../core/backend/storeMedia";
import { toLowerText, toText } from "../../../core/rules/text";
import { hashInvoiceSha256 } from "../../invoiceReader/fingerprint";
import { getInvoiceFileExtension, validateInvoiceFile } from "../../invoiceReader/invoiceIntake";
import { invoiceInputFormats } from "../../invoiceReader/limits";

/**
 * The folder of the files from which invoices were read. Only the store can see them, and they are kept for two years.
 * The records that were made from them stay longer.
 */
const FOLDER = "invoiceScannerSources/";
const KEPT_MONTHS = 24;

/** One reading of one invoice. It keeps its id however often it is sent. */
export interface InvoiceScan {
  scanId: string;
  /** The year with four digits. It is a part of the file's path. */
  storageYear: string;
}

interface OriginalPlace extends InvoiceScan {
  ownerUid: string;
  storeId: string;
}

interface OriginalUpload extends OriginalPlace {
  file: File;
  /** The fingerprint of the invoice, not of the file. */
  fingerprint: string;
  profileInviteSessionId: string;
  createdAt?: string;
  storeFile?: typeof storeInCloud;
}

export async function uploadInvoiceScannerSource(original: OriginalUpload) {
  const { file, createdAt = new Date().toISOString(), storeFile = storeInCloud } = original;
  const contentType = checkOriginal(original);
  const sourceSha256 = await hashInvoiceSha256(await file.arrayBuffer());
  const path = buildInvoiceScannerSourcePath(original);
  const expiresAt = getRetentionEnd(createdAt);
  await storeFile(path, file, {
    contentType,
    cacheControl: "private, no-store, max-age=0",
    customMetadata: {
      ownerUid: toInvoiceSourcePathSegment(original.ownerUid, "account"),
      storeId: toInvoiceSourcePathSegment(original.storeId, "store"),
      documentFingerprint: original.fingerprint.toLowerCase(),
      scanId: toInvoiceSourcePathSegment(original.scanId, ""),
      sourceSha256,
      profileInviteSessionId: toInvoiceSourcePathSegment(original.profileInviteSessionId, ""),
      retentionExpiresAt: expiresAt,
      uploadedBy: "quorvi-invoice-scanner",
    },
  });
  const originalName = toInvoiceSourceFileName(file.name);
  return { path, contentType, sizeBytes: file.size, originalName, sourceSha256, createdAt, expiresAt };
}

/** Checks the upload and returns the type of the file. Throws for a file that can't be kept. */
function checkOriginal({ file, fingerprint, scanId }: OriginalUpload): string {
  validateInvoiceFile(file);
  if (!/^[\da-f]{64}$/i.test(fingerprint)) throw new Error("invoice-scanner-fingerprint-invalid");
  if (!/^[\w-]{16,160}$/.test(scanId)) throw new Error("invoice-scanner-scan-id-invalid");
  const contentType = resolveInvoiceSourceContentType(file);
  if (!contentType) throw new Error("invoice-scanner-source-content-type-invalid");
  return contentType;
}

export function buildInvoiceScannerSourcePath({ ownerUid, storeId, storageYear, scanId }: OriginalPlace): string {
  if (!/^\d{4}$/.test(storageYear)) throw new Error("invoice-scanner-storage-year-invalid");
  const folders = [
    toInvoiceSourcePathSegment(ownerUid, "account"),
    toInvoiceSourcePathSegment(storeId, "store"),
    storageYear,
    toInvoiceSourcePathSegment(scanId, "scan"),
  ];
  return `${FOLDER}${folders.join("/")}/source.bin`;
}

const MAX_SEGMENT_LENGTH = 110;

function toInvoiceSourcePathSegment(value: string, fallback: string): string {
  const segment = value
    .trim()
    .replace(/[^\w-]+/g, "-")
    .replace(/^-+|-+$/g, "");
  return segment.slice(0, MAX_SEGMENT_LENGTH) || fallback;
}

const MAX_FILE_NAME_LENGTH = 170;
const NAMELESS_FILE = "factura.pdf";

/** Returns a safe file name. Of a long one the end is kept, since the extension tells the type. */
export function toInvoiceSourceFileName(name: string): string {
  const safe = (name.trim() || NAMELESS_FILE).replace(/[^\w.-]+/g, "-").replace(/^-+/, "");
  return safe.slice(-MAX_FILE_NAME_LENGTH) || NAMELESS_FILE;
}

const TYPES_BY_EXTENSION: Readonly<Partial<Record<string, string>>> = {
  xml: "application/xml",
  zip: "application/zip",
  pdf: "application/pdf",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  png: "image/png",
  webp: "image/webp",
};

/** Returns the type by the file's extension when the device gives none or a wrong one. */
export function resolveInvoiceSourceContentType(file: File): string {
  const declared = toLowerText(file.type).trim();
  if (invoiceInputFormats.mimeTypes.includes(declared)) return declared;
  return TYPES_BY_EXTENSION[getInvoiceFileExtension(file)] ?? "";
}

function getRetentionEnd(createdAt: string): string {
  const end = new Date(createdAt);
  end.setMonth(end.getMonth() + KEPT_MONTHS);
  return end.toISOString();
}

/**
 * Deletes an original. Returns false when the path isn't that of an original: it came from elsewhere, and must not
 * delete any other file.
 */
export async function deleteInvoiceScannerSourceObject(path: string, deleteFile = deleteInCloud): Promise<boolean> {
  const original = toText(path).trim();
  if (!original.startsWith(FOLDER) || original.includes("..")) return false;
  await deleteFile(original);
  return true;
}

const UPLOAD_LIMIT_MS = 120_000;

interface OriginalDescription {
  contentType: string;
  cacheControl: string;
  customMetadata: Record<string, string>;
}

async function storeInCloud(path: string, file: File, description: OriginalDescription): Promise<void> {
  const [{ firebaseStorage }, { ref, uploadBytesResumable }] = await loadFileService();
  let stop = () => {};
  const send = async () => {
    const upload = uploadBytesResumable(ref(firebaseStorage, path), file, description);
    stop = () => upload.cancel();
    await upload;
  };
  await awaitCloudWrite(send, UPLOAD_LIMIT_MS).catch((failure: unknown) => {
    // The upload is stopped, because a file that arrives later would be in no list.
    stop();
    throw failure;
  });
}

async function deleteInCloud(path: string): Promise<void> {
  const [{ firebaseStorage }, { deleteObject, ref }] = await loadFileService();
  await awaitCloudWrite(() => deleteObject(ref(firebaseStorage, path)));
}
