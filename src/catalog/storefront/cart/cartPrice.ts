import { roundMoney } from "../../../core/rules/money";
import { sumPrices, withoutDust } from "../../../core/rules/recordAmounts";
import { type AppliedPromotionSnapshot, toPromotionCampaignSnapshot } from "../../../pos/promotions/appliedPromotion";
import type { PromotionCampaign } from "../../../pos/promotions/promotionCampaigns";
import {
  chooseLargerDiscount,
  evaluatePromotionCampaigns,
  type PromotionEvaluation,
} from "../../../pos/promotions/promotionEvaluation";
import type { DeliveryQuoteSelection } from "../../../restaurant/delivery/deliveryQuote";
import type { CatalogCartLine } from "./catalogCartLine";

interface PricedCart {
  lines: readonly CatalogCartLine[];
  /** The store's campaigns. Empty for wholesale prices and in restaurants. */
  campaigns: readonly PromotionCampaign[];
  promotionCode: string;
  now: number;
  delivery: DeliveryQuoteSelection | null;
}

/** The price of a cart as the page calculates it. The cloud calculates it again for the order. */
export interface CartPrice {
  subtotal: number;
  promotion: AppliedPromotionSnapshot | null;
  discount: number;
  /** The price of the delivery. Undefined while it isn't part of the total. */
  deliveryFee: number | undefined;
  total: number;
  /** The effect of the buyer's code, even if another campaign gives a larger discount. */
  codeEvaluation: PromotionEvaluation | null;
  takesCodes: boolean;
  /** True when the catalog announces a discount whose code hasn't been entered yet. */
  isCodeMissing: boolean;
}

export function priceCart({ lines, campaigns, promotionCode, now, delivery }: PricedCart): CartPrice {
  const evaluate = (options: { campaigns: unknown; code?: string; allowCodeRequiredPreview?: boolean }) =>
    evaluatePromotionCampaigns({ items: lines, channel: "catalog", now, ...options });
  const codeEvaluation = promotionCode ? evaluate({ campaigns, code: promotionCode }) : null;
  const promotion = toPromotionCampaignSnapshot(chooseLargerDiscount(evaluate({ campaigns }), codeEvaluation));
  const announced = campaigns.filter(({ requiresCode, showCatalogNotice }) => requiresCode && showCatalogNotice);
  const preview = evaluate({ campaigns: announced, allowCodeRequiredPreview: true });

  const subtotal = sumPrices(lines);
  const discount = Math.min(subtotal, roundMoney(promotion?.discountAmount ?? 0));
  const quote = delivery?.ready ? delivery.quote : null;
  const deliveryFee = quote ? (quote.freeDelivery ? 0 : (quote.deliveryFee ?? 0)) : undefined;
  return {
    subtotal,
    promotion,
    discount,
    deliveryFee,
    codeEvaluation,
    total: withoutDust(subtotal - discount + (deliveryFee ?? 0)),
    takesCodes: campaigns.some(({ requiresCode }) => requiresCode),
    isCodeMissing: preview.status === "applied" && !promotion?.code,
  };
}
