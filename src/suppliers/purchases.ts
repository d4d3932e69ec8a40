import { parseNonNegative } from "../core/rules/cloudValues";
import { firstText } from "../core/rules/text";
import { isComponentGroupItem } from "../inventory/model/itemKinds";
import type { InventoryProduct } from "../inventory/model/productRecord";
import type { LocalFirstRecordState } from "../local-first/outboxTypes";
import { buildInventoryDeltas, type InventoryDelta } from "../pos/stock/inventoryDeltas";
import { getSelectableVariants } from "../pos/stock/lineMatching";

interface PurchaseLine {
  productId: string;
  quantity: number;
  unitCost: number;
}

/** Goods that came in from a supplier. */
export interface SupplierPurchaseRecord {
  id: string;
  storeId?: string;
  supplierId: string;
  supplierNameSnapshot: string;
  items: PurchaseLine[];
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
