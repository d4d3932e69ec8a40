import type { InvoiceApplyRequest } from "../../src/suppliers/invoiceScanner/scanRequests";
import type { MoneySource } from "../../src/suppliers/purchaseMoney";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import { changeRefused, type PlainDocuments } from "../plainDocuments";
import type { Right } from "../rights/profileRights";
import { countInMoneyOf } from "../storeMoney";
import type { StorePlace } from "../storePlace";

/**
 * What the cloud remembers of scanned invoices, in the store's account:
 *
 * | document                       | content                                                                      |
 * |--------------------------------|------------------------------------------------------------------------------|
 * | `invoice_scans/{scanId}`       | The file that was read, and what the store did with the invoice.             |
 * | `invoice_product_matches/{id}` | The product that a line stood for, and how often people have confirmed it.   |
 */
const SCANS = "invoice_scans";

export interface ScannedInvoice extends PlainRecord {
  /** The id of the scan, which also names its original file. */
  id: string;
  storeId: string;
  /** A fingerprint that is the same for every reading of one invoice. */
  fingerprint: string;
  original: ScannedOriginal;
  /** When the photo was read again in the cloud. Empty if it never was. */
  cloudReadAt: string;
  /** What was done with the invoice. Missing until somebody has confirmed it. */
  application?: ScanApplication;
}

export interface ScannedOriginal extends PlainRecord {
  path: string;
  contentType: string;
  sizeBytes: number;
  createdAt: string;
  expiresAt: string;
  /** The account that sent the file. It may delete the file until the invoice is applied. */
  uploadedBy: string;
}

export interface ScanApplication extends PlainRecord {
  /** The request that was confirmed, without the file. */
  invoice: PlainRecord & Pick<InvoiceApplyRequest, "mode" | "invoice">;
  appliedAt: string;
  /** The answer to the request. It is given again when the same request is repeated. */
  answer: PlainRecord;
}

/** A store, opened for somebody who has the rights that a request needs. */
export interface ScannerStore extends StorePlace {
  call: FunctionCall;
  account: PlainDocuments;
  settings: PlainRecord;
  /** The profile that is working, according to the device. */
  profileId: string;
  /** What pays, according to the device. A repeated request can name something else. */
  source: Required<MoneySource>;
  now: string;
}

export function openScannerStore(request: PlainRecord, call: FunctionCall, rights: readonly Right[]): ScannerStore {
  const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
  if (!place.storeId || !call.actsForStore(place, rights)) throw changeRefused();
  const account = call.accountDocuments(place.ownerUid);
  const settings = account.get("stores", place.storeId);
  if (!settings) throw new ServiceError("NOT_FOUND", "Esta tienda ya no existe.");
  countInMoneyOf(settings);
  const source = { walletId: readText(request, "walletId"), shiftId: readText(request, "shiftId") };
  return { ...place, call, account, settings, profileId: readText(request, "profileId"), source, now: call.now };
}

/** Reads the id of a scan, which the device makes once for each scan. */
export function readScanId(request: PlainRecord): string {
  const scanId = readText(request, "scanId");
  if (/^[\w-]{16,160}$/.test(scanId)) return scanId;
  throw new ServiceError("INVALID_ARGUMENT", "El escaneo no es válido. Vuelve a capturar la factura.");
}

export function findScan({ account, storeId }: ScannerStore, scanId: string): ScannedInvoice | undefined {
  const scan = account.get(SCANS, scanId) as ScannedInvoice | undefined;
  if (scan && scan.storeId !== storeId) throw changeRefused();
  return scan;
}

export function requireScan(store: ScannerStore, scanId: string): ScannedInvoice {
  const scan = findScan(store, scanId);
  if (scan) return scan;
  throw new ServiceError("NOT_FOUND", "No encontramos el original de esta factura. Vuelve a capturarla.");
}

export function saveScan({ account }: ScannerStore, scan: ScannedInvoice): void {
  account.set(SCANS, scan.id, scan);
}

/** Lists the newest files first, starting after `last`. */
export function listNewestScans(
  { account, storeId }: ScannerStore,
  { last, limit }: { last: ScannedInvoice | undefined; limit: number },
): ScannedInvoice[] {
  const after = last && { key: last.id, time: last.original.createdAt };
  const page = account.findPage(SCANS, { storeId }, { newestBy: "original.createdAt", after, limit });
  return page.map(([, scan]) => scan as ScannedInvoice);
}

/**
 * Lists scans that may be of the same invoice: those with its fingerprint, and those applied whose invoice has the same
 * date.
 */
export function findLikelyScans(
  { account, storeId }: ScannerStore,
  { fingerprint, issueDate }: { fingerprint: string; issueDate: string },
): ScannedInvoice[] {
  const ofDay = issueDate && account.find(SCANS, { storeId, "application.invoice.invoice.issueDate": issueDate });
  return [...account.find(SCANS, { storeId, fingerprint }), ...(ofDay || [])].map(([, scan]) => scan as ScannedInvoice);
}
