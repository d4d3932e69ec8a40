import { toAmount } from "../../core/rules/recordAmounts";
import { isCashOnDeliveryPaymentKey, type PromotionOccasion, sumSubtotals } from "./campaignDiscount";
import {
  cleanPromotionText,
  normalizePromotionCampaign,
  normalizePromotionCode,
  normalizePromotionKey,
  type PromotionCampaign,
} from "./promotionCampaigns";
import type { PromotionEvaluation } from "./promotionEvaluation";
import { getPromotionLineKey, type PromotionItem, readPromotionLine } from "./promotionLine";

/** What a sale, an order or a buyer's order remembers of its campaign. */
export interface AppliedPromotionSnapshot
  extends Pick<
    PromotionCampaign,
    "id" | "name" | "type" | "requiresCode" | "code" | "percentage" | "excludeCashOnDelivery"
  > {
  discountAmount: number;
  eligibleSubtotal: number;
}

export function toPromotionCampaignSnapshot(evaluation: PromotionEvaluation): AppliedPromotionSnapshot | null {
  const { status, campaign, code, discountAmount, eligibleSubtotal } = evaluation;
  if (status !== "applied" || !campaign || !(discountAmount > 0)) return null;
  const { id, name, type, requiresCode, percentage, excludeCashOnDelivery } = campaign;
  return { id, name, type, requiresCode, code, percentage, excludeCashOnDelivery, discountAmount, eligibleSubtotal };
}

type StoredPromotion = { [Field in keyof AppliedPromotionSnapshot]?: unknown };

interface RestoreOptions {
  promotion: StoredPromotion | null | undefined;
  /** The lines as they were stored. */
  sourceItems: readonly PromotionItem[];
  /** The lines of the cart now. */
  items: readonly PromotionItem[];
  paymentMethod?: PromotionOccasion["paymentMethod"];
}

/**
 * A sale that is edited keeps its discount after the campaign ended, changed or was deleted: per unit what each line had,
 * for the lines that are still there.
 */
export function restoreAppliedPromotion({
  promotion,
  sourceItems,
  items,
  paymentMethod,
}: RestoreOptions): PromotionEvaluation | null {
  const id = normalizePromotionKey(promotion?.id);
  if (!promotion || !id) return null;
  if (promotion.excludeCashOnDelivery === true && isCashOnDeliveryPaymentKey(paymentMethod)) return null;

  const unitDiscounts = new Map<string, number>();
  for (const item of sourceItems) {
    const isOfCampaign = (normalizePromotionKey(item.promotionCampaignId) || id) === id;
    const unitDiscount = getStoredUnitDiscount(item);
    if (isOfCampaign && unitDiscount > 0) unitDiscounts.set(getPromotionLineKey(item), unitDiscount);
  }

  const lines = items.map((item) => ({
    ...readPromotionLine(item),
    unitDiscount: unitDiscounts.get(getPromotionLineKey(item)) ?? 0,
  }));
  const covered = lines.filter(({ unitDiscount }) => unitDiscount > 0);
  const discountAmount = Math.round(
    covered.reduce((sum, { subtotal, unitDiscount, quantity }) => sum + Math.min(subtotal, unitDiscount * quantity), 0),
  );
  if (discountAmount === 0) return null;

  const name = cleanPromotionText(promotion.name, 80) || "Descuento de campaña";
  const campaign = normalizePromotionCampaign({ ...promotion, name });
  return {
    status: "applied",
    campaign,
    cartSubtotal: sumSubtotals(lines),
    eligibleSubtotal: sumSubtotals(covered),
    discountAmount,
    code: normalizePromotionCode(promotion.code),
    stored: true,
  };
}

function getStoredUnitDiscount(item: PromotionItem): number {
  const { unitDiscountAmount, discountAmount, quantity, originalUnitPrice, unitPrice, price } = item;
  const lineDiscount = toAmount(discountAmount) / Math.max(1, Math.floor(toAmount(quantity)));
  // Sales write the price that was charged as `price`, buyers' orders as `unitPrice`.
  const priceDifference = toAmount(originalUnitPrice) - toAmount(unitPrice ?? price ?? originalUnitPrice);
  return Math.round(toAmount(unitDiscountAmount) || lineDiscount || Math.max(0, priceDifference));
}

/** Every campaign that had a part in an order, that of the whole order first. */
export function collectPromotionCampaignIds({
  promotion,
  items,
}: {
  promotion?: StoredPromotion | null;
  items: readonly PromotionItem[];
}): string[] {
  const ids = [promotion?.id, ...items.map(({ promotionCampaignId }) => promotionCampaignId)];
  return [...new Set(ids.map(normalizePromotionKey))].filter(Boolean);
}
