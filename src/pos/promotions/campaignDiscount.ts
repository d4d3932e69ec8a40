/*
 * Works out what one campaign takes off the lines of a purchase. `evaluateCampaignOnLines` checks
 * availability, then coverage, then the minimum, then the discount, and the first step that fails
 * gives the status. `getCampaignUnitPrice` uses the same coverage and line discount, so unit
 * prices follow the total. Lookups go through an index kept for each campaign object, so a
 * campaign must not be changed in place once it has been evaluated.
 */
import { roundMoney } from "../../core/rules/money";
import { withoutDust } from "../../core/rules/recordAmounts";
import { roundTo } from "../../core/rules/rounding";
import { slugify } from "../../core/rules/text";
import { roundUnitPrice } from "../../goods/stock/productWeightPricing";
import { cleanPromotionText, getLocalDateKey, type PromotionCampaign } from "./promotionCampaigns";
import type { PromotionLine } from "./promotionLine";

export type PromotionAvailability =
  "available" | "paused" | "channel_unavailable" | "not_started" | "expired" | "payment_method_excluded";

/**
 * `invalid_code` and `none` are not returned by the functions here, which start from a campaign
 * that is already chosen.
 */
export type PromotionStatus =
  | Exclude<PromotionAvailability, "available">
  | "applied"
  | "invalid_code"
  | "minimum_not_met"
  | "no_eligible_products"
  | "no_discount"
  | "none";

/** The place and time of a purchase. */
export interface PromotionOccasion {
  /**
   * Without a channel, the purchase counts as one at the till, "pos".
   */
  channel?: keyof PromotionCampaign["channels"];
  /**
   * Without a method, a campaign that excludes cash on delivery still counts as available.
   */
  paymentMethod?: unknown;
  now?: Date | number;
}

/** A campaign's effect on a purchase. Without a discount, the status says why. */
export interface CampaignResult {
  status: PromotionStatus;
  campaign: PromotionCampaign;
  /** The subtotal of the lines that the campaign covers. */
  eligibleSubtotal: number;
  /**
   * At most the eligible subtotal, and 0 unless the status is "applied".
   */
  discountAmount: number;
}

export function evaluateCampaignOnLines(
  campaign: PromotionCampaign,
  lines: readonly PromotionLine[],
  occasion: PromotionOccasion,
): CampaignResult {
  const availability = getPromotionCampaignAvailability(campaign, occasion);
  const refuse = (status: PromotionStatus, eligibleSubtotal = 0): CampaignResult => ({
    status,
    campaign,
    eligibleSubtotal,
    discountAmount: 0,
  });
  if (availability !== "available") return refuse(availability);

  const covered = lines.filter((line) => isLineCovered(campaign, line));
  const eligibleSubtotal = sumSubtotals(covered);
  if (eligibleSubtotal === 0) return refuse("no_eligible_products");
  // The minimum is compared with the covered lines only. In a cart of 50,000 with 30,000 covered,
  // a minimum of 40,000 isn't met. The refusal keeps the 30,000, so a caller can tell how much is
  // missing.
  if (campaign.minimumSubtotal > eligibleSubtotal) return refuse("minimum_not_met", eligibleSubtotal);

  const discount = covered.reduce((sum, line) => sum + getLineDiscount(campaign, line), 0);
  // The cap keeps the covered lines from costing less than nothing after the discounts are added
  // up.
  const discountAmount = Math.min(eligibleSubtotal, withoutDust(discount));
  if (discountAmount === 0) return refuse("no_discount", eligibleSubtotal);
  if (campaign.type !== "fixed_price") return { status: "applied", campaign, eligibleSubtotal, discountAmount };
  // A fixed price has no percentage of its own to show, so it is derived from the result: 1,500
  // off 10,000 gives 15. A discount of 20 on 10,000 would round to 0 and is shown as 1. The
  // percentage goes into a copy, which leaves the store's campaign as it was.
  const percentage = Math.max(1, Math.round((discountAmount * 100) / eligibleSubtotal));
  return { status: "applied", campaign: { ...campaign, percentage }, eligibleSubtotal, discountAmount };
}

export function getPromotionCampaignAvailability(
  campaign: PromotionCampaign,
  { channel = "pos", paymentMethod, now = Date.now() }: PromotionOccasion,
): PromotionAvailability {
  // Dates are compared as text, by local day, and both ends are included: a campaign that ends
  // today is still available. An empty `startsAt` or `endsAt` sets no bound. The order of the
  // checks decides which reason is given, so a paused campaign that has also expired is reported
  // as paused.
  const today = getLocalDateKey(new Date(now));
  if (campaign.status !== "active") return "paused";
  if (!campaign.channels[channel]) return "channel_unavailable";
  if (today && campaign.startsAt > today) return "not_started";
  if (today && campaign.endsAt && campaign.endsAt < today) return "expired";
  if (campaign.excludeCashOnDelivery && isCashOnDeliveryPaymentKey(paymentMethod)) return "payment_method_excluded";
  return "available";
}

/**
 * The whole slug has to match, so a method that merely contains "cod" is not taken for cash on
 * delivery.
 */
