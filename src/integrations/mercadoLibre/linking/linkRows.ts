import { firstText, nameOrDefault } from "../../../core/rules/text";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../../goods/model/selectableVariants";
import { getLineAvailableStock } from "../../../goods/stock/lineAvailability";

/** Something with its own stock: a variant, or a product without variants. */
export interface ProductLinkRow {
  key: string;
  /** The id of the variant. Empty for a product without variants. */
  quorviVariantId: string;
  label: string;
  /** The shop's own code for it. Most shops only have its barcode. */
  sku: string;
  /** The stock that is sent to the marketplace. */
  stock: number;
}

/** Lists the rows of a product. `inventory` is needed for the stock of products that are made of others. */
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
