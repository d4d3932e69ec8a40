import type { InvoiceScanClient } from "../../core/backend/invoiceScanClient";
import type { TeamProfile } from "../../core/rules/profiles";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { InvoiceDraft } from "../invoiceReader/invoiceDraft";
import type { SupplierPurchaseRecord } from "../purchases";
import type { SupplierRecord } from "../supplierRecord";

/** What the page around the scanner gives it. */
export interface InvoiceScannerPanelProps {
  backendClient: InvoiceScanClient;
  activeStoreId: string;
  accountOwnerUid: string;
  /** Of a device that was invited to the account; else empty. */
  profileInviteSessionId: string;
  actorProfile: TeamProfile | null;
  inventory: readonly InventoryProduct[];
  suppliers: readonly SupplierRecord[];
  /** Gives the id of somebody new, or an empty one after saying why there is none. */
  createSupplier: (name: string) => Promise<string>;
  purchases: readonly SupplierPurchaseRecord[];
  /** Of invoices that the store has recorded already; their references too. */
  existingFingerprints: readonly string[];
  isOnline: boolean;
  restaurantMode: boolean;
  /** Brings a product there that came back from a backup: the cloud is about to change it. */
  onProductNeededInCloud: (product: InventoryProduct) => Promise<void>;
  onPreparePosDraft: (request: PosDraftRequest) => Promise<void>;
  onApplied: (result: AppliedInvoice) => void;
  /** Leads to them. Missing for whoever may not change products. */
  onPriceProducts?: (productIds: readonly string[]) => void;
}

export type MatchType = "code" | "learned" | "exact" | "approximate" | "unmatched" | "manual" | "new";

/** Which product an invoice's line is, as the scanner proposes it and a person confirms it. */
export interface InvoiceLineMapping {
  lineId: string;
  productId: string;
  variantId: string;
  /** Of a group of supplies: which of them. */
  componentId: string;
  /** A product is to be made of the line. */
  createNewExplicit: boolean;
  associationConfirmed: boolean;
  /** The line's codes become the product's. */
  codesConfirmed: boolean;
  matchType: MatchType;
  matchConfidence: number;
  matchReason: string;
  matchAmbiguous: boolean;
  learnedConfirmations: number;
}

/** An invoice that becomes a cart: its lines and their products stand at the same places. */
export interface PosDraftRequest {
  draft: Pick<InvoiceDraft, "documentNumber"> & { lines: readonly PosDraftLine[] };
  mappings: readonly Pick<InvoiceLineMapping, "productId" | "variantId" | "createNewExplicit">[];
}

interface PosDraftLine {
  quantity: number | null;
  barcode: string;
  sku: string;
}

/** What the cloud answers once it has recorded an invoice. */
export interface AppliedInvoice {
  ok?: boolean;
  sourceId?: string;
  posDraft?: { cart?: PreparedCartItem[] };
  dispatched?: DispatchedGoods[];
  /** Made of the invoice's lines. They are sold at what they cost until somebody gives them a price. */
  newProducts?: { productId: string; name: string }[];
}

/** What left the shelf with the invoice. */
export interface DispatchedGoods extends Pick<InvoiceLineMapping, "productId" | "componentId"> {
  name: string;
  quantity: number;
  documentNumber: string;
}

export interface PreparedCartItem {
  sourceLineIds?: string[];
  productId: string;
  variantId?: string;
  name: string;
  quantity: number;
  invoiceUnitPrice: number;
  barcode?: string;
}
