import { buildCartLineKey, makeOwnKey } from "../../core/rules/cartLineKey";
import { formatMoney } from "../../core/rules/money";
import { sumPrices } from "../../core/rules/recordAmounts";
import type { CartLine } from "../../sales/records/cartLine";
import { getCartItemOriginalPrice } from "../../sales/records/cartLinePrice";
import { getCampaignUnitPrice } from "../promotions/campaignDiscount";
import { applyPromotionToCartLine } from "../promotions/cartPromotions";
import type { PromotionCampaign } from "../promotions/promotionCampaigns";
import { getPromotionCampaignStatus } from "../promotions/promotionEvaluation";
import { readPromotionLine } from "../promotions/promotionLine";
import type { CartContext, CartOutcome } from "./cartOutcome";

/*
 * A campaign can ask for a minimum, which its lines reach together. Once something is taken off, and they no longer do, they
 * have their own prices, and remember the campaign. They are at its price again as soon as they reach the minimum.
 */

/** The cart after something of a line was taken off. A loaded sale keeps the price of a campaign that is over or gone. */
export function keepCampaignMinimum(
  { campaigns }: Pick<CartContext, "campaigns">,
  cart: CartLine[],
  { promotionCampaignId: campaignId }: CartLine,
): CartOutcome {
  const campaign = campaignId && findRunningCampaign({ campaigns, campaignId });
  const hasCampaign = (line: CartLine) => line.promotionCampaignId === campaignId;
  if (!campaign || !cart.some(hasCampaign) || isReached(campaign, campaignId, cart)) return { cart };
  const text = `«${campaign.name}» aplica desde ${formatMoney(campaign.minimumSubtotal)}. Mientras tanto vale el precio normal.`;
  return {
    cart: cart.map((line) => (hasCampaign(line) ? suspendCampaign(line) : line)),
    message: { text, type: "warning" },
  };
}

/** The cart after something was added: what reaches a campaign's minimum again is at its price again. */
export function regainCampaigns(
  { campaigns, paymentMethod }: Pick<CartContext, "campaigns" | "paymentMethod">,
  cart: CartLine[],
): CartLine[] {
  return cart.map((line) => {
    const { suspendedCampaignId: campaignId } = line;
    const campaign = campaignId && findRunningCampaign({ campaigns, campaignId, paymentMethod });
    if (!campaign || !isReached(campaign, campaignId, cart)) return line;
    const price = getCampaignUnitPrice(campaign, readPromotionLine({ ...line, price: getCartItemOriginalPrice(line) }));
    return applyPromotionToCartLine(line, { campaign, price });
  });
}

function isReached({ minimumSubtotal }: PromotionCampaign, campaignId: string, cart: readonly CartLine[]): boolean {
  const lines = cart.filter((line) => [line.promotionCampaignId, line.suspendedCampaignId].includes(campaignId));
  return sumPrices(lines.map(atOwnPrice)) >= minimumSubtotal;
}

function findRunningCampaign(
  wanted: Pick<CartContext, "campaigns"> & { campaignId: string; paymentMethod?: string },
): PromotionCampaign | null | undefined {
  const statuses = (["pos", "catalog"] as const).map((channel) => getPromotionCampaignStatus({ ...wanted, channel }));
  return statuses.find(({ status }) => status === "available")?.campaign;
}

const atOwnPrice = (line: CartLine) => ({ price: getCartItemOriginalPrice(line), quantity: line.quantity });

/** Units that get the campaign's price by themselves mustn't join the line. */
function suspendCampaign(line: CartLine): CartLine {
  const { cartKey = "", promotionCampaignId: suspendedCampaignId } = line;
  const isOwn = cartKey.includes("::manual:");
  return {
    ...applyPromotionToCartLine(line),
    suspendedCampaignId,
    cartKey: isOwn ? cartKey : makeOwnKey(`${buildCartLineKey(line)}::campaign:regular`),
  };
}
