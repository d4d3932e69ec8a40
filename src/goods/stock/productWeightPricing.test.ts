/*
 * Checks the weight helpers from what is typed to what is shown, charged and taken from the stock.
 * The tables and tests call the functions directly and share no state, so their order doesn't
 * matter. Only one call runs under a currency of its own, for rounding to cents.
 */
import { expect, test } from "vitest";
import { inCurrency } from "../../core/rules/money";
import { EUROS } from "../../core/rules/testing/currencies";
import {
  computeWeightPricing,
  describeSoldItem,
  formatWeightQuantity,
  getLineStockQuantity,
  normalizeWeightQuantity,
  weightToKilograms,
} from "./productWeightPricing";

// The third decimal rounds half up, so 0,1235 becomes 0.124. Negative numbers are raised to 0, and
// words or nothing count as 0.
test.each([
  ["0,1234", 0.123],
  ["0,1235", 0.124],
  [8.0005, 8.001],
  [" 2 ", 2],
  ["-2", 0],
  ["dos", 0],
  [undefined, 0],
])("a weight of %s is %d", (typed, weight) => {
  expect(normalizeWeightQuantity(typed)).toBe(weight);
});

// Kilograms are rounded to three decimals too: 0.5 g is 0.0005 kg and becomes 0.001. A missing or
// unknown unit counts as kilograms.
test.each([
  { weight: 1.5, unit: undefined, shown: "1,5 kg", kilograms: 1.5 },
  { weight: 2, unit: "lb500", shown: "2 lb", kilograms: 1 },
  { weight: 0.5, unit: "g", shown: "0,5 g", kilograms: 0.001 },
  { weight: 3, unit: "oz", shown: "3 oz", kilograms: 0.085 },
  { weight: 1_250, unit: "stone", shown: "1.250 kg", kilograms: 1_250 },
])("$weight in $unit is «$shown», or $kilograms kg", ({ weight, unit, shown, kilograms }) => {
  expect(formatWeightQuantity(weight, unit)).toBe(shown);
  expect(weightToKilograms(weight, unit)).toBe(kilograms);
});

test("what is weighed is sold by its weight, and counts once", () => {
  expect(describeSoldItem({ quantity: 2, name: "Esfero", variantName: "Azul" })).toBe("2x Esfero - Azul");
  const meat = { name: "Carne", quantity: 1, weightPricingEnabled: true, weightQuantity: 0.5, weightPricingUnit: "kg" };
  expect(describeSoldItem(meat)).toBe("0,5 kg de Carne");
  expect(describeSoldItem({ name: "Queso", quantity: 250, orderedUnit: "g" })).toBe("250 g de Queso");
  expect(describeSoldItem({ quantity: 0.333333, name: "Vino" })).toBe("0,333x Vino");
});

// 12,000 × 0.75 + 500 is 9,500. In euros, 12.9 × 0.355 + 0.3 is 4.8795, hence 4.88.
test("a weighing costs its weight, and its extras once, to the peso", () => {
  const weighing = { weightQuantity: "0,75", unitPrice: 12_000, unitCost: 8_000, addonPrice: 500 };
  expect(computeWeightPricing(weighing)).toEqual({ weightQuantity: 0.75, price: 9_500, cost: 6_000 });
  expect(computeWeightPricing({ weightQuantity: 1.005, unitPrice: 100 }).price).toBe(101);
  const cheese = { weightQuantity: 0.355, unitPrice: 12.9, addonPrice: 0.3 };
  expect(inCurrency(EUROS, () => computeWeightPricing(cheese)).price).toBe(4.88);
  expect(computeWeightPricing({})).toEqual({ weightQuantity: 0, price: 0, cost: 0 });
});

// For weighed lines stockQuantity wins over weightQuantity; other lines ignore the weight and take
// their quantity.
test.each([
  { line: { weightPricingEnabled: true, quantity: 1, stockQuantity: 0.3, weightQuantity: 5 }, taken: 0.3 },
  { line: { weightPricingEnabled: true, quantity: 1, weightQuantity: "0,25" }, taken: 0.25 },
  { line: { quantity: "2", weightQuantity: 9 }, taken: 2 },
  { line: { quantity: -1 }, taken: 0 },
])("$line takes $taken from the stock", ({ line, taken }) => {
  expect(getLineStockQuantity(line)).toBe(taken);
});
