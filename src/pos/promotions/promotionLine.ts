import { roundMoney } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray } from "../../core/rules/text";
import { normalizePromotionKey, slugifyCampaignKey } from "./promotionCampaigns";

/** A line of a cart, of a stored sale or of a buyer's order: each names these things in its own way. */
export interface PromotionItem {
  id?: unknown;
  productId?: unknown;
  inventoryId?: unknown;
  categoryId?: unknown;
  categoryName?: unknown;
  category?: unknown;
  price?: unknown;
  unitPrice?: unknown;
  quantity?: unknown;
  weightPricingEnabled?: unknown;
  weightQuantity?: unknown;
  /** In what its quantity is counted, of goods that a buyer orders by weight. */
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

/** What campaigns ask about a line. */
export interface PromotionLine {
  productKey: string;
  categoryKey: string;
  /** With its add-ons; of something weighed, for the whole weight. */
  unitPrice: number;
  addonUnitPrice: number;
  /** How many times the product's own price is in the unit price: 1, or the weight. */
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
    categoryKey: slugifyCampaignKey(item.categoryId || item.categoryName || item.category),
    unitPrice,
    addonUnitPrice: getAddonUnitPrice(item),
    priceUnits: (item.weightPricingEnabled === true && toAmount(item.weightQuantity)) || 1,
    quantity,
    weightUnit: item.orderedUnit ?? item.weightUnit,
    subtotal: roundMoney(unitPrice * quantity),
    isMadeToOrder: item.madeToOrder === true || item.isMadeToOrder === true || item.orderType === "made_to_order",
  };
}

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
