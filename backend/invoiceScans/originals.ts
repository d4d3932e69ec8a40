import { slugifyKeepingCase } from "../../src/core/rules/text";
import type { InvoiceScannerSource } from "../../src/suppliers/invoiceScanner/scanRequests";
import { ServiceError } from "../errors";
import { deleteFile, getStoredFile, type StoredFile } from "../files/storedFiles";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readText } from "../plainData";
import { changeRefused } from "../plainDocuments";
import { invoiceOriginalsKeeper } from "../rights/profileRights";
import {
  findScan,
  listNewestScans,
  readScanId,
  requireScan,
  type ScannedInvoice,
  type ScannerStore,
  saveScan,
} from "./scannedInvoices";

/**
 * The files from which invoices were read. Devices upload them to a path of their own and then register them here. The
 * status of a file:
 *
 *     active → deleted, by hand
 *            → expired, two years later
 */

/** Registers a file that has been uploaded, if its own metadata matches what the request says. */
export function registerOriginal(store: ScannerStore, request: PlainRecord): PlainRecord {
  const scanId = readScanId(request);
  const path = readText(request, "storagePath");
  const fingerprint = readText(request, "documentFingerprint").toLowerCase();
  const file = findFile(store, path);
  if (!file) throw new ServiceError("NOT_FOUND", "El archivo de la factura no llegó a la nube. Inténtalo de nuevo.");
  if (!/^[\da-f]{64}$/.test(fingerprint) || !isOriginalOf(store, { scanId, path, fingerprint }, file)) {
    throw new ServiceError("INVALID_ARGUMENT", "El archivo no corresponde a la factura escaneada.");
  }
  const known = findScan(store, scanId);
  if (known?.application) return { sourceId: scanId };
  saveScan(store, {
    id: scanId,
    storeId: store.storeId,
    fingerprint,
    cloudReadAt: known?.cloudReadAt ?? "",
    original: {
      path,
      contentType: file.headers.contentType ?? "",
      sizeBytes: file.size,
      createdAt: file.timeCreated,
      expiresAt: file.metadata.retentionExpiresAt ?? "",
      uploadedBy: store.call.requireCaller().uid,
    },
  });
  return { sourceId: scanId };
}

const findFile = ({ call }: ScannerStore, name: string) => getStoredFile(call.draft, { bucket: call.bucket, name });

interface ClaimedOriginal {
  scanId: string;
  path: string;
  fingerprint: string;
}

function isOriginalOf({ ownerUid, storeId }: ScannerStore, claimed: ClaimedOriginal, file: StoredFile): boolean {
  const scan = slugifyKeepingCase(claimed.scanId, 110);
  const [folder, owner, storeFolder, year = "", scanFolder, name, ...rest] = claimed.path.split("/");
  const { metadata } = file;
  return (
    folder === "invoiceScannerSources" &&
    [owner, metadata.ownerUid, file.ownerUid].every((uid) => uid === ownerUid) &&
    [storeFolder, metadata.storeId].every((id) => id === storeId) &&
    /^\d{4}$/.test(year) &&
    [scanFolder, metadata.scanId].every((id) => id === scan) &&
    name === "source.bin" &&
    rest.length === 0 &&
    metadata.documentFingerprint === claimed.fingerprint &&
    Number.isFinite(Date.parse(metadata.retentionExpiresAt ?? ""))
  );
}

const LONGEST_PAGE = 100;

/** Lists the scanned files, newest first. */
export function listOriginals(store: ScannerStore, request: PlainRecord): PlainRecord {
  const pageSize = Math.min(LONGEST_PAGE, Math.max(1, Math.floor(readNumber(request, "pageSize")) || 25));
  const cursor = readText(request, "cursor");
  const last = cursor ? findScan(store, cursor) : undefined;
  if (cursor && !last) return { sources: [], nextCursor: "" };
  const scans = listNewestScans(store, { last, limit: pageSize + 1 });
  const page = scans.slice(0, pageSize);
  return {
    sources: page.map((scan) => ({ ...describeOriginal(store, scan) })),
    nextCursor: scans.length > pageSize ? (page.at(-1)?.id ?? "") : "",
  };
}

function describeOriginal(store: ScannerStore, scan: ScannedInvoice): InvoiceScannerSource {
  const { contentType, sizeBytes, createdAt, expiresAt } = scan.original;
  const status = getOriginalStatus(store, scan);
  return {
    sourceId: scan.id,
    status,
    contentType,
    sizeBytes,
    createdAt,
    expiresAt,
    cloudOcrUsed: scan.cloudReadAt !== "",
  };
}

/** Looks for the file itself, since a device that can't reach this function deletes only the file. */
function getOriginalStatus(store: ScannerStore, { original }: ScannedInvoice) {
  if (Date.parse(original.expiresAt) <= Date.parse(store.now)) return "expired";
  return findFile(store, original.path) ? "active" : "deleted";
}

/** Returns the scan, and refuses when its file has expired or was deleted. */
export function requireOriginal(store: ScannerStore, sourceId: string): ScannedInvoice {
  const scan = requireScan(store, sourceId);
  const status = getOriginalStatus(store, scan);
  if (status === "active") return scan;
  const reason = status === "expired" ? "venció y ya no se conserva" : "ya fue eliminado";
  throw new ServiceError("FAILED_PRECONDITION", `El original de esta factura ${reason}.`, {
    reason: `original-${status}`,
  });
}

/**
 * Deletes the file, but keeps what was read from it. Whoever scanned an invoice may delete its file until the invoice
 * is applied.
 */
export function deleteOriginal(store: ScannerStore, request: PlainRecord): PlainRecord {
  const { call } = store;
  const sourceId = readText(request, "sourceId");
  const scan = requireScan(store, sourceId);
  const isOwnAttempt = !scan.application && scan.original.uploadedBy === call.requireCaller().uid;
  if (!isOwnAttempt && !call.actsForStore(store, [invoiceOriginalsKeeper])) throw changeRefused();
  const { path: name } = scan.original;
  if (findFile(store, name)) deleteFile(call.draft, call.caller, { bucket: call.bucket, name });
  return { sourceId, status: "deleted" };
}
