/*
 * Follows one cart line through the offers, the cashier's decision and the new price. The options
 * are built once and shared by the tests, which read them without changing them.
 */
import { expect, test } from "vitest";
import type { CartLine } from "../../sales/records/cartLine";
import { applyPromotionToCartLine, listPosPromotionOptions, resolvePromotionPrompt } from "./cartPromotions";

/**
 * Already reduced to 9,000, so a discount taken from the wrong price would show: a tenth off would
 * give 8,100 and not 9,000.
 */
const line: CartLine = { id: "p", name: "Panela", quantity: 3, price: 9_000, originalUnitPrice: 10_000, cost: 6_000 };
const campaigns = [
  { id: "ten", percentage: 10 },
  { id: "friends", type: "code", code: "AMIGOS", percentage: 15 },
];
const options = listPosPromotionOptions({ campaigns, item: line, paymentMethod: "Efectivo" });

// On 10,000, 15 % takes 1,500 from each of the 3 units, 4,500 in all. That campaign comes first
// although it is listed second, and nobody had to type its code.
test("a cashier chooses among all campaigns, the cheapest first, from the original price", () => {
  expect(options).toMatchObject([
    { campaign: { id: "friends" }, price: 8_500, discountAmount: 4_500 },
    { campaign: { id: "ten" }, price: 9_000, discountAmount: 3_000 },
  ]);
});

test.each([
  { cartDecision: "", itemDecision: "", shouldPrompt: true, chosen: undefined },
  { cartDecision: "apply", itemDecision: "", shouldPrompt: false, chosen: "friends" },
  { cartDecision: "skip", itemDecision: "", shouldPrompt: false, chosen: undefined },
  { cartDecision: "", itemDecision: "ten", shouldPrompt: false, chosen: "ten" },
  { cartDecision: "apply", itemDecision: "skip", shouldPrompt: false, chosen: undefined },
])("a cart with «$cartDecision» and a product with «$itemDecision»", ({ shouldPrompt, chosen, ...decisions }) => {
  // "skip" for a product works because no campaign has that id, so the search finds nothing.
  const { option, ...answer } = resolvePromotionPrompt({ options, ...decisions });
  expect(answer).toEqual({ shouldPrompt });
  expect(option?.campaign.id).toBe(chosen);
  // Without options there is nothing to ask, whatever was decided before.
  expect(resolvePromotionPrompt({ options: [], ...decisions })).toEqual({ shouldPrompt: false, option: undefined });
});

test("a line takes a campaign's price and gives it back", () => {
  const reduced = applyPromotionToCartLine(line, options[0]);
  expect(reduced).toMatchObject({ price: 8_500, originalUnitPrice: 10_000, unitDiscountAmount: 1_500 });
  expect(reduced.promotionCampaignId).toBe("friends");

  // Starts from the reduced line, so this passes only if the first change kept the original price.
  const regular = applyPromotionToCartLine(reduced);
  expect(regular).toMatchObject({ price: 10_000, unitDiscountAmount: 0 });
  expect(regular).not.toHaveProperty("promotionCampaignId");
});
