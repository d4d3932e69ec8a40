/*
 * Pins how loosely stored campaigns are read: which values are repaired, which entries are dropped
 * and which defaults step in. Single records go through normalizePromotionCampaign, and whole
 * lists through normalizePromotionCampaigns, which also removes repetitions and limits the length.
 */
import { expect, test } from "vitest";
import {
  getLocalDateKey,
  normalizePromotionCampaign,
  normalizePromotionCampaigns,
  normalizePromotionOffersTitle,
} from "./promotionCampaigns";

// Accented letters are dropped from codes rather than replaced, so "Ñandú" leaves "AND", whereas
// category keys lose just the accent. A price of 0 or a price without a product id is skipped, and
// 7999.6 rounds to 8000 in a currency without decimals.
test.each([
  {
    what: "a code campaign of old is automatic and asks for its code",
    stored: { type: "code", code: "ver-ano 20" },
    read: { type: "automatic", requiresCode: true, code: "VERANO20", name: "Código de descuento" },
  },
  { what: "a code has plain letters only", stored: { requiresCode: true, code: "Ñandú" }, read: { code: "AND" } },
  {
    what: "fixed prices without products reach none",
    stored: { type: "fixed_price", productPrices: [{ productId: "p1", promotionalPrice: 0 }, { promotionalPrice: 5 }] },
    read: { scope: "products", productIds: [], productPrices: [] },
  },
  {
    what: "the first price of a product counts",
    stored: {
      type: "fixed_price",
      productPrices: [
        { id: "p1", promotionalPrice: "7999.6" },
        { productId: "p1", promotionalPrice: 5 },
      ],
    },
    read: { productIds: ["p1"], productPrices: [{ productId: "p1", promotionalPrice: 8000 }] },
  },
  { what: "no products chosen means all", stored: { scope: "products", productIds: [] }, read: { scope: "all" } },
  { what: "no category chosen means all", stored: { scope: "category", categoryId: " " }, read: { scope: "all" } },
  {
    what: "a category is known by its name too",
    stored: { scope: "category", categoryId: "Lácteos y Huevos" },
    read: { scope: "category", categoryId: "lacteos-y-huevos" },
  },
  {
    what: "an end before the start leaves one day",
    stored: { startsAt: "2025-06-10T05:00:00.000Z", endsAt: "2025-06-01" },
    read: { startsAt: "2025-06-10", endsAt: "2025-06-10" },
  },
  { what: "a day in another form is none", stored: { startsAt: "10/06/2025" }, read: { startsAt: "" } },
])("$what", ({ stored, read }) => {
  expect(normalizePromotionCampaign(stored)).toMatchObject(read);
});

// Text that is no number reads as 0, and rounding comes before the clamp: 0.4 becomes 0 and then
// 1, while 12.5 becomes 13.
test.each([
  ["mucho", 1],
  [0, 1],
  [-5, 1],
  [0.4, 1],
  [12.5, 13],
  [250, 100],
])("a stored percentage of %s is %i", (percentage, read) => {
  expect(normalizePromotionCampaign({ percentage }).percentage).toBe(read);
});

test("a list keeps what can be told apart, ten at most", () => {
  const stored = [
    { id: "a", name: "Primera" },
    { id: "a", name: "Repetida" },
    null,
    { type: "code", code: "VERANO" },
    { type: "code", code: "verano" },
    { type: "code", code: "¡!" },
    {},
  ];
  const ids = (list: unknown, limit?: number) => normalizePromotionCampaigns(list, { limit }).map(({ id }) => id);
  // The second "a" repeats an id, null is no record, "verano" repeats a code and "¡!" leaves an
  // empty one. Generated names count places in the stored list from 1, so dropped entries leave
  // gaps.
  expect(ids(stored)).toEqual(["a", "campaign_4", "campaign_7"]);
  expect(ids(stored, 2)).toEqual(["a", "campaign_4"]);
  // NaN counts as 0, so nothing is returned.
  expect(ids(stored, Number.NaN)).toEqual([]);
  expect(ids(Array.from({ length: 12 }, () => ({})))).toHaveLength(10);
  expect(ids({ id: "a" })).toEqual([]);
});

test("a title of blanks is the usual one", () => {
  expect(normalizePromotionOffersTitle(" \n ")).toBe("Ofertas del día");
  expect(normalizePromotionOffersTitle("x".repeat(70))).toHaveLength(60);
});

test("a day is the one on the wall", () => {
  // 23:59 local time would already be the next day in UTC for places west of Greenwich, so the key
  // has to come from the local calendar fields.
  expect(getLocalDateKey(new Date(2025, 5, 1, 23, 59))).toBe("2025-06-01");
  expect(getLocalDateKey(new Date(Number.NaN))).toBe("");
});
