import { roundMoney } from "../../core/rules/money";
import {
  type CampaignResult,
  evaluateCampaignOnLines,
  getCampaignUnitPrice,
  getPromotionCampaignAvailability,
  type PromotionAvailability,
  type PromotionOccasion,
  type PromotionStatus,
  sumSubtotals,
} from "./campaignDiscount";
import { isHiddenCode } from "./hiddenCodes";
import {
  normalizePromotionCampaigns,
  normalizePromotionCode,
  normalizePromotionKey,
  type PromotionCampaign,
} from "./promotionCampaigns";
import { type PromotionItem, readPromotionLine } from "./promotionLine";

/** The effect of all campaigns on a purchase. Without a discount, the status says why. */
export interface PromotionEvaluation {
  status: PromotionStatus;
  campaign: PromotionCampaign | null;
  cartSubtotal: number;
  /** The subtotal of the lines that the campaign covers. */
  eligibleSubtotal: number;
  discountAmount: number;
  code: string;
}

interface CampaignList {
  campaigns: unknown;
  limit?: number;
}

interface EvaluationOptions extends CampaignList, PromotionOccasion {
  items: readonly PromotionItem[];
  /** A typed code. With it, only its own campaign counts; without one, only campaigns that need none. */
  code?: unknown;
  /** Counts the campaigns whose code the catalog announces. */
  allowCodeRequiredPreview?: boolean;
}

/** Finds the one campaign that applies to a purchase: the one with the largest discount. */
export function evaluatePromotionCampaigns({
  campaigns,
  limit,
  items,
  code,
  allowCodeRequiredPreview = false,
  ...occasion
}: EvaluationOptions): PromotionEvaluation {
  const lines = items.map(readPromotionLine);
  const cartSubtotal = sumSubtotals(lines);
  const enteredCode = normalizePromotionCode(code);
  const results = normalizePromotionCampaigns(campaigns, { limit })
    .filter((campaign) =>
      enteredCode
        ? campaign.requiresCode && campaign.code === enteredCode && !isHiddenCode(enteredCode)
        : !campaign.requiresCode || (allowCodeRequiredPreview && campaign.showCatalogNotice),
    )
    .map((campaign) => evaluateCampaignOnLines(campaign, lines, occasion));

  const [winner] = results.filter(({ status }) => status === "applied").sort(compareResults);
  if (winner) return { ...winner, cartSubtotal, code: enteredCode && winner.campaign.code };
  const [explaining] = results;
  return {
    status: explaining?.status ?? (enteredCode ? "invalid_code" : "none"),
    campaign: explaining?.campaign ?? null,
    cartSubtotal,
    eligibleSubtotal: explaining?.eligibleSubtotal ?? 0,
    discountAmount: 0,
    code: enteredCode,
  };
}

function compareResults(first: CampaignResult, second: CampaignResult): number {
  return (
    second.discountAmount - first.discountAmount ||
    second.campaign.percentage - first.campaign.percentage ||
    (first.campaign.id < second.campaign.id ? -1 : 1)
  );
}

/**
 * Chooses between two discounts, for a buyer who has typed a code. If they are equal the smaller id wins, so that every
 * device and the cloud decide alike.
 */
export function chooseLargerDiscount(
  automatic: PromotionEvaluation,
  byCode: PromotionEvaluation | null,
): PromotionEvaluation {
  if (byCode?.status !== "applied") return automatic;
  if (automatic.status !== "applied") return byCode;
  const difference = byCode.discountAmount - automatic.discountAmount;
  const hasSmallerId = (byCode.campaign?.id ?? "") < (automatic.campaign?.id ?? "");
  return difference > 0 || (difference === 0 && hasSmallerId) ? byCode : automatic;
}

export function getPromotionCampaignStatus({
  campaigns,
  limit,
  campaignId,
  channel = "catalog",
  ...occasion
}: CampaignList & PromotionOccasion & { campaignId: unknown }): {
  status: PromotionAvailability | "missing";
  campaign: PromotionCampaign | null;
} {
  const id = normalizePromotionKey(campaignId);
  const campaign = normalizePromotionCampaigns(campaigns, { limit }).find((candidate) => candidate.id === id);
  if (!campaign) return { status: "missing", campaign: null };
  return { status: getPromotionCampaignAvailability(campaign, { ...occasion, channel }), campaign };
}

/** A campaign that would price an item lower. */
export interface ItemCampaignOffer {
  campaign: PromotionCampaign;
  /** The discount on the item's whole quantity. */
  discountAmount: number;
  /** The price of one unit after the discount. */
  price: number;
  eligibleSubtotal: number;
}

export function listItemCampaignOffers({
  campaigns,
  limit,
  item,
  allowCodeRequiredSelection = false,
  ...occasion
}: CampaignList &
  PromotionOccasion & { item: PromotionItem; allowCodeRequiredSelection?: boolean }): ItemCampaignOffer[] {
  const quantity = Math.max(1, readPromotionLine(item).quantity);
  const line = readPromotionLine({ ...item, quantity });
  return normalizePromotionCampaigns(campaigns, { limit })
    .filter(({ requiresCode }) => !requiresCode || allowCodeRequiredSelection)
    .map((campaign) => evaluateCampaignOnLines(campaign, [line], occasion))
    .filter(({ status }) => status === "applied")
    .map(({ campaign, discountAmount, eligibleSubtotal }) => ({
      campaign,
      discountAmount: roundMoney(discountAmount),
      price: getCampaignUnitPrice(campaign, line),
      eligibleSubtotal,
    }));
}
