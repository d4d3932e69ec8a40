/*
 * Checks that published codes turn into digests and that a code typed by a buyer still finds its
 * campaign. The record is hidden once at the top level, and the tests share that result. Each
 * buyer case then normalizes the campaigns, opens the typed code and evaluates a cart, in that
 * order.
 */
import { expect, test } from "vitest";
import { hidePromotionCodes, openHiddenCode } from "./hiddenCodes";
import { normalizePromotionCampaigns } from "./promotionCampaigns";
import { evaluatePromotionCampaigns } from "./promotionEvaluation";

/**
 * "mayo" neither sets requiresCode nor has the type "code", so its code normalizes to an empty
 * text and the entry must come back untouched.
 */
const record = {
  promotionCampaigns: [
    { id: "vip", requiresCode: true, code: "Mi-tad", percentage: 50 },
    { id: "barrio", type: "code", code: "BARRIO", percentage: 10 },
    { id: "mayo", code: "SOBRA", percentage: 5 },
  ],
};
const published = await hidePromotionCodes(record);
const [readInFile = ""] = published.promotionCampaigns.map(({ code }) => code);

test("a published catalog holds each code in the form of one that says nothing, also when it is published again", async () => {
  const [vip, barrio, mayo] = published.promotionCampaigns;
  expect(vip).toEqual({ ...record.promotionCampaigns[0], code: expect.stringMatching(/^[A-Z\d]{24}$/) });
  expect(barrio?.code).not.toBe(vip?.code);
  expect(mayo).toEqual(record.promotionCampaigns[2]);
  // The digests already fit the hidden form, so a second pass keeps them, here one level down in
  // `settings`.
  expect(await hidePromotionCodes({ settings: published })).toEqual({ settings: published });
  // Pages compare with what other versions have published.
  expect(vip?.code).toBe("PBKDF22P4VL3Z8FFWQ11X2TQ");
});

test.each([
  { what: "a campaign's code", catalog: published, code: "MITAD", outcome: "vip 5000" },
  { what: "another campaign's code", catalog: published, code: "BARRIO", outcome: "barrio 1000" },
  { what: "an unknown code", catalog: published, code: "TODO", outcome: "invalid_code" },
  { what: "what the file shows", catalog: published, code: readInFile, outcome: "invalid_code" },
  { what: "a code that an older file still shows", catalog: record, code: "MITAD", outcome: "vip 5000" },
])("a buyer who types $what gets $outcome", async ({ catalog, code, outcome }) => {
  // Normalizing first turns the stored "Mi-tad" into "MITAD", the form in which codes are digested
  // and compared. At 50 percent, one item of 10,000 then gives 5,000.
  const campaigns = await openHiddenCode(normalizePromotionCampaigns(catalog.promotionCampaigns), code);
  const items = [{ id: "pan", price: 10_000, quantity: 1 }];
  const { status, campaign, discountAmount } = evaluatePromotionCampaigns({ campaigns, items, code });
  expect(status === "applied" ? `${campaign?.id} ${discountAmount}` : status).toBe(outcome);
});
