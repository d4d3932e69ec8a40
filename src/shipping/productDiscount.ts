import { getMoneyDecimals } from "../core/rules/money";
import { withoutDust } from "../core/rules/recordAmounts";

export interface PricedLine {
  price: number;
  quantity: number;
  /** What the store gives off this line, to pay the carrier with. */
  shippingProductDiscountAmount?: number;
}

/** Spreads what the store pays of the shipping over the products, by what each line costs, to the last peso or cent. */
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
