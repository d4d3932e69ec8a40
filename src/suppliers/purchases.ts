import { parseNonNegative } from "../core/rules/cloudValues";
import { firstText } from "../core/rules/text";
import { isComponentGroupItem } from "../inventory/model/itemKinds";
import type { InventoryProduct } from "../inventory/model/productRecord";
import type { LocalFirstRecordState } from "../local-first/outboxTypes";
import { buildInventoryDeltas, type InventoryDelta } from "../pos/stock/inventoryDeltas";
import { getSelectableVariants } from "../pos/stock/lineMatching";
import type { SupplierInvoiceAsset } from "./invoiceFiles/invoiceAsset";

export interface SupplierPurchaseLine {
  productId: string;
  /** Of a product whose stock its variants hold: which of them came in. */
  variantId?: string;
  /** Of a group of supplies: which of them came in. */
  componentId?: string;
  productName?: string;
  quantity: number;
  unitCost: number;
  subtotal?: number;
}

/** Goods that came in from a supplier, or an invoice that the store only keeps. */
export interface SupplierPurchaseRecord {
  id: string;
  storeId?: string;
  supplierId: string;
  supplierNameSnapshot: string;
  items: SupplierPurchaseLine[];
  total?: number;
  paymentStatus?: "paid" | "credit";
  /** A day, or empty. */
  dueDate?: string;
  invoiceAsset?: SupplierInvoiceAsset | null;
  /** When its file was removed, since it had become too old. */
  invoicePrunedAt?: string;
  notes?: string;
  /** What an invoice without a supplier is for, and when it was paid. */
  contains?: string;
  purchaseDate?: string;
  standaloneInvoice?: true;
  invoiceOnly?: true;
  /** Of the invoice that was scanned: the same one isn't bought twice. */
  invoiceFingerprint?: string;
  createdAt?: string;
  updatedAt?: string;
  localFirst?: LocalFirstRecordState;
}

/**
 * The units that a purchase adds to the products. One whose stock is the sum of its variants or components gets none: the
 * purchase doesn't say which of them came in, and whoever unpacks counts them there.
 */
export function buildPurchaseDeltas(
  { items }: SupplierPurchaseRecord,
  products: readonly InventoryProduct[],
): InventoryDelta[] {
  const counted = products.filter(
    (product) => !isComponentGroupItem(product) && getSelectableVariants(product).length === 0,
  );
  return buildInventoryDeltas(
    counted.map(({ id }) => {
      const quantities = items
        .filter(({ productId }) => productId === id)
        .map(({ quantity }) => parseNonNegative(quantity));
      const stock = quantities.reduce((total, quantity) => total + quantity, 0);
      return { productId: id, before: { stock: 0 }, after: { stock } };
    }),
  );
}

/** What else a product takes from a purchase: what it costs now, and who supplies it. */
export function buildPurchasedProductPatch(
  product: InventoryProduct,
  { items, supplierId, supplierNameSnapshot }: SupplierPurchaseRecord,
): Partial<InventoryProduct> {
  const line = items.findLast(({ productId, unitCost }) => productId === product.id && unitCost > 0);
  return {
    ...(line && { cost: line.unitCost }),
    primarySupplierId: firstText(product.primarySupplierId, supplierId),
    supplierIds: [...new Set([...(product.supplierIds ?? []), supplierId].filter(Boolean))],
    supplierNameSnapshot: firstText(product.supplierNameSnapshot, supplierNameSnapshot),
  };
}
