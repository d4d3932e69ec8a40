/*
 * Checks what a buyer sees in the catalog: the offer on a product, the strip of offers, the
 * published campaigns, the notices and the answer to a code. Most tests share three campaigns that
 * differ in whether they are secret, announced or meant for the till.
 */
import { expect, test } from "vitest";
import {
  buildCatalogPromotionCampaigns,
  filterPromotedItems,
  getCatalogPromotionNotices,
  getProductCatalogOffer,
  getPromotionCodeMessage,
} from "./catalogPromotions";
import { evaluatePromotionCampaigns } from "./promotionEvaluation";

const secret = { id: "secret", type: "code", code: "AMIGOS", percentage: 20 };
/**
 * Takes off as much as the secret one, so only the id tells which of them was chosen.
 */
const announced = { ...secret, id: "announced", code: "FIESTA", showCatalogNotice: true };
/**
 * It would save the most, so it would win the offers if the channel were ignored.
 */
const campaigns = [secret, announced, { id: "counter", percentage: 50, channels: { catalog: false } }];

// With no code and no preview, both code campaigns stay out and the third isn't for the catalog,
// hence null. A code typed in lower case still matches. A product that costs 0 has nothing to
// save, so it gets no offer.
test("a product shows what an announced code would save, and a secret one only to who typed it", () => {
  const product = { id: "p", price: 10_000 };
  expect(getProductCatalogOffer({ campaigns, product })).toBeNull();
  expect(getProductCatalogOffer({ campaigns, product, previewCodeRequired: true })).toMatchObject({
    id: "announced",
    badge: "Oferta -20%",
    regularPrice: 10_000,
    price: 8_000,
    savings: 2_000,
  });
  expect(getProductCatalogOffer({ campaigns, product, code: "amigos" })).toMatchObject({
    id: "secret",
    code: "AMIGOS",
  });
  expect(getProductCatalogOffer({ campaigns, product: { id: "p", price: 0 }, code: "amigos" })).toBeNull();
});

test("the strip of offers has what costs less", () => {
  const cheaper = { promotionPresentation: { savings: 100 } };
  expect(filterPromotedItems([{ promotionPresentation: null }, cheaper, {}])).toEqual([cheaper]);
});

test("the catalog gets its own campaigns, and announces those of today", () => {
  const published = buildCatalogPromotionCampaigns(campaigns);
  expect(published.map(({ id }) => id)).toEqual(["secret", "announced"]);
  expect(published[0]).toMatchObject({ code: "AMIGOS", channels: { catalog: true } });
  expect(published[0]).not.toHaveProperty("createdAt");

  // Months count from 0 in `Date`, so 5 is June. The two moments are two hours apart on either
  // side of local midnight, which shows that the day is the local one.
  const dated = [{ ...announced, startsAt: "2025-06-10" }];
  expect(getCatalogPromotionNotices(dated, { now: new Date(2025, 5, 9, 23) })).toEqual([]);
  expect(getCatalogPromotionNotices(dated, { now: new Date(2025, 5, 10, 1) })).toHaveLength(1);
});

// The default product stands in only where `items` is left out, so the empty list in the last row
// stays empty. The campaign has no name of its own, and the first message shows the one that it is
// given.
test.each([
  { code: "fiesta", message: "Código aplicado: Código de descuento." },
  { code: "nada", message: "El código no existe o ya no está disponible." },
  { code: "fiesta", items: [], message: "El código no aplica a los productos actuales." },
])("the code $code answers «$message»", ({ code, items = [{ id: "p", price: 100, quantity: 1 }], message }) => {
  expect(getPromotionCodeMessage(evaluatePromotionCampaigns({ campaigns, items, code, channel: "catalog" }))).toBe(
    message,
  );
});
