import { roundMoney } from "../core/rules/money";
import { toAmount, withoutDust } from "../core/rules/recordAmounts";
import { firstText } from "../core/rules/text";
import type { InventoryProduct } from "../goods/model/productRecord";
import { findProductById } from "../goods/stock/findProduct";
import type { LocalFirstRecordState } from "../local-first/outboxTypes";
import type { SupplierInvoiceAsset } from "./invoiceFiles/invoiceAsset";
import { findPurchaseChoice, type PurchasePlace } from "./purchaseChoices";
import {
  getSupplierName,
  normalizeSupplierText,
  readText,
  SUPPLIER_PAYMENT_STATUS,
  type SupplierRecord,
  standaloneInvoiceSupplierName,
} from "./supplierRecord";

/**
 * One line of a purchase. It also names the variant, or the component of a group of supplies, when the stock is counted
 * there.
 */
export interface SupplierPurchaseLine extends PurchasePlace {
  productName?: string;
  quantity: number;
  unitCost: number;
  subtotal?: number;
  /** True when the units came as a stock lot of their own. */
  isLot?: boolean;
  /** What the product cost before this line changed that. */
  replacedCost?: number;
}

/** Goods that were bought from a supplier, or an invoice that the store only keeps. */
export interface SupplierPurchaseRecord {
  id: string;
  storeId?: string;
  supplierId: string;
  supplierNameSnapshot: string;
  items: SupplierPurchaseLine[];
  total?: number;
  paymentStatus?: "paid" | "credit";
  /** The day on which the debt is due, or an empty text. */
  dueDate?: string;
  invoiceAsset?: SupplierInvoiceAsset | null;
  /** The time when the invoice's file was deleted because of its age. */
  invoicePrunedAt?: string;
  notes?: string;
  /** For an invoice without a supplier: what it is for. The next field tells when it was paid. */
  contains?: string;
  purchaseDate?: string;
  standaloneInvoice?: true;
  invoiceOnly?: true;
  /** The fingerprint of the scanned invoice. It prevents the same invoice from being recorded twice. */
  invoiceFingerprint?: string;
  /** Identifies the invoice too, because the fingerprints of its photo and its XML file can differ. */
  invoiceReference?: string;
  /** The day of issue on the scanned invoice. The invoice belongs to that year, whenever the goods came in. */
  invoiceDate?: string;
  /** "cancelled" for a purchase that was taken back. Missing for all others. */
  status?: string;
  canceledAt?: string;
  canceledByProfileName?: string;
  createdAt?: string;
  updatedAt?: string;
  localFirst?: LocalFirstRecordState;
}

/** A line as a form or an older record gives it. */
export interface SupplierPurchaseLineInput extends Partial<PurchasePlace> {
  productName?: string;
  quantity?: number | string;
  unitCost?: number | string;
  /** The unit cost in older records. */
  cost?: number | string;
}

export interface SupplierPurchaseInput extends Partial<Omit<SupplierPurchaseRecord, "items" | "paymentStatus">> {
  items?: readonly SupplierPurchaseLineInput[];
  paymentStatus?: string;
  /** The kind of payment in older records. */
  purchaseType?: string;
}

export function normalizeSupplierPurchaseLine(
  line: SupplierPurchaseLineInput = {},
  inventory: readonly InventoryProduct[] = [],
): SupplierPurchaseLine {
  const place = readPlace(line);
  const known = findPurchaseChoice(inventory, place) ?? findProductById(inventory, place.productId);
  const quantity = toAmount(line.quantity);
  const unitCost = toAmount(line.unitCost ?? line.cost ?? known?.cost);
  return {
    ...place,
    productName: normalizeSupplierText(line.productName || known?.name || "Producto"),
    quantity,
    unitCost,
    subtotal: roundMoney(quantity * unitCost),
  };
}

function readPlace({ productId, variantId, componentId }: Partial<PurchasePlace>): PurchasePlace {
  const [variant, component] = [readText(variantId), readText(componentId)];
  return {
    productId: readText(productId),
    ...(variant && { variantId: variant }),
    ...(component && { componentId: component }),
  };
}

interface PurchaseContext {
  suppliers?: readonly SupplierRecord[];
  inventory?: readonly InventoryProduct[];
  fallbackStoreId?: string;
}

export function normalizeSupplierPurchase(
  input: SupplierPurchaseInput = {},
  { suppliers = [], inventory = [], fallbackStoreId = "" }: PurchaseContext = {},
): SupplierPurchaseRecord {
  const isStandalone = Boolean(input.standaloneInvoice || input.invoiceOnly);
  const supplierId = isStandalone ? "" : readText(input.supplierId);
  const supplier = suppliers.find(({ id }) => supplierId && id === supplierId);
  const items = isStandalone ? [] : readLines(input.items, inventory);
  const sum = withoutDust(items.reduce((total, { subtotal = 0 }) => total + subtotal, 0));
  const { CREDIT, PAID } = SUPPLIER_PAYMENT_STATUS;
  return {
    id: readText(input.id),
    storeId: readText(input.storeId || fallbackStoreId),
    supplierId,
    supplierNameSnapshot: isStandalone
      ? standaloneInvoiceSupplierName
      : getSupplierName(supplier, input.supplierNameSnapshot || undefined),
    items,
    total: isStandalone ? 0 : toAmount(input.total || sum),
    paymentStatus: readText(input.paymentStatus ?? input.purchaseType) === CREDIT ? CREDIT : PAID,
    dueDate: readText(input.dueDate),
    invoiceAsset: input.invoiceAsset ?? null,
    notes: readText(input.notes || input.contains, 300),
    createdAt: readText(input.createdAt),
    updatedAt: readText(input.updatedAt),
    ...(input.invoiceFingerprint && { invoiceFingerprint: input.invoiceFingerprint }),
    ...(input.invoiceReference && { invoiceReference: input.invoiceReference }),
    ...(input.invoiceDate && { invoiceDate: input.invoiceDate }),
    ...(isStandalone && {
      contains: readText(input.contains || input.notes, 300),
      purchaseDate: firstText(input.purchaseDate, input.createdAt),
      standaloneInvoice: true,
      invoiceOnly: true,
    }),
  };
}

function readLines(items: unknown, inventory: readonly InventoryProduct[]): SupplierPurchaseLine[] {
  const lines: SupplierPurchaseLineInput[] = Array.isArray(items) ? items : [];
  return lines
    .map((line) => normalizeSupplierPurchaseLine(line, inventory))
    .filter(({ productId, quantity }) => productId && quantity > 0);
}
