import { formatMoney } from "../../core/rules/money";
import { formatWeightQuantity, getWeightUnit, isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import type { CartLine } from "./cartLine";

/** How much of a product a line holds, as receipts say it. What is weighed counts once, whatever it weighs. */
export function describeLineQuantity(line: CartLine) {
  const { quantity, weightQuantity, weightUnitPrice, weightPricingUnit } = line;
  if (!isWeightPricedProduct(line)) return { quantity, quantityLabel: `${quantity} x`, weightUnitDetail: "" };
  const unit = getWeightUnit(weightPricingUnit);
  return {
    quantity: 1,
    quantityLabel: formatWeightQuantity(weightQuantity, unit.id),
    weightUnitDetail: `${formatMoney(weightUnitPrice)} por ${unit.shortLabel}`,
  };
}
