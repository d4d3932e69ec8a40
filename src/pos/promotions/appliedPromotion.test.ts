/*
 * Checks that the order's own campaign comes first, and that repeats and items without a campaign
 * add nothing.
 */
import { expect, test } from "vitest";
import { collectPromotionCampaignIds } from "./appliedPromotion";

test("an order names each of its campaigns once", () => {
  const items = [{ promotionCampaignId: "b" }, { promotionCampaignId: "a" }, {}, { promotionCampaignId: "b" }];
  expect(collectPromotionCampaignIds({ promotion: { id: "a" }, items })).toEqual(["a", "b"]);
});
