import type { InvoiceScanScope } from "../../core/backend/invoiceScanClient";
import type { InvoiceDraft } from "../invoiceReader/invoiceDraft";
import type { InvoiceDirection } from "../invoiceReader/limits";
import type { InvoiceLineMapping, InvoiceScannerPanelProps } from "./scannerPanel";

type ScopeSource = Pick<InvoiceScannerPanelProps, "activeStoreId" | "accountOwnerUid" | "actorProfile">;

/** Returns the fields that every request begins with. */
export function getScanScope({ activeStoreId, accountOwnerUid, actorProfile }: ScopeSource): InvoiceScanScope {
  const profileId = actorProfile?.id.trim() ?? "";
  return { storeId: activeStoreId, accountOwnerUid, ownerUid: accountOwnerUid, profileId };
}

/** What an invoice does to the store. Only "inbound" is a purchase. */
export type ApplicationMode = "inbound" | "inventory_only" | "prepare_pos" | "reconcile";

/** Registers a file that the scanner has sent to the cloud as one of the store's originals. */
export interface RegisterSourceRequest extends InvoiceScanScope {
  storagePath: string;
  documentFingerprint: string;
  scanId: string;
}

export interface CloudReadingRequest extends InvoiceScanScope {
  sourceId: string;
  scanId: string;
  /** The confidence of the reading on the device, from 0 to 1. */
  localConfidence: number;
}

/** A reviewed invoice for the cloud to record. It does so once for each scan. */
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
  /** The days of the purchase and of the debt, as yyyy-mm-dd. Without a debt the second one is empty. */
  purchaseDate: string;
  dueDate: string;
  /** The account that pays it. Pages of before this was asked don't name it. */
  walletId?: string;
  /** The turn whose drawer pays it; empty for none. */
  shiftId: string;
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
  /** True when the line has a code and somebody has confirmed that it is the product's. */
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
  /**
   * How many units one of the invoice's brings; the line is counted in units already. Missing in lines that can't name
   * packages, and from pages of before this was asked.
   */
  unitsPerPackage?: number;
  /** The codes of a package, which aren't its units'. */
  packageCodes?: string[];
}

/** The file of an invoice in the cloud, as the history lists it. */
export interface InvoiceScannerSource {
  sourceId: string;
  /** The state of the file, such as "active", "deleted" or "expired". */
  status: string;
  contentType: string;
  sizeBytes: number;
  createdAt: string;
  expiresAt: string;
  /** True when the file was sent for a reading by the cloud. */
  cloudOcrUsed: boolean;
}

/**
 * Returns the id for the goods that left the store with an invoice. The cloud and the log of the sending device use the
 * same one.
 */
export const getDispatchId = (scanId: string) => `invoice-scan:${scanId}`;
