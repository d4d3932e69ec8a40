import { formatMoney } from "../../core/rules/money";
import { toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { roundTo } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";
import { isWeightPricedProduct } from "../../goods/stock/productWeightPricing";

/** A line of the cart or of a stored sale. Amounts are for one unit. */
interface PricedLine {
  price?: number;
  cost?: number;
  /** The price before the discount of this line alone. Old lines have only the discount. */
  originalUnitPrice?: number;
  unitDiscountAmount?: number;
  /** What is weighed counts as one unit, whatever it weighs. */
  weightPricingEnabled?: boolean;
  /** On a receipt, the price by weight says the same. */
  weightUnitDetail?: string;
}

export function getCartItemUnitDiscount({ unitDiscountAmount }: PricedLine): number {
  return toAmount(unitDiscountAmount);
}

export function getCartItemOriginalPrice(line: PricedLine): number {
  return Number(line.originalUnitPrice ?? (line.price ?? 0) + getCartItemUnitDiscount(line));
}

export function getCartItemDiscountLabel(line: PricedLine): string {
  const discount = getCartItemUnitDiscount(line);
  if (discount <= 0) return "";
  // "-$ 48.000 por unidad" would read as if a kilogram were that much cheaper.
  const isWeighed = isWeightPricedProduct(line) || Boolean(line.weightUnitDetail);
  return `Descuento del producto: ${writeDeduction(discount)}${isWeighed ? "" : " por unidad"}`;
}

const WORD_JOINER = "\u2060";

/** Text that wraps may break between "-" and "US$" or "€", as it never does before "$". */
function writeDeduction(amount: number): string {
  const money = formatMoney(amount);
  return `-${money.startsWith("$") ? "" : WORD_JOINER}${money}`;
}

/** Percentages come out of divisions: 40 % of a price may read as 40.00000000000001. */
const PERCENT_TOLERANCE = 0.000001;

/** Why a line can't have this price, or an empty text. The discount of the whole cart counts towards the limit. */
export function validateCartPriceEdit(
  line: PricedLine,
  newPrice: number | string,
  limitPercent = 100,
  cartDiscountPercent = 0,
): string {
  const price = toText(newPrice).trim() ? Number(newPrice) : Number.NaN;
  if (!Number.isFinite(price) || price < 0) return "Ingresa un precio válido mayor o igual a cero.";
  const originalPrice = getCartItemOriginalPrice(line);
  if (withoutDust(price) < withoutDust(Math.min(originalPrice, line.cost ?? 0))) {
    return "El descuento no puede consumir el capital del producto. El precio mínimo es su costo.";
  }
  const paidShare = originalPrice > 0 ? (price / originalPrice) * (1 - cartDiscountPercent / 100) : 1;
  if ((1 - paidShare) * 100 > limitPercent + PERCENT_TOLERANCE) {
    return "Este descuento supera el límite de tu perfil. Solicita el cambio a un administrador.";
  }
  return "";
}

export function applyCartPriceEdit<Line extends PricedLine>(line: Line, newPrice: number | string) {
  const price = Number(newPrice);
  const originalUnitPrice = getCartItemOriginalPrice(line);
  // A third of 37,65 comes out a trace below 12,55, and that trace is no discount.
  const unitDiscountAmount = Math.max(0, roundTo(originalUnitPrice - price, 9));
  return { ...line, price, originalUnitPrice, unitDiscountAmount };
}
