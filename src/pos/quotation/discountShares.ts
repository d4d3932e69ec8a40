/*
 * Splits a cart's discount over its lines by their subtotals, rounding each share down and then
 * handing out the leftover units one by one, largest fraction first.
 */
import { sum } from "../../core/rules/rounding";
import type { CartLine } from "../../sales/records/cartLine";

/** What each line gives of the cart's discount: whole units of the currency that add up to it exactly. */
export function prorateCartDiscount(lines: readonly CartLine[], discountAmount: number): number[] {
  const amount = Math.round(discountAmount);
  const subtotals = lines.map(getSubtotal);
  const total = sum(subtotals);
  // An empty or free cart has nothing to share by, and dividing by zero would give NaN.
  if (!total) return lines.map(() => 0);

  const shares = subtotals.map((subtotal) => {
    const exactShare = (amount * subtotal) / total;
    const share = Math.min(subtotal, Math.floor(exactShare));
    return { subtotal, share, remainder: exactShare % 1 };
  });
  let left = amount - sum(shares.map(({ share }) => share));
  // toSorted copies the array but not its entries, so the added units show up in shares, still in
  // cart order. Three lines of 100 with a discount of 100 get 33 each; the leftover 1 goes to the
  // first, as ties keep their order: 34, 33, 33.
  for (const line of shares.toSorted((first, second) => second.remainder - first.remainder)) {
    if (left <= 0) break;
    // A line never gives more than it costs.
    if (line.share >= line.subtotal) continue;
    line.share += 1;
    left -= 1;
  }
  return shares.map(({ share }) => share);
}

function getSubtotal({ price, quantity }: CartLine): number {
  return Math.max(0, Math.round(price * quantity));
}
