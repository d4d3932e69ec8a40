import { toFields } from "../../../core/rules/cloudValues";
import { canSellWithoutStock } from "../../../core/rules/productCodes";
import { toText } from "../../../core/rules/text";
import { getSelectableVariants, getVariantKey } from "../../../goods/model/selectableVariants";
import { sumStock } from "../../../goods/stock/availableStock";
import type { GoodsLack } from "../checkout/checkoutRecords";
import { getMostToOrder } from "../products/detail/productChoice";
import type { StorefrontProduct } from "../storefrontProps";

/** Reads which goods the store lacked for a refused order. Undefined if it was refused for another reason. */
export function readGoodsLack(error: unknown): GoodsLack | undefined {
  const { productId, variantId, unitsLeft } = toFields(toFields(error).details);
  if (!productId) return undefined;
  return { productId: toText(productId), variantId: toText(variantId), unitsLeft: Number(unitsLeft) || 0 };
}

/** Waits for an answer. If it refuses since the store lacks something, the cart learns that too. */
export async function awaitGoods<Answer>(
  answer: Promise<Answer>,
  learnLack: (lack: GoodsLack) => void,
): Promise<Answer> {
  try {
    return await answer;
  } catch (error) {
    const lack = readGoodsLack(error);
    if (lack) learnLack(lack);
    throw error;
  }
}

/** Returns the products with the stock that the store really has, although the catalog was published with more. */
export function takeAwayLack(products: readonly StorefrontProduct[], lack: GoodsLack): StorefrontProduct[] {
  return products.map((product) => (product.id === lack.productId ? reduceStock(product, lack) : product));
}

function reduceStock(product: StorefrontProduct, { variantId, unitsLeft: stock }: GoodsLack): StorefrontProduct {
  // Dishes are sold without stock, but the ingredients of this one are counted.
  const counted = { ...product, allowSaleWithoutStock: false };
  if (!variantId) return { ...counted, stock, restaurantSoldOut: stock === 0 };
  const others = canSellWithoutStock(product) && { stock: getMostToOrder(product.weightUnit) };
  const variants = product.variants.map((variant) => ({
    ...variant,
    ...(getVariantKey(variant) === variantId ? { stock } : others),
  }));
  return { ...counted, variants, stock: sumStock(getSelectableVariants({ variants })) };
}
