import type { InvoiceScanScope } from "../../core/backend/invoiceScanClient";
import type { InvoiceDraft } from "../invoiceReader/invoiceDraft";
import type { InvoiceDirection } from "../invoiceReader/limits";
import type { InvoiceLineMapping, InvoiceScannerPanelProps } from "./scannerPanel";

type ScopeSource = Pick<InvoiceScannerPanelProps, "activeStoreId" | "accountOwnerUid" | "actorProfile">;

/** At the head of every request. */
export function getScanScope({ activeStoreId, accountOwnerUid, actorProfile }: ScopeSource): InvoiceScanScope {
  const profileId = actorProfile?.id.trim() ?? "";
  return { storeId: activeStoreId, accountOwnerUid, ownerUid: accountOwnerUid, profileId };
}

/** What an invoice does to the store. Only what comes in is a purchase. */
export type ApplicationMode = "inbound" | "inventory_only" | "prepare_pos" | "reconcile";

/** A file that the scanner has sent to the cloud becomes one of the store's originals. */
export interface RegisterSourceRequest extends InvoiceScanScope {
  storagePath: string;
  documentFingerprint: string;
  scanId: string;
}

export interface CloudReadingRequest extends InvoiceScanScope {
  sourceId: string;
  scanId: string;
  /** 0 to 1, of the reading on the device. */
  localConfidence: number;
}

/** A reviewed invoice, as the cloud records it: once for each scan. */
export interface InvoiceApplyRequest extends InvoiceScanScope {
  confirmed: true;
  scanId: string;
  direction: InvoiceDirection;
  mode: ApplicationMode;
  lines: InvoiceApplyLine[];
  totals: { subtotal: number; discount: number; tax: number; total: number };
  invoice: Pick<InvoiceDraft, "documentType" | "documentNumber" | "issueDate" | "currency" | "cufe" | "issuer">;
  supplierId: string;
  supplierNameSnapshot: string;
  accountingAction: "payable" | "finance" | "none";
  /** Days, as yyyy-mm-dd. Without a debt none is due. */
  purchaseDate: string;
  dueDate: string;
  reconcileTargetType: "sale" | "order";
  reconcileTargetId: string;
}

export interface InvoiceApplyLine
  extends Pick<
    InvoiceLineMapping,
    | "lineId"
    | "productId"
    | "variantId"
    | "componentId"
    | "createNewExplicit"
    | "matchType"
    | "associationConfirmed"
    | "codesConfirmed"
  > {
  variantConfirmed: boolean;
  /** The line has a code, and somebody confirmed that it is the product's. */
  applyCodesExplicit: boolean;
  productName: string;
  sku: string;
  barcode: string;
  quantity: number;
  unitCost: number;
  unitPrice: number;
  discount: number;
  taxAmount: number;
  lineTotal: number;
}

/** An invoice's file in the cloud, as the history lists it. */
export interface InvoiceScannerSource {
  sourceId: string;
  /** "active", "deleted", "expired" … */
  status: string;
  contentType: string;
  sizeBytes: number;
  createdAt: string;
  expiresAt: string;
  /** It was sent for another reading. */
  cloudOcrUsed: boolean;
}

/** Names what left the shelf with an invoice, in the cloud and in the log of the device that sent it. */
export const getDispatchId = (scanId: string) => `invoice-scan:${scanId}`;
