import { toFields } from "../core/rules/cloudValues";
import { toAmount } from "../core/rules/recordAmounts";
import { toText } from "../core/rules/text";
import type { InventoryProduct } from "../goods/model/productRecord";
import { isPublicProduct } from "../goods/model/publicProduct";

/** Lists the best-selling products, without the one that the buyer is looking at. */
export function listBestSellerProducts<Product extends InventoryProduct>(
  products: readonly Product[],
  current?: object | null,
  { limit = 10 }: { limit?: number } = {},
): Product[] {
  const currentKeys = new Set(listIdentityKeys(current));
  return products
    .filter((product) => isPublicProduct(product) && !listIdentityKeys(product).some((key) => currentKeys.has(key)))
    .map((product) => ({ product, rank: readRank(product), sold: countSold(product) }))
    .sort((one, other) => one.rank - other.rank || other.sold - one.sold)
    .slice(0, Math.max(0, Math.floor(limit)))
    .map(({ product }) => product);
}

/** Lists all keys of a product. In another list the product may have only some of them, so one shared key is enough. */
function listIdentityKeys(product: object | null | undefined): string[] {
  const { id, productId, slug, sku, code, name } = toFields(product);
  const keys = [id, productId, slug, sku, code].map((key) => toText(key).trim()).filter(Boolean);
  return keys.length > 0 ? keys : [toText(name).trim()].filter(Boolean);
}

/** Returns the product's rank. Products without one come last. */
function readRank(product: object): number {
  const { metaCatalogRank, bestSellerRank, catalogRank, salesRank } = toFields(product);
  const ranks = [metaCatalogRank, bestSellerRank, catalogRank, salesRank].map(Number);
  return ranks.find((rank) => Number.isInteger(rank) && rank > 0) ?? Number.MAX_SAFE_INTEGER;
}

function countSold(product: object): number {
  const { soldUnits, unitsSold, totalSold, salesCount } = toFields(product);
  return Math.max(...[soldUnits, unitsSold, totalSold, salesCount].map(toAmount));
}
