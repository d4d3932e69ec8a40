import { getMoneyDecimals } from "../core/rules/money";
import { withoutDust } from "../core/rules/recordAmounts";

export interface PricedLine {
  price: number;
  quantity: number;
  /** The part of this line's price that the store uses to pay the carrier. */
  shippingProductDiscountAmount?: number;
}

/**
 * Spreads the store's part of the shipping over the products, in proportion to the price of each line. The parts add up
 * to the amount exactly.
 */
export function distributeShippingProductDiscount<Line extends PricedLine>(
  lines: readonly Line[],
  amount: number,
): (Line & Pick<PricedLine, "shippingProductDiscountAmount">)[] {
  const scale = 10 ** getMoneyDecimals();
  const subtotals = lines.map(({ price, quantity }) => Math.max(0, price * quantity * scale || 0));
  const sum = subtotals.reduce((total, subtotal) => total + subtotal, 0);
  const toSpread = Math.min(Math.max(0, Math.round(amount * scale)), Math.round(sum));
  const lastTaking = subtotals.findLastIndex((subtotal) => subtotal > 0);
  let left = toSpread;
  return lines.map(({ shippingProductDiscountAmount: _former, ...line }, index) => {
    const subtotal = subtotals[index] ?? 0;
    const share = index === lastTaking ? left : Math.floor((subtotal * toSpread) / sum) || 0;
    left -= share;
    const discount = withoutDust(Math.min(share, subtotal) / scale);
    return { ...line, ...(discount > 0 && { shippingProductDiscountAmount: discount }) } as Line;
  });
}
