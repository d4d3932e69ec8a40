import type { CartLine } from "../../sales/records/cartLine";
import { restoreAppliedPromotion } from "../promotions/appliedPromotion";

/** What each line gives of the cart's discount: whole units of the currency that add up to it exactly. */
export function prorateCartDiscount(
  lines: readonly CartLine[],
  discountAmount: number,
  getWeight: (line: CartLine) => number = getSubtotal,
): number[] {
  const amount = Math.round(discountAmount);
  const weighted = lines.map((line) => {
    const subtotal = getSubtotal(line);
    return { subtotal, weight: subtotal && getWeight(line) };
  });
  const totalWeight = weighted.reduce((sum, { weight }) => sum + weight, 0);
  if (!totalWeight) return lines.map(() => 0);

  const shares = weighted.map(({ subtotal, weight }) => {
    const exactShare = (amount * weight) / totalWeight;
    const share = Math.min(subtotal, Math.floor(exactShare));
    return { subtotal, weight, share, remainder: exactShare % 1 };
  });
  let left = amount - shares.reduce((sum, { share }) => sum + share, 0);
  for (const line of shares.toSorted((first, second) => second.remainder - first.remainder)) {
    if (left <= 0) break;
    if (!line.weight || line.share >= line.subtotal) continue;
    line.share += 1;
    left -= 1;
  }
  return shares.map(({ share }) => share);
}

/** A campaign doesn't cover every line alike: each gives what the campaign takes off it. */
export function getLineCampaignDiscountWeight(
  line: CartLine,
  campaign: Omit<Parameters<typeof restoreAppliedPromotion>[0], "items">,
): number {
  const discount = restoreAppliedPromotion({ ...campaign, items: [line] })?.discountAmount ?? 0;
  return Math.min(getSubtotal(line), discount);
}

function getSubtotal({ price, quantity }: CartLine): number {
  return Math.max(0, Math.round(price * quantity));
}
