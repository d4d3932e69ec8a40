import { buildCartLineKey, makeOwnKey } from "../../../core/rules/cartLineKey";
import type { CartLine } from "../../../sales/records/cartLine";
import { applyCartPriceEdit, validateCartPriceEdit } from "../../../sales/records/cartLinePrice";
import { applyPromotionToCartLine, listPosPromotionOptions } from "../../promotions/cartPromotions";
import { mayApproveDiscounts } from "../../sale/posDerived";
import type { PosSaleState, PosStores } from "../../sale/posSaleState";
import type { PosSettings, PosShell } from "../../sale/posShell";
import { getPosTotals } from "../../sale/posTotals";
import { getCartLineKey, replaceLine } from "../cartLines";

/** The campaigns that can price a line of the cart, the cheapest first. */
export function listLineCampaigns(line: CartLine, paymentMethod: string, settings: PosSettings) {
  const { restaurantMode, promotionCampaignsEnabled, promotionCampaigns: campaigns } = settings;
  if (restaurantMode || !promotionCampaignsEnabled) return [];
  return listPosPromotionOptions({ campaigns, item: line, paymentMethod });
}

/** Why this profile can't sell a unit of the line for so much; empty where it can. */
export function findLinePriceProblem(
  line: CartLine,
  price: number | string,
  sale: PosSaleState,
  shell: PosShell,
): string {
  return mayApproveDiscounts(shell.settings)
    ? validateCartPriceEdit(line, price)
    : validateCartPriceEdit(
        line,
        price,
        shell.settings.cashierMaxDiscount,
        getPosTotals(sale, shell).goodsDiscountPercent,
      );
}

/** Sets the price of one unit. Units added later join the line, unless it had a campaign's price. */
export function applyLinePrice(stores: PosStores, lineKey: string, price: number): void {
  const { sale, shell } = stores;
  changeLine(stores, lineKey, (line) => {
    const problem = findLinePriceProblem(line, price, sale.getState(), shell.getState());
    if (problem) {
      shell.getState().actions.showNotification(problem, "error");
      return undefined;
    }
    const { promotionCampaignId, suspendedCampaignId: _suspended, ...priced } = applyCartPriceEdit(line, price);
    return promotionCampaignId ? { ...priced, cartKey: makeOwnKey(line.cartKey || buildCartLineKey(line)) } : priced;
  });
}

/**
 * Applies a campaign to a line; without one, it returns to its original price. Either way it stays a line of its own.
 */
export function applyLineCampaign(stores: PosStores, lineKey: string, campaignId = ""): void {
  const { sale, shell } = stores;
  changeLine(stores, lineKey, (line) => {
    const options = listLineCampaigns(line, sale.getState().paymentMethod, shell.getState().settings);
    const option = options.find(({ campaign }) => campaign.id === campaignId);
    if (campaignId && !option) return undefined;
    const cartKey = makeOwnKey(`${buildCartLineKey(line)}::campaign:${campaignId || "regular"}`);
    return { ...applyPromotionToCartLine(line, option), cartKey };
  });
}

/** Changes a line's price. Nobody has approved the new one, so an approved discount has to be asked for again. */
function changeLine({ sale }: PosStores, lineKey: string, change: (line: CartLine) => CartLine | undefined): void {
  const { cart, isProcessing } = sale.getState();
  const line = cart.find((candidate) => getCartLineKey(candidate) === lineKey);
  const changed = line && !isProcessing && change(line);
  if (changed) sale.setState({ cart: replaceLine(cart, line, changed), loadedDiscountRequestId: "" });
}
