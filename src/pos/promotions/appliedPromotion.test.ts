import { expect, test } from "vitest";
import { collectPromotionCampaignIds, restoreAppliedPromotion, toPromotionCampaignSnapshot } from "./appliedPromotion";

const promotion = { id: "june", name: "Junio", percentage: 10, excludeCashOnDelivery: true };
const stored = { id: "p", variantId: "v", addonIds: ["b", "a"], quantity: 3, unitDiscountAmount: 500 };
const inCart = { id: "p", variantId: "v", addonIds: ["a", "b"], quantity: 2, price: 4_500 };

test.each([
  { what: "what is left of a line", items: [inCart, { id: "q", price: 1_000, quantity: 1 }], discount: 1_000 },
  { what: "a discount of the whole line", source: { unitDiscountAmount: 0, discountAmount: 900 }, discount: 600 },
  {
    what: "a price before and after",
    source: { unitDiscountAmount: 0, originalUnitPrice: 5_000, price: 4_800 },
    discount: 400,
  },
  { what: "no more than the line costs", items: [{ ...inCart, price: 300 }], discount: 600 },
  {
    what: "nothing for a line at its original price",
    source: { unitDiscountAmount: 0, originalUnitPrice: 5_000, price: 5_000 },
  },
  { what: "nothing for another campaign's line", source: { promotionCampaignId: "may" } },
  { what: "nothing for another variant", items: [{ ...inCart, variantId: "w" }] },
  { what: "nothing once it is paid at the door", paymentMethod: "Contra entrega" },
])("an edited sale keeps $what", ({ source, items = [inCart], paymentMethod, discount }) => {
  const restored = restoreAppliedPromotion({
    promotion,
    sourceItems: [{ ...stored, ...source }],
    items,
    paymentMethod,
  });
  expect(restored?.discountAmount).toBe(discount);
  expect(restored && toPromotionCampaignSnapshot(restored)?.name).toBe(discount ? "Junio" : null);
});

test("an order names each of its campaigns once", () => {
  const items = [{ promotionCampaignId: "b" }, { promotionCampaignId: "a" }, {}, { promotionCampaignId: "b" }];
  expect(collectPromotionCampaignIds({ promotion: { id: "a" }, items })).toEqual(["a", "b"]);
});
