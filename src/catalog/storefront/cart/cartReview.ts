import { readRefusalCode } from "../../../core/backend/refusals";
import type { CartPrice } from "./cartPrice";
import { readGoodsLack } from "./goodsLack";
import type { OrderWindowsProps } from "./orderWindowsProps";
import { describeOrderFailure, isCampaignOver, isDeliveryOver } from "./whatsAppOrder";

type ReviewSource = Pick<OrderWindowsProps, "cart" | "steps" | "tell" | "learnLack" | "reload"> & { price: CartPrice };

/**
 * Makes the function that handles a refused order. When the store has less of something by now, or a discount or the
 * price of the delivery has ended, sending it again would make another order than the buyer has seen. So it leads back
 * to the cart, which shows what has changed. A size or an extra that the store has removed is only known to the catalog
 * of today, so the page loads that. It returns false for orders that were refused for another reason.
 */
export function createCartReview({ cart, steps, tell, learnLack, reload, price }: ReviewSource) {
  return (error: unknown): boolean => {
    const lack = readGoodsLack(error);
    const endedCampaign = isCampaignOver(error) ? price.promotion?.id : undefined;
    const oldDelivery = isDeliveryOver(error) ? cart.delivery : null;
    const isOutdated = readRefusalCode(error) === "catalog_cart_changed";
    if (!lack && !endedCampaign && !oldDelivery && !isOutdated) return false;
    if (lack) learnLack(lack);
    if (isOutdated) reload();
    if (endedCampaign) cart.endCampaign(endedCampaign);
    if (oldDelivery) cart.changeDelivery({ ...oldDelivery, quote: null, ready: false });
    steps.returnToCart();
    tell({ msg: describeOrderFailure(error), type: "warning" });
    return true;
  };
}
