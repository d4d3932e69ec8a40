import { httpsCallable } from "firebase/functions";
import { ref, uploadBytes } from "firebase/storage";
import { createInvoiceScanClient } from "../../src/core/backend/invoiceScanClient";
import type { InvoiceApplyLine, InvoiceApplyRequest } from "../../src/suppliers/invoiceScanner/scanRequests";
import type { PlainRecord } from "../firestore/values";
import type { Backend } from "../startBackend";
import { type Client, connectClient } from "./connectClient";
import { withStore } from "./storeData";

/** Returns the id of a scan. The same number always stands for the same invoice. */
export const nameScan = (number: number) => `scan-${String(number).padStart(20, "0")}`;
export const fingerprintOf = (number: number) => String(number).padStart(64, "a");

export const createLine = (line: Partial<InvoiceApplyLine>): InvoiceApplyLine => ({
  lineId: "line-1",
  productId: "",
  variantId: "",
  componentId: "",
  createNewExplicit: false,
  matchType: "manual",
  associationConfirmed: true,
  codesConfirmed: true,
  variantConfirmed: true,
  applyCodesExplicit: true,
  productName: "Café molido",
  sku: "",
  barcode: "",
  quantity: 1,
  unitPrice: 0,
  discount: 0,
  taxAmount: 0,
  unitCost: line.unitPrice ?? 0,
  lineTotal: (line.quantity ?? 1) * (line.unitPrice ?? 0) - (line.discount ?? 0),
  ...line,
});

/** Connects somebody who has a store "s1" and scans invoices in it. */
export async function openScanner(backend: Backend, email: string) {
  const device = await connectClient(backend, { email });
  await withStore(backend, device.uid, (account) => {
    account.set("stores", "s1", { name: "El Faro" });
    account.set("suppliers", "roble", { storeId: "s1", name: "El Roble", status: "active" });
  });
  return connectScanner(device);
}

/**
 * Returns functions for scanning with a device. If the device isn't the owner's, `ownerUid` says whose account it works
 * in.
 */
export function connectScanner(device: Client, ownerUid = device.uid) {
  const scope = { storeId: "s1", accountOwnerUid: ownerUid, ownerUid, profileId: "" };
  const client = createInvoiceScanClient({ functionsInstance: device.functions, callableFactory: httpsCallable });

  const findPath = (number: number) => `invoiceScannerSources/${ownerUid}/s1/2026/${nameScan(number)}/source.bin`;

  /** Uploads the invoice's file. Tests change its description to have it refused. */
  async function upload(number: number, { contentType = "application/pdf", ...changes }: Record<string, string> = {}) {
    const storagePath = findPath(number);
    const customMetadata = {
      ownerUid,
      storeId: "s1",
      scanId: nameScan(number),
      documentFingerprint: fingerprintOf(number),
      retentionExpiresAt: "2099-01-01T00:00:00.000Z",
      ...changes,
    };
    await uploadBytes(ref(device.storage, storagePath), new Uint8Array(9), { contentType, customMetadata });
    return { ...scope, storagePath, scanId: nameScan(number), documentFingerprint: customMetadata.documentFingerprint };
  }

  const scan = async (number: number, changes?: Record<string, string>) =>
    client.registerSource(await upload(number, changes));

  /** Applies an invoice with these lines. It is an incoming one, unless `changes` say otherwise. */
  function apply(number: number, lines: Partial<InvoiceApplyLine>[], changes: PlainRecord = {}) {
    const rows = lines.map(createLine);
    const total = rows.reduce((sum, { lineTotal }) => sum + lineTotal, 0);
    const request: InvoiceApplyRequest = {
      ...scope,
      confirmed: true,
      scanId: nameScan(number),
      direction: "inbound",
      mode: "inbound",
      lines: rows,
      totals: { subtotal: total, discount: 0, tax: 0, total },
      invoice: {
        documentType: "invoice",
        documentNumber: `FE-${number}`,
        issueDate: "2026-05-02",
        currency: "COP",
        cufe: "",
        issuer: { name: "El Roble", taxId: "900123456" },
      },
      supplierId: "roble",
      supplierNameSnapshot: "El Roble",
      accountingAction: "none",
      purchaseDate: "2026-05-02",
      dueDate: "",
      shiftId: "",
      reconcileTargetType: "sale",
      reconcileTargetId: "",
    };
    return client.applyConfirmed<PlainRecord>({ ...request, ...changes });
  }
  return { ...client, device, scope, findPath, upload, scan, apply };
}
