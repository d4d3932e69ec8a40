import type { CartPrice } from "./cartPrice";
import { readGoodsLack } from "./goodsLack";
import type { OrderWindowsProps } from "./orderWindowsProps";
import { describeOrderFailure, isCampaignOver, isDeliveryOver } from "./whatsAppOrder";

type ReviewSource = Pick<OrderWindowsProps, "cart" | "steps" | "tell" | "learnLack"> & { price: CartPrice };

/**
 * An order is refused because the store has less by now, or a discount or the price of its delivery is over: sent again it
 * would be another order than the buyer has seen. They look at the cart first, which shows what has changed. False where it
 * is refused for something else.
 */
export function createCartReview({ cart, steps, tell, learnLack, price }: ReviewSource) {
  return (error: unknown): boolean => {
    const lack = readGoodsLack(error);
    const endedCampaign = isCampaignOver(error) ? price.promotion?.id : undefined;
    const oldDelivery = isDeliveryOver(error) ? cart.delivery : null;
    if (!lack && !endedCampaign && !oldDelivery) return false;
    if (lack) learnLack(lack);
    if (endedCampaign) cart.endCampaign(endedCampaign);
    if (oldDelivery) cart.changeDelivery({ ...oldDelivery, quote: null, ready: false });
    steps.returnToCart();
    tell({ msg: describeOrderFailure(error), type: "warning" });
    return true;
  };
}
