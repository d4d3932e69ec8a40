import { buildCartLineKey, makeOwnKey } from "../../core/rules/cartLineKey";
import { sumPrices } from "../../core/rules/recordAmounts";
import type { CartLine } from "../../sales/records/cartLine";
import { getCartItemOriginalPrice } from "../../sales/records/cartLinePrice";
import { applyPromotionToCartLine } from "../promotions/cartPromotions";
import { getPromotionCampaignStatus } from "../promotions/promotionEvaluation";
import type { CartContext } from "./cartOutcome";

/**
 * The cart after something of a line was taken off. If its campaign's lines no longer reach the minimum together, they have their own
 * prices again. A loaded sale keeps the price of a campaign that is over or gone.
 */
export function keepCampaignMinimum(
  { campaigns }: Pick<CartContext, "campaigns">,
  cart: CartLine[],
  { promotionCampaignId: campaignId }: CartLine,
): CartLine[] {
  const minimum = campaignId && findRunningMinimum(campaigns, campaignId);
  const hasCampaign = (line: CartLine) => line.promotionCampaignId === campaignId;
  if (!minimum || sumPrices(cart.filter(hasCampaign).map(atOwnPrice)) >= minimum) return cart;
  return cart.map((line) => (hasCampaign(line) ? endCampaign(line) : line));
}

function findRunningMinimum(campaigns: CartContext["campaigns"], campaignId: string): number | undefined {
  const statuses = (["pos", "catalog"] as const).map((channel) =>
    getPromotionCampaignStatus({ campaigns, campaignId, channel }),
  );
  return statuses.find(({ status }) => status === "available")?.campaign?.minimumSubtotal;
}

const atOwnPrice = (line: CartLine) => ({ price: getCartItemOriginalPrice(line), quantity: line.quantity });

/** Units that get the campaign's price later mustn't join the line. */
function endCampaign(line: CartLine): CartLine {
  const { cartKey = "" } = line;
  const isOwn = cartKey.includes("::manual:");
  return {
    ...applyPromotionToCartLine(line),
    cartKey: isOwn ? cartKey : makeOwnKey(`${buildCartLineKey(line)}::campaign:regular`),
  };
}
