/*
 * Pins which campaign a cart gets, how much it takes off, which status explains a refusal, and
 * what price a single product shows. Most cases go through `evaluate`, which supplies a shared
 * cart and a fixed day that a case can replace. Campaigns are given as loosely as they may be
 * stored, so the defaults of normalizing take part in the results, such as 1 percent where none is
 * set.
 */
import { expect, test } from "vitest";
import { inCurrency } from "../../core/rules/money";
import { EUROS } from "../../core/rules/testing/currencies";
import { evaluatePromotionCampaigns, getPromotionCampaignStatus, listItemCampaignOffers } from "./promotionEvaluation";

/**
 * The shared cart comes to 30,000: 20,000 of coffee and 10,000 of milk. The products have category
 * names but no ids, so campaigns reach them by the slug of the name.
 */
const coffee = { id: "coffee", categoryName: "Despensa", price: 10_000, quantity: 2 };
const milk = { id: "milk", categoryName: "Lácteos", price: 5_000, quantity: 2 };
/**
 * Months count from 0, so this is 15 June, at local midnight.
 */
const june = new Date(2025, 5, 15);

const evaluate = (campaigns: object[], options: Partial<Parameters<typeof evaluatePromotionCampaigns>[0]> = {}) =>
  evaluatePromotionCampaigns({ campaigns, items: [coffee, milk], now: june, ...options });

// The amounts are chosen to force ties: 10 percent of 20,000 and 20 percent of 10,000 are both
// 2,000. "b" is listed before "a" to show that the place in the list doesn't decide. The campaign
// with a code would take off 15,000, but no code is typed.
test.each([
  {
    what: "the largest discount wins",
    campaigns: [
      { id: "a", percentage: 10 },
      { id: "b", percentage: 15 },
    ],
    winner: "b",
    discount: 4_500,
  },
  {
    what: "of equal discounts, the larger percentage",
    campaigns: [
      { id: "a", percentage: 10, scope: "category", categoryId: "despensa" },
      { id: "b", percentage: 20, scope: "category", categoryId: "lacteos" },
    ],
    winner: "b",
    discount: 2_000,
  },
  {
    what: "of equal campaigns, the id that sorts first",
    campaigns: [{ id: "b" }, { id: "a" }],
    winner: "a",
    discount: 300,
  },
  {
    what: "a campaign with a code waits for it",
    campaigns: [{ id: "a" }, { id: "b", type: "code", code: "MITAD", percentage: 50 }],
    winner: "a",
    discount: 300,
  },
])("$what", ({ campaigns, winner, discount }) => {
  expect(evaluate(campaigns)).toMatchObject({
    status: "applied",
    discountAmount: discount,
    cartSubtotal: 30_000,
    code: "",
  });
  expect(evaluate(campaigns).campaign?.id).toBe(winner);
});

test("campaigns take off cents where the store has them, and whole amounts in another store with the same ones", () => {
  // The same array serves both currencies below, so amounts normalized for euros must not be
  // reused for whole amounts: 37.5 stays 37.5 in one and becomes 38 in the other.
  const campaigns = [
    { id: "tenth", percentage: 10, minimumSubtotal: 37.5 },
    { id: "fixed", type: "fixed_price", productPrices: [{ productId: "tea", promotionalPrice: 11.9 }] },
  ];
  const items = [{ id: "tea", price: 12.55, quantity: 3 }];
  // The discount is rounded for each unit: 10 percent of 12.55 is 1.255, so 1.26, and three units
  // give 3.78. Rounding once on 37.65 would give 3.77.
  expect(inCurrency(EUROS, () => evaluate(campaigns, { items }))).toMatchObject({
    campaign: { id: "tenth", minimumSubtotal: 37.5 },
    cartSubtotal: 37.65,
    discountAmount: 3.78,
  });
  // A cart gets one winner, but a product lists an offer for both campaigns. The fixed price saves
  // 0.65 on each of three units, which is 1.95.
  const [, fixed] = inCurrency(EUROS, () => listItemCampaignOffers({ campaigns, item: { ...items[0] }, now: june }));
  expect(fixed).toMatchObject({ price: 11.9, discountAmount: 1.95 });
  expect(evaluate(campaigns, { items })).toMatchObject({
    campaign: { id: "tenth", minimumSubtotal: 38 },
    cartSubtotal: 38,
  });
});

// Rounding for each gram would lose the discount, since 10 percent of 0.0125 is far below a cent.
// It is taken on the whole 6.25 instead: 0.625, rounded to 0.63.
test("a campaign takes its part off a gram that costs less than a cent more", () => {
  const items = [{ id: "tea", price: 0.0125, quantity: 500, weightUnit: "g" }];
  const sold = inCurrency(EUROS, () => evaluate([{ id: "tenth", percentage: 10 }], { items }));
  expect(sold).toMatchObject({ cartSubtotal: 6.25, discountAmount: 0.63 });
});

test("a campaign without made-to-order goods takes nothing off them, and its part off the others", () => {
  const cake = { id: "cake", price: 60_000, quantity: 1, madeToOrder: true };
  const campaigns = [{ percentage: 10, excludeMadeToOrder: true }];
  // The cake's 60,000 stays outside the eligible subtotal, so 10 percent is taken of the coffee's
  // 20,000 alone.
  expect(evaluate(campaigns, { items: [coffee, cake] })).toMatchObject({
    status: "applied",
    eligibleSubtotal: 20_000,
    discountAmount: 2_000,
  });
  expect(evaluate(campaigns, { items: [cake] }).status).toBe("no_eligible_products");
  expect(evaluate([{ percentage: 10 }], { items: [cake] }).discountAmount).toBe(6_000);
});

