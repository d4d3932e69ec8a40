import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import { getSelectableVariants, getVariantKey } from "../../../goods/model/selectableVariants";
import { sumStock } from "../../../goods/stock/availableStock";
import type { GoodsLack } from "../checkout/checkoutRecords";
import type { StorefrontProduct } from "../storefrontProps";

/** Reads which goods the store lacked for a refused order. Undefined if it was refused for another reason. */
export function readGoodsLack(error: unknown): GoodsLack | undefined {
  const { productId, variantId, unitsLeft } = toFields(toFields(error).details);
  if (!productId) return undefined;
  return { productId: toText(productId), variantId: toText(variantId), unitsLeft: Number(unitsLeft) || 0 };
}

/** Returns the products with the stock that the store really has, although the catalog was published with more. */
export function takeAwayLack(products: readonly StorefrontProduct[], lack: GoodsLack): StorefrontProduct[] {
  return products.map((product) => (product.id === lack.productId ? reduceStock(product, lack) : product));
}

function reduceStock(product: StorefrontProduct, { variantId, unitsLeft: stock }: GoodsLack): StorefrontProduct {
  // The sold-out mark is needed for products that can be sold without stock.
  if (!variantId) return { ...product, stock, restaurantSoldOut: stock === 0 };
  const variants = product.variants.map((variant) =>
    getVariantKey(variant) === variantId ? { ...variant, stock } : variant,
  );
  return { ...product, variants, stock: sumStock(getSelectableVariants({ variants })) };
}
