import { withoutDust } from "../../../core/rules/recordAmounts";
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
  /** None among wholesale prices and in restaurants. */
  campaigns: readonly PromotionCampaign[];
  promotionCode: string;
  now: number;
  delivery: DeliveryQuoteSelection | null;
}

/** What a cart comes to, as far as the page can tell: the cloud works it out again. */
export interface CartPrice {
  subtotal: number;
  promotion: AppliedPromotionSnapshot | null;
  discount: number;
  /** Undefined where it is told separately. */
  deliveryFee: number | undefined;
  total: number;
  /** What the code does, whether or not something else takes off more. */
  codeEvaluation: PromotionEvaluation | null;
  takesCodes: boolean;
  /** The catalog announces a discount that still wants its code. */
  isCodeMissing: boolean;
}

export function priceCart({ lines, campaigns, promotionCode, now, delivery }: PricedCart): CartPrice {
  const evaluate = (options: { campaigns: unknown; code?: string; allowCodeRequiredPreview?: boolean }) =>
    evaluatePromotionCampaigns({ items: lines, channel: "catalog", now, ...options });
  const codeEvaluation = promotionCode ? evaluate({ campaigns, code: promotionCode }) : null;
  const promotion = toPromotionCampaignSnapshot(chooseLargerDiscount(evaluate({ campaigns }), codeEvaluation));
  const announced = campaigns.filter(({ requiresCode, showCatalogNotice }) => requiresCode && showCatalogNotice);
  const preview = evaluate({ campaigns: announced, allowCodeRequiredPreview: true });

  const subtotal = withoutDust(lines.reduce((sum, { price, quantity }) => sum + price * quantity, 0));
  const discount = Math.min(subtotal, promotion?.discountAmount ?? 0);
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
