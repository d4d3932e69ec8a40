import { generateShortId } from "../../core/rules/codes";
import { roundMoney } from "../../core/rules/money";
import { subtractAmount, withoutDust } from "../../core/rules/recordAmounts";
import { getAddonCost, getAddonPrice } from "../../goods/model/productAddons";
import {
  computeWeightPricing,
  formatWeightQuantity,
  getWeightUnit,
  normalizeWeightQuantity,
  weightToKilograms,
} from "../../goods/stock/productWeightPricing";
import type { CartLine } from "../../sales/records/cartLine";
import { getCartItemOriginalPrice, getCartItemUnitDiscount } from "../../sales/records/cartLinePrice";
import { addProductToCart } from "./addProductToCart";
import { keepCampaignMinimum, regainCampaigns } from "./campaignMinimum";
import { getBackorderQuantity, getCartLineKey, refuseTooMuchWeight, replaceLine } from "./cartLines";
import { type CartContext, type CartOutcome, type CartPrompt, refuse } from "./cartOutcome";

export type WeightPrompt = Extract<CartPrompt, { kind: "weight" }>;

/** The weight that was typed, for a new line or for one in the cart. Without a usable weight the question stays. */
export function submitWeightEntry(context: CartContext, prompt: WeightPrompt): CartOutcome {
  const { product, selection, cartKey, weightInput } = prompt;
  const weightQuantity = normalizeWeightQuantity(weightInput);
  if (!weightQuantity) {
    const unit = getWeightUnit(product.weightPricingUnit).shortLabel;
    return { ...refuse(context, `Ingresa un peso mayor que cero en ${unit}.`), prompt };
  }
  if (!cartKey) return addProductToCart(context, product, { ...selection, weightQuantity });

  const known = context.cart.find((candidate) => getCartLineKey(candidate) === cartKey);
  if (!known) {
    return refuse(context, "El producto ya no está en el carrito.", "El plato o bebida ya no está en el pedido.");
  }
  const line = weighOrderedLine(known);
  const cart = replaceLine(context.cart, known, line);
  const refusal = refuseTooMuchWeight({ ...context, cart }, line, weightQuantity);
  if (refusal) return { ...refusal, cart: context.cart, prompt };
  const text = `Peso actualizado: ${formatWeightQuantity(weightQuantity, line.weightPricingUnit)}.`;
  const weighed = {
    ...weighAgain(line, weightQuantity),
    backorderQuantity: getBackorderQuantity(context, line, weightQuantity),
  };
  const changed = replaceLine(cart, line, weighed);
  // What a buyer ordered may weigh a little less when it is packed.
  const isLess = line === known && weightQuantity < (line.weightQuantity ?? 0);
  const kept = isLess ? keepCampaignMinimum(context, changed, line) : { cart: regainCampaigns(context, changed) };
  return { message: { text, type: "success" }, ...kept };
}

/**
 * What a buyer ordered in whole kilograms, as if the scale had shown them. From then on it can be weighed like the
 * till's own lines, which are returned as they are.
 */
export function weighOrderedLine(line: CartLine): CartLine {
  const { orderedUnit, quantity, ...ordered } = line;
  if (!orderedUnit) return line;
  const { addonPrice, addonCost } = sumAddons(line);
  const perUnit = {
    weightUnitPrice: withoutDust(getCartItemOriginalPrice(line) - addonPrice),
    weightUnitCost: withoutDust(line.cost - addonCost),
  };
  const weighing = { weightPricingEnabled: true, weightPricingUnit: orderedUnit, weightSaleId: generateShortId() };
  return weighAgain({ ...ordered, ...weighing, ...perUnit, quantity: 1 }, quantity);
}

const sumAddons = ({ addonsSelected = [] }: CartLine) => ({
  addonPrice: addonsSelected.reduce((sum, addon) => sum + getAddonPrice(addon), 0),
  addonCost: addonsSelected.reduce((sum, addon) => sum + getAddonCost(addon), 0),
});

/** A discount on the line keeps its proportion. */
export function weighAgain(line: CartLine, weightQuantity: number): CartLine {
  const { price, cost } = computeWeightPricing({
    weightQuantity,
    unitPrice: line.weightUnitPrice,
    unitCost: line.weightUnitCost,
    ...sumAddons(line),
  });
  const originalPrice = getCartItemOriginalPrice(line);
  const unitDiscount = getCartItemUnitDiscount(line);
  const isDiscounted = unitDiscount > 0 && originalPrice > 0;
  const discountedPrice = isDiscounted ? roundMoney((price * line.price) / originalPrice) : price;
  return {
    ...line,
    cost,
    weightQuantity,
    stockQuantity: weightQuantity,
    ...(line.shippingPackageEnabled && { shippingWeightKg: weightToKilograms(weightQuantity, line.weightPricingUnit) }),
    price: discountedPrice,
    // A line whose price was changed once keeps its full one, also after it has that again.
    ...((isDiscounted || line.originalUnitPrice !== undefined) && { originalUnitPrice: price }),
    ...(isDiscounted && { unitDiscountAmount: subtractAmount(price, discountedPrice) }),
  };
}
