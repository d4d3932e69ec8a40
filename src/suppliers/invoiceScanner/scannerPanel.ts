import type { InvoiceScanClient } from "../../core/backend/invoiceScanClient";
import type { TeamProfile } from "../../core/rules/profiles";
import type { ReachableDrawer } from "../../finance/drawer/reachableDrawers";
import type { GoodsToPrice } from "../../goods/model/goodsToPrice";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { PaymentWallet } from "../../sales/records/paymentWallet";
import type { InvoiceDraft } from "../invoiceReader/invoiceDraft";
import type { PurchasePlace } from "../purchaseChoices";
import type { SupplierPurchaseRecord } from "../purchases";
import type { SupplierRecord } from "../supplierRecord";

/** What the page around the scanner provides. */
export interface InvoiceScannerPanelProps {
  backendClient: InvoiceScanClient;
  activeStoreId: string;
  accountOwnerUid: string;
  /** The id of the session of a device that was invited to the account. Empty for others. */
  profileInviteSessionId: string;
  actorProfile: TeamProfile | null;
  inventory: readonly InventoryProduct[];
  suppliers: readonly SupplierRecord[];
  /** Creates a supplier and returns its id. Returns an empty text when that failed, after telling the person why. */
  createSupplier: (name: string) => Promise<string>;
  purchases: readonly SupplierPurchaseRecord[];
  wallets: readonly PaymentWallet[];
  drawers: readonly ReachableDrawer[];
  /** The fingerprints and references of the invoices that the store has already recorded. */
  existingFingerprints: readonly string[];
  isOnline: boolean;
  restaurantMode: boolean;
  /** Sends a product that was restored from a backup to the cloud, which is about to change it. */
  onProductNeededInCloud: (product: InventoryProduct) => Promise<void>;
  onPreparePosDraft: (request: PosDraftRequest) => Promise<void>;
  onApplied: (result: AppliedInvoice) => void;
  /** Opens the given products to set their prices. Missing for people who may not change products. */
  onPriceProducts?: (goods: readonly GoodsToPrice[]) => void;
}

export type MatchType = "code" | "learned" | "exact" | "approximate" | "unmatched" | "manual" | "new";

/** The product of an invoice's line, as the scanner proposes it and a person confirms it. */
export interface InvoiceLineMapping {
  lineId: string;
  productId: string;
  variantId: string;
  /** The id of the supply, for a product that is a group of supplies. */
  componentId: string;
  /** True when a new product should be created for the line. */
  createNewExplicit: boolean;
  associationConfirmed: boolean;
  /** True when the line's codes should be added to the product. */
  codesConfirmed: boolean;
  matchType: MatchType;
  matchConfidence: number;
  matchReason: string;
  matchAmbiguous: boolean;
  learnedConfirmations: number;
  /** How many units one of the invoice's brings, as somebody types it. */
  unitsPerPackage: string;
  /** True once somebody has answered that, now or for an earlier invoice. The answer can always be corrected. */
  wasPackage: boolean;
}

/** An invoice that becomes a cart. Each line and its product have the same position in the two lists. */
export interface PosDraftRequest {
  draft: Pick<InvoiceDraft, "documentNumber"> & { lines: readonly PosDraftLine[] };
  mappings: readonly Pick<InvoiceLineMapping, "productId" | "variantId" | "createNewExplicit">[];
}

interface PosDraftLine {
  quantity: number | null;
  barcode: string;
  sku: string;
}

/** The cloud's answer after it has recorded an invoice. */
export interface AppliedInvoice {
  ok?: boolean;
  sourceId?: string;
  posDraft?: { cart?: PreparedCartItem[] };
  dispatched?: DispatchedGoods[];
  /** The goods that came in with the invoice. The device adds them to the cloud's answer. */
  received?: PurchasePlace[];
  /** Products that were created from the invoice's lines. They are sold at their cost until somebody sets a price. */
  newProducts?: { productId: string; name: string }[];
  /** Known goods that cost as much as they are sold for, or more. Functions of before this was told don't list them. */
  dearerProducts?: DearerProduct[];
}

/** A product, or one of its sizes. */
export interface DearerProduct extends Required<GoodsToPrice> {
  name: string;
  price: number;
}

/** Goods that left the store with the invoice. */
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
