import type { CartLine } from "../../sales/records/cartLine";
import { applyCartPriceEdit, getCartItemOriginalPrice } from "../../sales/records/cartLinePrice";
import type { CampaignPriceOption } from "../cart/cartOutcome";
import { type ItemCampaignOffer, listItemCampaignOffers } from "./promotionEvaluation";

interface PosPromotionOptions {
  campaigns: unknown;
  /** The line with its whole quantity, at the price before any discount. */
  item: CartLine;
  paymentMethod: string;
  limit?: number;
}

/** The campaigns that a cashier can choose for a line, the cheapest first. Who sells needs no code. */
export function listPosPromotionOptions({ item, ...options }: PosPromotionOptions): ItemCampaignOffer[] {
  const fullPriced = { ...item, price: getCartItemOriginalPrice(item) };
  const offers = listItemCampaignOffers({ ...options, item: fullPriced, allowCodeRequiredSelection: true });
  return offers.sort((first, second) => first.price - second.price);
}

interface PromotionDecisions<Option extends CampaignPriceOption> {
  options: readonly Option[];
  /** The decision for the whole cart: "apply", "skip", or empty until there is one. */
  cartDecision: string;
  /** The decision for this product: a campaign's id or "skip". */
  itemDecision: string;
}

/** Asks once per cart. From then on the cheapest campaign applies, or none; a decision about one product goes first. */
export function resolvePromotionPrompt<Option extends CampaignPriceOption>({
  options,
  cartDecision,
  itemDecision,
}: PromotionDecisions<Option>): { shouldPrompt: boolean; option?: Option } {
  const decision = normalizePromotionCartDecision(cartDecision);
  if (itemDecision)
    return { shouldPrompt: false, option: options.find(({ campaign }) => campaign.id === itemDecision) };
  return {
    shouldPrompt: !decision && options.length > 0,
    option: decision === "apply" ? options[0] : undefined,
  };
}

export function normalizePromotionCartDecision(decision: unknown): "" | "apply" | "skip" {
  return decision === "apply" || decision === "skip" ? decision : "";
}

/** Applies a campaign's price to a line. Without an option, it returns to its original price. */
export function applyPromotionToCartLine(
  line: CartLine,
  option?: Pick<CampaignPriceOption, "campaign" | "price">,
): CartLine {
  const {
    promotionCampaignId: _previous,
    suspendedCampaignId: _suspended,
    ...priced
  } = applyCartPriceEdit(line, option?.price ?? getCartItemOriginalPrice(line));
  return option ? { ...priced, promotionCampaignId: option.campaign.id } : priced;
}
