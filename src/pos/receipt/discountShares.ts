/*
 * Works in whole units of the smallest amount: each line gets its share rounded down, and the
 * units left over go to the largest remainders.
 */
import { getMoneyDecimals } from "../../core/rules/money";
import { sum } from "../../core/rules/rounding";
import type { CartLine } from "../../sales/records/cartLine";

/** Divides the cart's discount among its lines, into amounts that can be paid and that add up exactly. */
export function prorateCartDiscount(lines: readonly CartLine[], discountAmount: number): number[] {
  const scale = 10 ** getMoneyDecimals();
  const amount = Math.round(discountAmount * scale);
  const subtotals = lines.map(({ price, quantity }) => Math.max(0, Math.round(price * quantity * scale)));
  const total = sum(subtotals);
  // A cart that costs nothing has no proportions to divide by.
  if (!total) return lines.map(() => 0);

  const shares = subtotals.map((subtotal) => {
    const exactShare = (amount * subtotal) / total;
    const share = Math.min(subtotal, Math.floor(exactShare));
    return { subtotal, share, remainder: exactShare % 1 };
  });
  let left = amount - sum(shares.map(({ share }) => share));
  // Sorting copies the list but not its entries, so the added units also reach shares, which still
  // has the cart's order.
  for (const line of shares.toSorted((first, second) => second.remainder - first.remainder)) {
    if (left <= 0) break;
    // No line may be discounted below zero.
    if (line.share >= line.subtotal) continue;
    line.share += 1;
    left -= 1;
  }
  return shares.map(({ share }) => share / scale);
}
