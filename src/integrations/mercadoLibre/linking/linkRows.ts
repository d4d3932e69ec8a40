import { firstText, nameOrDefault } from "../../../core/rules/text";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../../goods/model/selectableVariants";
import { getLineAvailableStock } from "../../../goods/stock/lineAvailability";

/** What has stock of its own: a variant, or a product without variants. */
export interface ProductLinkRow {
  key: string;
  /** Empty for a product without variants. */
  quorviVariantId: string;
  label: string;
  /** By what the shop calls it. Most shops have nothing but its barcode. */
  sku: string;
  /** As the marketplace is told it. */
  stock: number;
}

/** The inventory says what there is of a product that is made of others. */
export function listProductLinkRows(
  product: InventoryProduct,
  inventory: readonly InventoryProduct[],
): ProductLinkRow[] {
  const describe = (item: Pick<InventoryProduct, "sku" | "code" | "barcode">, variantId: string) => ({
    quorviVariantId: variantId,
    sku: firstText(item.sku, item.code, item.barcode),
    stock: Math.floor(getLineAvailableStock(product, { productId: product.id, variantId }, inventory)),
  });
  const variants = getSelectableVariants(product);
  if (variants.length === 0) {
    return [{ key: "__base__", label: nameOrDefault(product.name, "Producto base"), ...describe(product, "") }];
  }
  return variants.map((variant) => {
    const key = getVariantKey(variant);
    return { key, label: variant.name.trim(), ...describe(variant, key) };
  });
}
