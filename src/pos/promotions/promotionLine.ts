import { roundMoney } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray } from "../../core/rules/text";
import { normalizePromotionKey, slugifyCampaignKey } from "./promotionCampaigns";

/** A line of a cart, of a stored sale or of a buyer's order: each names these things in its own way. */
export interface PromotionItem {
  id?: unknown;
  productId?: unknown;
  inventoryId?: unknown;
  /** Goods of a published catalog have it where campaigns know them by another category than buyers. */
  campaignCategoryId?: unknown;
  categoryId?: unknown;
  categoryName?: unknown;
  category?: unknown;
  price?: unknown;
  unitPrice?: unknown;
  quantity?: unknown;
  weightPricingEnabled?: unknown;
  weightQuantity?: unknown;
  /** The unit of the quantity, for goods that a buyer orders by weight. */
  orderedUnit?: unknown;
  weightUnit?: unknown;
  addonsSelected?: unknown;
  addonUnitPrice?: unknown;
  madeToOrder?: unknown;
  isMadeToOrder?: unknown;
  orderType?: unknown;
  /** The campaign that a stored line was sold under. */
  promotionCampaignId?: unknown;
}

/** What campaigns need to know about a line. */
export interface PromotionLine {
  productKey: string;
  categoryKey: string;
  /** The price with add-ons; for something weighed, the price of the whole weight. */
  unitPrice: number;
  addonUnitPrice: number;
  /** How many times the product's own price is contained in the unit price: once, or as often as the weight says. */
  priceUnits: number;
  quantity: number;
  weightUnit: unknown;
  subtotal: number;
  isMadeToOrder: boolean;
}

export function readPromotionLine(item: PromotionItem): PromotionLine {
  const unitPrice = toAmount(item.price ?? item.unitPrice);
  const quantity = toAmount(item.quantity);
  return {
    productKey: getProductKey(item),
    categoryKey: getCampaignCategory(item),
    unitPrice,
    addonUnitPrice: getAddonUnitPrice(item),
    priceUnits: (item.weightPricingEnabled === true && toAmount(item.weightQuantity)) || 1,
    quantity,
    weightUnit: item.orderedUnit ?? item.weightUnit,
    subtotal: roundMoney(unitPrice * quantity),
    isMadeToOrder: item.madeToOrder === true || item.isMadeToOrder === true || item.orderType === "made_to_order",
  };
}

/** The category by which campaigns know something. Empty without one. */
export const getCampaignCategory = ({ campaignCategoryId, categoryId, categoryName, category }: PromotionItem) =>
  slugifyCampaignKey(campaignCategoryId || categoryId || categoryName || category);

function getProductKey({ productId, inventoryId, id }: PromotionItem): string {
  return normalizePromotionKey(productId || inventoryId || id);
}

function getAddonUnitPrice(item: PromotionItem): number {
  if (typeof item.addonUnitPrice === "number" && Number.isFinite(item.addonUnitPrice)) {
    return toAmount(item.addonUnitPrice);
  }
  return readAddons(item).reduce(
    (sum, { price, capital, profit }) => sum + toAmount(price ?? toAmount(capital) + toAmount(profit)),
    0,
  );
}

function readAddons({ addonsSelected }: PromotionItem): Record<string, unknown>[] {
  return asArray(addonsSelected).filter(
    (addon): addon is Record<string, unknown> => typeof addon === "object" && addon !== null,
  );
}
