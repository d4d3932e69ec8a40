import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, firstText, toText } from "../../core/rules/text";
import { weightToKilograms } from "../../goods/stock/productWeightPricing";

/** Shown where the parcel holds something else than what its price was for. */
export const GOODS_CHANGED = "Los productos cambiaron desde la cotización. Vuelve a cotizar el envío.";

/**
 * Returns what is in a parcel, in a form that can be compared: each product with its variant, its measures and how many there
 * are. Prices don't matter to a carrier, nor the lines on which the units stand.
 */
export function describeGoods(items: unknown): string[] {
  const units = new Map<string, number>();
  for (const line of asArray(items).map(toFields)) {
    const { goods, count } = readLine(line);
    units.set(goods, (units.get(goods) ?? 0) + count);
  }
  return [...units].map(([goods, count]) => `${count} × ${goods}`).sort();
}

/** Returns true when the goods aren't those any more that the quote was for. Quotes of older versions don't name theirs. */
export function isQuotedForOtherGoods(quote: unknown, items: unknown): boolean {
  const { quotedGoods } = toFields(quote);
  return Array.isArray(quotedGoods) && quotedGoods.join("\n") !== describeGoods(items).join("\n");
}

function readLine(line: Fields): { goods: string; count: number } {
  const { shippingPackageEnabled, shippingWeightKg, shippingLengthCm, shippingWidthCm, shippingHeightCm } = line;
  const sides = [shippingLengthCm, shippingWidthCm, shippingHeightCm];
  const kilograms = getWeighedKilograms(line);
  const measures = shippingPackageEnabled ? [...(kilograms ? [] : [shippingWeightKg]), ...sides] : [];
  const product = [firstText(line.productId, line.id), toText(line.variantId)];
  return {
    goods: [...product, ...measures.map(toAmount)].join("|"),
    count: kilograms || toAmount(line.quantity),
  };
}

/**
 * Returns the whole kilograms of goods that are sold by weight, and 0 for all others. What a buyer ordered is never packed to
 * the gram.
 */
function getWeighedKilograms({ weightPricingEnabled, weightPricingUnit, weightQuantity, ...line }: Fields): number {
  if (weightPricingEnabled !== true && !line.orderedUnit) return 0;
  const weight = line.orderedUnit
    ? weightToKilograms(line.quantity, line.orderedUnit)
    : weightToKilograms(weightQuantity, weightPricingUnit);
  return Math.max(1, Math.round(weight));
}
