import { formatUnitPrice } from "../../core/rules/money";
import {
  describeUnits,
  formatWeightQuantity,
  getWeightUnit,
  isWeightPricedProduct,
} from "../../goods/stock/productWeightPricing";
import type { CartLine } from "./cartLine";

/** How much of a product a line holds, as receipts say it. What is weighed counts once, whatever it weighs. */
export function describeLineQuantity(line: CartLine) {
  const { quantity, weightQuantity, weightUnitPrice, weightPricingUnit, orderedUnit } = line;
  if (!isWeightPricedProduct(line)) {
    const quantityLabel = orderedUnit ? describeUnits(quantity, orderedUnit) : `${quantity} x`;
    return { quantity, quantityLabel, weightUnitDetail: "" };
  }
  const unit = getWeightUnit(weightPricingUnit);
  return {
    quantity: 1,
    quantityLabel: formatWeightQuantity(weightQuantity, unit.id),
    weightUnitDetail: `${formatUnitPrice(weightUnitPrice)} por ${unit.shortLabel}`,
  };
}
