import { normalizePromotionKey, type PromotionCampaign } from "./promotionCampaigns";
import type { PromotionEvaluation } from "./promotionEvaluation";
import type { PromotionItem } from "./promotionLine";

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

/** Every campaign that had a part in an order, that of the whole order first. */
export function collectPromotionCampaignIds({
  promotion,
  items,
}: {
  promotion?: { id?: unknown } | null;
  items: readonly PromotionItem[];
}): string[] {
  const ids = [promotion?.id, ...items.map(({ promotionCampaignId }) => promotionCampaignId)];
  return [...new Set(ids.map(normalizePromotionKey))].filter(Boolean);
}