const CASH_ON_DELIVERY_KEYS = new Set(["contra-entrega", "contraentrega", "cash-on-delivery", "cashondelivery", "cod"]);

function isCashOnDeliveryPaymentKey(paymentMethod: unknown): boolean {
  return CASH_ON_DELIVERY_KEYS.has(slugify(cleanPromotionText(paymentMethod, 60)));
}

/** What one unit of a line costs with an applied campaign. All lines together get its whole discount. */
export function getCampaignUnitPrice(campaign: PromotionCampaign, line: PromotionLine): number {
  const { unitPrice, quantity, subtotal } = line;
  if (!isLineCovered(campaign, line)) return unitPrice;
  const full = isPaidTogether(line) ? subtotal : unitPrice * quantity;
  // Nine decimals keep the unit price close enough to give the line's total again when multiplied.
  // For 350 grams at 4 each, a tenth off 1,400 is 140, and 1,260 / 350 gives 3.6 per gram.
  return Math.max(0, roundTo((full - getLineDiscount(campaign, line)) / quantity, 9));
}

/** Grams and kilograms that a buyer orders are paid together, as the till weighs them. */
const isPaidTogether = ({ weightUnit, quantity }: PromotionLine) => Boolean(weightUnit) && quantity > 1;

/** What a campaign takes off a whole line. Rounded for each gram, a tenth of 4 pesos would be nothing, and of 5 a fifth. */
function getLineDiscount(campaign: PromotionCampaign, line: PromotionLine): number {
  // A fixed price goes by the unit even for weighed lines, because it is a difference between two
  // unit prices and not a share of the subtotal.
  return campaign.type !== "fixed_price" && isPaidTogether(line)
    ? roundMoney((line.subtotal * campaign.percentage) / 100)
    : getPromotionDiscountPerUnit(campaign, line) * line.quantity;
}

/**
 * Exclusions come before the scope, so an excluded product stays out even if the campaign also
 * lists it.
 */
function isLineCovered(campaign: PromotionCampaign, line: PromotionLine): boolean {
  const { products, excludedProducts, excludedCategories } = getCampaignIndex(campaign);
  if (excludedProducts.has(line.productKey) || excludedCategories.has(line.categoryKey)) return false;
  if (campaign.excludeMadeToOrder && line.isMadeToOrder) return false;
  if (campaign.scope === "products" && !products.has(line.productKey)) return false;
  if (campaign.scope === "category" && line.categoryKey !== campaign.categoryId) return false;
  // A fixed price that isn't below the line's current price doesn't cover it. Such a line
  // therefore doesn't help to reach the minimum either.
  return campaign.type !== "fixed_price" || getPromotionDiscountPerUnit(campaign, line) > 0;
}

/**
 * A percentage is taken from the unit price with its add-ons, while a fixed price replaces only
 * the product's own part. At 12,000 with 2,000 of add-ons and a promotional price of 8,000, the
 * discount is 10,000 - 8,000 = 2,000, and the add-ons are still paid in full.
 */
function getPromotionDiscountPerUnit(campaign: PromotionCampaign, line: PromotionLine): number {
  if (campaign.type !== "fixed_price") {
    return roundUnitPrice((line.unitPrice * campaign.percentage) / 100, line.weightUnit);
  }
  const ownPrice = line.unitPrice - line.addonUnitPrice;
  // The promotional price is scaled to the line's unit: with `priceUnits` 2, a price of 4,000 is
  // compared as 8,000. A product without a price gives 0, which means no discount and not a free
  // product.
  const promotionalPrice = (getCampaignIndex(campaign).prices.get(line.productKey) ?? 0) * line.priceUnits;
  return promotionalPrice > 0 ? Math.max(0, roundUnitPrice(ownPrice - promotionalPrice, line.weightUnit)) : 0;
}

/** A campaign's lists, ready to be asked: a catalog has thousands of products, and a campaign hundreds. */
interface CampaignIndex {
  products: ReadonlySet<string>;
  excludedProducts: ReadonlySet<string>;
  excludedCategories: ReadonlySet<string>;
  prices: ReadonlyMap<string, number>;
}

/**
 * Keyed by the object itself, so a copy of a campaign gets its own index, and an index can be
 * collected together with its campaign.
 */
const campaignIndexes = new WeakMap<PromotionCampaign, CampaignIndex>();

function getCampaignIndex(campaign: PromotionCampaign): CampaignIndex {
  const known = campaignIndexes.get(campaign);
  if (known) return known;
  const index = {
    products: new Set(campaign.productIds),
    excludedProducts: new Set(campaign.excludedProductIds),
    excludedCategories: new Set(campaign.excludedCategoryIds),
    prices: new Map(campaign.productPrices?.map(({ productId, promotionalPrice }) => [productId, promotionalPrice])),
  };
  campaignIndexes.set(campaign, index);
  return index;
}

/**
 * Counts the subtotals as the lines carry them, before any campaign discount.
 */
export function sumSubtotals(lines: readonly PromotionLine[]): number {
  return withoutDust(lines.reduce((sum, { subtotal }) => sum + subtotal, 0));
}
