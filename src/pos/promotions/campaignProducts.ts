import { roundAmount } from "../../core/rules/recordAmounts";
import { toText } from "../../core/rules/text";
import { type DearerSize, listDearerSizes } from "../../goods/menu/sizePrices";
import { isRegularProductItem } from "../../goods/model/itemKinds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { normalizePromotionKey, slugifyCampaignKey } from "./promotionCampaigns";

/** Products that a campaign can be about, by the keys that it uses for them. */
export type CampaignProducts = ReadonlyMap<string, InventoryProduct>;

export function indexCampaignProducts(inventory: readonly InventoryProduct[]): CampaignProducts {
  const products = inventory.filter(isRegularProductItem);
  return new Map(products.map((product) => [normalizePromotionKey(product.id), product]));
}

export interface CampaignCategory {
  id: string;
  name: string;
}

/** Thousands of products name few categories: only those are read as campaigns do. */
export function listInventoryCategoryOptions(products: CampaignProducts): CampaignCategory[] {
  const names = new Map<string, string>();
  for (const { categoryId, categoryName, category } of products.values()) {
    const written = toText(categoryId || categoryName || category);
    const name = toText(categoryName || category).trim();
    if (name && !names.has(written)) names.set(written, name);
  }
  const categories = new Map<string, string>();
  for (const [written, name] of names) {
    const id = slugifyCampaignKey(written);
    if (id && !categories.has(id)) categories.set(id, name);
  }
  return Array.from(categories, ([id, name]) => ({ id, name })).sort((a, b) => a.name.localeCompare(b.name, "es-CO"));
}

export function getCampaignProductPrice({ price, salePrice }: { price?: unknown; salePrice?: unknown }): number {
  return roundAmount(price ?? salePrice);
}

/** The sizes that a campaign's prices also hold for, although they cost more than their product. */
export function listDearerCampaignSizes(
  prices: readonly { productId: string; promotionalPrice: string }[],
  products: CampaignProducts,
): DearerSize[] {
  return prices.flatMap(({ productId, promotionalPrice }) => {
    const product = products.get(productId);
    const sizes = product ? listDearerSizes(product, Number(promotionalPrice)) : [];
    return sizes.map((size) => ({
      ...size,
      key: `${productId}/${size.key}`,
      name: prices.length > 1 ? `${product?.name} ${size.name}` : size.name,
    }));
  });
}

/** The reduction in whole percent; 0 for a price that isn't lower. */
export function getCampaignPricePercent(regularPrice: number, promotionalPrice: number): number {
  if (!(promotionalPrice > 0 && promotionalPrice < regularPrice)) return 0;
  return Math.max(1, Math.round(((regularPrice - promotionalPrice) * 100) / regularPrice));
}