test("a code counts alone, even when another campaign gives more", () => {
  const campaigns = [{ percentage: 50 }, { id: "b", type: "code", code: "Diez", percentage: 10 }];
  // The automatic campaign would take off 15,000, yet the typed code limits the choice to its own
  // 10 percent of 30,000.
  expect(evaluate(campaigns, { code: " diez " })).toMatchObject({ discountAmount: 3_000, code: "DIEZ" });
  // An unknown code doesn't fall back on the automatic campaign, so the buyer learns that the code
  // is wrong.
  expect(evaluate(campaigns, { code: "once" })).toMatchObject({ status: "invalid_code", campaign: null, code: "ONCE" });
});

// Both limits of a period are included, so a campaign of 15 June alone applies on that day. The
// minimum is compared with the eligible products: coffee comes to 20,000, one short of 20,001,
// although the cart holds 30,000. Of the payment texts, just "Contra entrega" is refused, so
// containing those words is not enough.
test.each([
  { status: "paused", campaign: { status: "paused" } },
  { status: "channel_unavailable", campaign: { channels: { pos: false } } },
  { status: "not_started", campaign: { startsAt: "2025-06-16" } },
  { status: "applied", campaign: { startsAt: "2025-06-15", endsAt: "2025-06-15" } },
  { status: "expired", campaign: { endsAt: "2025-06-14" } },
  { status: "payment_method_excluded", campaign: { excludeCashOnDelivery: true }, paymentMethod: "Contra entrega" },
  { status: "applied", campaign: { excludeCashOnDelivery: true }, paymentMethod: "Pago contra entrega" },
  { status: "no_eligible_products", campaign: { excludedProductIds: ["coffee"], excludedCategoryIds: ["Lácteos"] } },
  { status: "minimum_not_met", campaign: { scope: "products", productIds: ["coffee"], minimumSubtotal: 20_001 } },
])("a campaign of $campaign is $status", ({ status, campaign, paymentMethod }) => {
  expect(evaluate([campaign], { paymentMethod }).status).toBe(status);
});

// 10 percent of 1,995 is 199.5, rounded to 200 off each unit, which leaves 1,795.
test.each([
  { what: "a percentage is rounded for each unit", item: { price: 1_995, quantity: 3 }, percentage: 10, price: 1_795 },
  { what: "everything off leaves nothing, not less", item: { price: 333, quantity: 3 }, percentage: 100, price: 0 },
  { what: "no unit yet is one", item: { price: 10_000, quantity: 0 }, percentage: 20, price: 8_000 },
])("$what", ({ item, percentage, price }) => {
  const [offer] = listItemCampaignOffers({ campaigns: [{ percentage }], item: { id: "p", ...item } });
  expect(offer?.price).toBe(price);
  // Price and discount must add up to the undiscounted amount without a rounding gap: 1,795 × 3 +
  // 600 is 5,985, the same as 1,995 × 3.
  expect(price * Math.max(1, item.quantity) + (offer?.discountAmount ?? 0)).toBe(offer?.eligibleSubtotal);
});

// The 12,000 includes 2,000 of add-ons, so the promotional 8,000 replaces the other 10,000 and the
// sum is 10,000. For two units of weight, 20,000 becomes 40,000. Both save a sixth, shown as 17
// percent. The last case expects no offer at all, because its price equals the promotional one, so
// it leaves out both results.
test.each([
  {
    what: "add-ons keep their own price",
    item: { price: 12_000, addonsSelected: [{ capital: 1_500, profit: 500 }] },
    promotionalPrice: 8_000,
    price: 10_000,
    percentage: 17,
  },
  {
    what: "something weighed has it for each unit of weight",
    item: { price: 48_000, weightPricingEnabled: true, weightQuantity: 2 },
    promotionalPrice: 20_000,
    price: 40_000,
    percentage: 17,
  },
  { what: "it never raises a price", item: { price: 7_000 }, promotionalPrice: 7_000 },
])("of a promotional price: $what", ({ item, promotionalPrice, price, percentage }) => {
  const campaigns = [{ type: "fixed_price", productPrices: [{ productId: "p", promotionalPrice }] }];
  const [offer] = listItemCampaignOffers({ campaigns, item: { id: "p", quantity: 1, ...item } });
  // The percentage here is worked out from the saving; the campaign as stored names none.
  expect([offer?.price, offer?.campaign.percentage]).toEqual([price, percentage]);
});

test("a campaign is asked for by its id", () => {
  const campaigns = [{ id: "a", channels: { catalog: false } }];
  // The blanks around the id are trimmed. No channel is given, and the lookup then goes by the
  // catalog, whereas the evaluation cases above go by `pos`.
  expect(getPromotionCampaignStatus({ campaigns, campaignId: " a " }).status).toBe("channel_unavailable");
  expect(getPromotionCampaignStatus({ campaigns, campaignId: "b" })).toEqual({ status: "missing", campaign: null });
});
