/*
 * Follows a campaign draft from what somebody types to a stored campaign and back, and checks
 * which unfinished drafts stay on the device. The build helpers lay a few typed fields over a
 * blank draft with a valid name, so each case shows just what differs. The storage cases write,
 * age and read a draft through the same localStorage.
 */
import { beforeEach, expect, test } from "vitest";
import { buildCampaign } from "./buildCampaign";
import { indexCampaignProducts, listInventoryCategoryOptions } from "./campaignProducts";
import { normalizePromotionCampaigns } from "./promotionCampaigns";
import {
  type CampaignDraft,
  changeCampaignType,
  createBlankPromotionCampaign,
  keepPromotionDraft,
  openPromotionCampaign,
  readPromotionDraft,
} from "./promotionDraft";

/**
 * "rice" has a category id and "gift" just a category name, while "kitchen" is a component group.
 * The price of 0 on "gift" is there for the fault about a missing sale price.
 */
const products = indexCampaignProducts([
  { id: "rice", name: "Arroz", price: 2_600, categoryId: "c1", categoryName: "Despensa" },
  { id: "gift", name: "Muestra", price: 0, category: "Despensa" },
  { id: "kitchen", name: "Cocina", categoryName: "Insumos", inventoryItemType: "component_group" },
]);
const campaigns = normalizePromotionCampaigns([{ id: "old", requiresCode: true, code: "VERANO20" }, { id: "plain" }]);
const write = (written: Partial<CampaignDraft>): CampaignDraft => ({ ...createBlankPromotionCampaign(), ...written });
const build = (written: Partial<CampaignDraft>) =>
  buildCampaign(write({ name: "Junio", ...written }), { products, campaigns, newId: "new" });
const priceOf = (productId: string, promotionalPrice: string): Partial<CampaignDraft> => ({
  type: "fixed_price",
  scope: "products",
  productIds: [productId],
  productPrices: [{ productId, promotionalPrice }],
});

// A promotional price has to be below the normal 2,600, so "2600" fails and "2599" passes. "ver
// ano-20" normalizes to the VERANO20 of campaign "old" and clashes with it, but a draft that
// carries the id "old" may keep its own code.
test.each<[string | undefined, Partial<CampaignDraft>]>([
  [undefined, {}],
  ["Escribe un nombre para identificar la campaña.", { name: " " }],
  ["Selecciona al menos un producto o cambia el alcance a todos.", { scope: "products", productIds: ["deleted"] }],
  ["Muestra no tiene un precio de venta válido.", priceOf("gift", "500")],
  ["El precio promocional de Arroz debe ser mayor que cero y menor que $\u00a02.600.", priceOf("rice", "2600")],
  [undefined, priceOf("rice", "2599")],
  ["Selecciona la categoría a la que aplica la campaña.", { scope: "category" }],
  ["La fecha final no puede ser anterior al inicio.", { startsAt: "2026-06-02", endsAt: "2026-06-01" }],
  ["El código debe tener al menos 3 letras o números.", { requiresCode: true, code: "ab" }],
  ["Ya existe una campaña con ese código.", { requiresCode: true, code: "ver ano-20" }],
  [undefined, { id: "old", requiresCode: true, code: "VERANO20" }],
])("%s %o", (fault, written) => {
  expect(build(written).fault).toBe(fault);
});

test("where all places are taken, only the campaigns that have one can be changed", () => {
  // Ten entries fill MAX_CAMPAIGNS. "c9" already has a place, while an empty id would need an
  // eleventh.
  const full = normalizePromotionCampaigns(Array.from({ length: 10 }, (_, place) => ({ id: `c${place}` })));
  const findFault = (id: string) =>
    buildCampaign(write({ id, name: "Junio" }), { products, campaigns: full, newId: "new" }).fault;
  expect(findFault("c9")).toBeUndefined();
  expect(findFault("")).toBe("Ya hay 10 campañas. Borra una para guardar esta.");
});

test("a campaign with fixed prices excludes nothing, and keeps its place when it is changed", () => {
  const percentage = write({ name: "Junio", productIds: ["rice"], excludedProductIds: ["gift"], percentage: "20" });
  // The change keeps "rice", adds an empty price row for it and clears the exclusion of "gift".
  const priced = changeCampaignType(percentage, "fixed_price");
  const productPrices = [{ productId: "rice", promotionalPrice: "2000" }];
  const { campaign } = build({ ...priced, productPrices });
  expect(campaign).toMatchObject({
    id: "new",
    scope: "products",
    excludedProductIds: [],
    productPrices: [{ productId: "rice", promotionalPrice: 2_000 }],
  });
  // Opening turns the numbers into text and building turns them back, so a round trip may alter
  // nothing but the time of the update.
  expect(build(openPromotionCampaign(campaign, products)).campaign).toEqual({
    ...campaign,
    updatedAt: expect.any(String),
  });
});

test("categories are those of what can be sold, each once", () => {
  // "Despensa" appears twice because its keys differ: "c1" is the id on "rice", and "despensa" is
  // the slug of the name on "gift". "Insumos" is absent, since just the component group has it.
  expect(listInventoryCategoryOptions(products)).toEqual([
    { id: "c1", name: "Despensa" },
    { id: "despensa", name: "Despensa" },
  ]);
});

// The cases count the entries and take the first key, so a draft left by an earlier case would
// spoil both.
beforeEach(() => localStorage.clear());

test.each([
  { what: "a name alone", written: { name: "Junio" }, days: 7, isKept: true },
  { what: "an old one", written: { name: "Junio" }, days: 7.01, isKept: false },
  { what: "what says nothing", written: { name: " ", percentage: "10" }, days: 0, isKept: false },
  { what: "a known campaign", written: { id: "old", name: "Junio" }, days: 0, isKept: false },
])("of campaigns that are left half written, $what is kept: $isKept", ({ written, days, isKept }) => {
  keepPromotionDraft("s1", write(written));
  const key = localStorage.key(0);
  if (key) {
    const stored = JSON.parse(localStorage.getItem(key) ?? "");
    // The draft is aged by rewriting its stored time. The extra second makes up for the time the
    // test itself takes, so exactly 7 days still passes, while 7.01 days is about 14 minutes too
    // old.
    const updatedAt = new Date(Date.now() - days * 86_400_000 + 1_000).toISOString();
    localStorage.setItem(key, JSON.stringify({ ...stored, updatedAt }));
  }
  expect(readPromotionDraft("s1", products)).toEqual(isKept ? write(written) : undefined);
  // An expired draft is deleted by the read itself. The blank one and the one with an id were
  // never written.
  expect(localStorage.length).toBe(isKept ? 1 : 0);
});
