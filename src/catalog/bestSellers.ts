import { toFields } from "../core/rules/cloudValues";
import { toAmount } from "../core/rules/recordAmounts";
import { toText } from "../core/rules/text";
import type { InventoryProduct } from "../goods/model/productRecord";
import { isPublicProduct } from "../goods/model/publicProduct";

/** What sells best, beside the product that the buyer is looking at. */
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

/** Products from other lists may have another of them, so that any shared one tells. */
function listIdentityKeys(product: object | null | undefined): string[] {
  const { id, productId, slug, sku, code, name } = toFields(product);
  const keys = [id, productId, slug, sku, code].map((key) => toText(key).trim()).filter(Boolean);
  return keys.length > 0 ? keys : [toText(name).trim()].filter(Boolean);
}

/** After all others for a product without a place. */
function readRank(product: object): number {
  const { metaCatalogRank, bestSellerRank, catalogRank, salesRank } = toFields(product);
  const ranks = [metaCatalogRank, bestSellerRank, catalogRank, salesRank].map(Number);
  return ranks.find((rank) => Number.isInteger(rank) && rank > 0) ?? Number.MAX_SAFE_INTEGER;
}

function countSold(product: object): number {
  const { soldUnits, unitsSold, totalSold, salesCount } = toFields(product);
  return Math.max(...[soldUnits, unitsSold, totalSold, salesCount].map(toAmount));
}
